import type { PatientHistory, WorkInvoiceLine } from '@orvane/application';
import { isFlaggedMark } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { classes, Loading, Table, Td, Th } from '@orvane/ui-kit';
import { Fragment, useEffect, useRef, useState } from 'react';
import { PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import { markText } from '../lab-text.ts';
import { OlderVisitsHint } from '../patient/older-visits-hint.tsx';
import { dayOf, findNewestTestsWithValues, type TestNames, type ValuesRow, valuesByVisit } from './earlier-values.ts';

const EARLIER_SHOWN = 5;

type ResultsOverTimeProps = {
  api: Pick<Bridge, 'test'>;
  /** The invoice that is open on the screen. */
  line: WorkInvoiceLine;
  /** The patient's earlier visits, or null while they are being read. */
  history: Pick<PatientHistory, 'earlier' | 'total' | 'olderOnServer'> | null;
  timeZone: string;
};

/** A table of a patient's released values, with a row for each parameter and a column for each visit. */
export function ResultsOverTime({ api, line, history, timeZone }: ResultsOverTimeProps) {
  const earlier = history?.earlier.filter(({ cancelled }) => !cancelled).slice(0, EARLIER_SHOWN) ?? [];
  const visits = [line, ...earlier];
  const names = useTestNames(api, history ? visits : []);
  if (!history) return <Loading from="computer" />;
  const tests = valuesByVisit(visits, names);
  const { total, olderOnServer } = history;
  if (tests.length === 0) {
    return (
      <div className="grid gap-2">
        <p>{mayNotSeeValues(visits) ? NO_PERMISSION : 'No released results yet.'}</p>
        <OlderVisitsHint olderOnServer={olderOnServer} />
      </div>
    );
  }
  return (
    <div className="grid gap-2">
      <div className="overflow-x-auto rounded-sheet border bg-paper">
        <Table aria-label="Results over time">
          <thead>
            <tr>
              <Th scope="col" className={FIRST}>
                Test
              </Th>
              {visits.map((visit, index) => (
                <Th key={visit.patientInvoiceId} scope="col" className={classes('w-32 text-start', index === 0 && THIS_REPORT)}>
                  {index === 0 ? 'This report' : dayOf(visit, timeZone)}
                  <br />
                  <PatientInvoiceRef number={visit.number} dayNumber={visit.dayNumber} className="text-tiny font-normal" />
                </Th>
              ))}
            </tr>
          </thead>
          <tbody>
            {tests.map(({ shortCode, name, rows }) => (
              <Fragment key={shortCode}>
                <tr>
                  <Th scope="colgroup" colSpan={visits.length + 1} className="border-t bg-hover text-start">
                    <span className="sticky left-2">
                      <b className="text-ink">{shortCode}</b> {name}
                    </span>
                  </Th>
                </tr>
                {rows.map(row => (
                  <Values key={row.code} row={row} />
                ))}
              </Fragment>
            ))}
          </tbody>
        </Table>
      </div>
      {total > EARLIER_SHOWN && (
        <p className="text-small text-muted">
          The last {EARLIER_SHOWN} of {total} earlier visits{olderOnServer === false ? '' : ' on this computer'}. The patient's
          page has them all.
        </p>
      )}
      <OlderVisitsHint olderOnServer={olderOnServer} />
    </div>
  );
}

const NO_PERMISSION = 'You don’t have permission to see results. Ask your administrator.';

/** Users who may not see values receive none, even if a test is released. */
const mayNotSeeValues = (visits: readonly WorkInvoiceLine[]) =>
  visits.some(({ tests }) => tests.some(({ stage, results }) => stage === 'released' && !results));

/** The classes of the first column. It stays visible while the other columns, one for each visit, scroll sideways. */
const FIRST = 'sticky left-0 z-1 w-56 min-w-40 bg-paper text-start';
const THIS_REPORT = 'bg-accent-tint text-ink';

function Values({ row: { name, unit, cells } }: { row: ValuesRow }) {
  return (
    <tr>
      <Th scope="row" className={classes(FIRST, 'border-t border-b-0 font-normal! whitespace-normal! text-ink')}>
        {name}
        {unit && ` (${unit})`}
      </Th>
      {cells.map((cell, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: Each cell belongs to the visit in the same column of the heading.
        <Td key={index} className={classes('min-w-24 whitespace-pre-line', index === 0 && THIS_REPORT)}>
          {cell ? (
            <>
              <b title={markTitle(cell.mark)} className={classes('wrap-anywhere', isFlaggedMark(cell.mark) && 'text-warn')}>
                {cell.value}
              </b>
              {cell.unit && ` ${cell.unit}`}
            </>
          ) : (
            <span className="text-muted">—</span>
          )}
        </Td>
      ))}
    </tr>
  );
}

const markTitle = (mark: NonNullable<ValuesRow['cells'][number]>['mark']) =>
  mark === 'normal' ? mark : markText(mark).toLowerCase() || undefined;

/** Reads each test once to get its name. A test that can't be read is shown without a name. */
function useTestNames(api: Pick<Bridge, 'test'>, visits: readonly WorkInvoiceLine[]): TestNames {
  const [names, setNames] = useState<TestNames>(new Map());
  const asked = useRef(new Set<string>());
  useEffect(() => {
    for (const { shortCode, labTestId } of findNewestTestsWithValues(visits)) {
      if (asked.current.has(shortCode)) continue;
      asked.current.add(shortCode);
      api.test(labTestId).then(
        ({ test }) => setNames(known => new Map([...known, [shortCode, test]])),
        () => {},
      );
    }
  });
  return names;
}
