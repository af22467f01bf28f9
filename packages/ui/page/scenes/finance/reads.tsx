/*
 * Tries out the hook that loads a report, and the list of invoices behind a figure. The first
 * scene has buttons that change what the hook is given: another day, a save, or no day at all. The
 * second asks for invoices by id and compares them with a fixed statement.
 */
import { Button, Loading } from '@orvane/ui-kit';
import { useState } from 'react';
import { PatientInvoicesBehind } from '../../../src/finance/invoices-behind.tsx';
import { ReportProblem } from '../../../src/finance/report-problem.tsx';
import { useReport } from '../../../src/finance/use-report.ts';
import { idOf } from '../../made-up-lab.ts';
import { invoiceRow, STATEMENT } from '../../made-up-money.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

const DAY = '2026-11-08';
const TIME_ZONE = 'Asia/Kolkata';

function Report({ api, shell }: SceneLinks) {
  const [day, setDay] = useState<string | null>(DAY);
  // Goes up by one at each click and is passed on as the soft key, so the hook learns of a save
  // while the day stays the same.
  const [saves, setSaves] = useState(0);
  // Needs a day. With null the start would read 'nullT00:00:00Z', so this must not be called after
  // "No days".
  const load = () => api.collectionStatement({ from: `${day}T00:00:00Z`, to: `${day}T23:59:59Z` });
  const options = { online: true, loggedInOffline: false, softKey: saves };
  const { data, problem, reload } = useReport(shell, day, load, options);
  // Loading needs a day as well, or it would stay on the page after "No days". Data and a problem
  // can be shown together.
  return (
    <>
      <div className="flex gap-2">
        <Button onClick={() => setDay('2026-11-07')}>The day before</Button>
        <Button onClick={() => setSaves(saves + 1)}>Saved something</Button>
        <Button onClick={() => setDay(null)}>No days</Button>
      </div>
      <ReportProblem problem={problem} onRetry={reload} />
      {!data && !problem && day && <Loading from="server" />}
      {data && <p role="status">{data.invoices.length} invoices</p>}
    </>
  );
}

export const OneReport: Scene = { answers: { collectionStatement: STATEMENT }, shows: Report };

export const InvoicesBehindAFigure: Scene = {
  answers: {
    collectionStatement: { ...STATEMENT, invoices: [invoiceRow(1), invoiceRow(2, { cancelled: true }), invoiceRow(3)] },
  },
  // The ids are made from 1, 1, 2 and 9, the rows from 1, 2 and 3. That covers a repeated id, a
  // cancelled invoice, an id without a row and a row that nobody asked for.
  shows: ({ api, shell }) => (
    <PatientInvoicesBehind
      api={api}
      shell={shell}
      range={{ from: DAY, to: DAY }}
      patientInvoiceIds={[1, 1, 2, 9].map(idOf)}
      timeZone={TIME_ZONE}
    />
  ),
};
