import type { WorkInvoiceLine } from '@orvane/application';
import { Pill } from '@orvane/ui-kit';
import { boardStatus } from '../../invoice-lists/board-status.ts';
import { ScreenReaderFlags, withFlagWarning } from '../../invoice-lists/group-open-flags-by-invoice.tsx';
import type { InvoiceRow } from '../../invoice-lists/invoice-row.tsx';
import { MarkedCodes, outOfRangeReleasedTests, outOfRangeTests, outOfRangeWords } from '../../invoice-lists/marked-codes.tsx';
import { PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import { patientInList } from '../../patients/namesakes.ts';
import { count } from '../../words/count.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { lateText } from '../lab-text.ts';
import { lateMinutesOf, samplesToCollect } from './lab-board.ts';
import { type WorklistRowContext, type WorklistRowParts, worklistRow } from './worklist-row.ts';

type ItemContext = WorklistRowContext & {
  /** The texts of the invoice's open flags, which are warnings that a user must deal with. */
  flags?: readonly string[] | undefined;
  /** If true, the row shows how many samples still have to be collected. */
  countsSamples: boolean;
  /** Whether the user speaks to patients. Tests with values out of range are then marked only once they are released. */
  speaksToPatients: boolean;
  /** Whether an approver has sent back results of the invoice. */
  isSentBack: boolean;
  heading?: string;
};

export function worklistItem(
  line: WorkInvoiceLine,
  { flags, countsSamples, speaksToPatients, isSentBack, heading, ...context }: ItemContext,
): InvoiceRow {
  const row = worklistRow(line, context);
  // A search can also list invoices that wait for no sample.
  const samples =
    boardStatus(line) === 'waiting' ? count(samplesToCollect(line.tests).length, 'sample', 'samples') : 'Nothing to collect';
  const before = joinWithDots(row.day, countsSamples && samples);
  const marked = speaksToPatients ? outOfRangeReleasedTests(line) : outOfRangeTests(line);
  return {
    id: line.patientInvoiceId,
    patient: patientInList(line.patient),
    label: row.label,
    title: withFlagWarning(line.patient.name, flags),
    aside: <PatientInvoiceRef number={line.number} dayNumber={line.dayNumber} className="font-normal text-muted" />,
    detail: (
      <span title={joinWithDots(before, row.detail, marked.length > 0 && outOfRangeWords(marked))}>
        <ScreenReaderFlags open={flags} />
        {before}
        {before && row.detail && ' · '}
        <MarkedCodes tests={line.tests} marked={marked} />
        {row.claimers && ` · ${row.claimers}`}
      </span>
    ),
    status: (
      <span className="inline-flex items-baseline gap-2">
        {row.priority && <Pill tone={row.priority === 'STAT' ? 'late' : 'soon'}>{row.priority}</Pill>}
        {isSentBack && !speaksToPatients && <Pill tone="soon">Sent back</Pill>}
        <Status row={row} lateMinutes={lateMinutesOf(line, context.now)} />
      </span>
    ),
    ...(heading !== undefined && { heading }),
  };
}

/**
 * Shows the invoice's status. While the laboratory is working on the invoice's tests and isn't late, the due time is shown
 * instead.
 */
function Status({ row: { status, due }, lateMinutes }: { row: WorklistRowParts; lateMinutes: number | null }) {
  if (lateMinutes !== null) {
    return (
      <span title={lateText(lateMinutes)}>
        <Pill tone="late">{status.text}</Pill>
      </span>
    );
  }
  if (status.tone !== 'info' || status.text === 'Revised') return <Pill tone={status.tone}>{status.text}</Pill>;
  return due && <span title={due.full}>Due {due.short}</span>;
}
