/*
 * Shows the counter's summary for one computer and for the whole lab. The two statements have
 * different figures, so it is visible which of them was read. A button moves the summary to a
 * fixed day.
 */
import { Button } from '@orvane/ui-kit';
import { useState } from 'react';
import { CounterSummary } from '../../../src/front-desk/counter-summary.tsx';
import { STATEMENT } from '../../made-up-money.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

/**
 * Fields that aren't listed keep the values of STATEMENT. Amounts are in paise: 12_345_650 is
 * ₹1,23,456.50.
 */
const BUSY = {
  ...STATEMENT,
  summary: {
    ...STATEMENT.summary,
    patientInvoiceCount: 127,
    netPaise: 12_345_650,
    cashAtInvoicingPaise: 4_210_000,
    onlineAtInvoicingPaise: 6_500_050,
    pendingCollected: { cashPaise: 90_000, digitalPaise: 5000, olderPatientInvoicesPaise: 0 },
    cancelledPaid: { cashPaise: 20_000, digitalPaise: 1000 },
    patientRefunds: { cashPaise: 55_000, digitalPaise: 1000 },
    stillUnpaidPaise: 1_725_600,
  },
};
const answers: Scene['answers'] = { statementHere: STATEMENT, statementLab: BUSY };

/**
 * Until the button is pressed, the day is left out of the props altogether, not passed as
 * undefined.
 */
function Days({ api, shell, labWide }: SceneLinks & { labWide: boolean }) {
  const [day, setDay] = useState<string>();
  return (
    <>
      <div className="flex">
        <CounterSummary api={api} shell={shell} labWide={labWide} {...(day === undefined ? {} : { day })} />
      </div>
      <div>
        <Button onClick={() => setDay('2026-11-05')}>5 November</Button>
      </div>
    </>
  );
}

export const ThisComputer: Scene = { answers, shows: links => <Days {...links} labWide={false} /> };
export const WholeLab: Scene = { answers, shows: links => <Days {...links} labWide /> };
