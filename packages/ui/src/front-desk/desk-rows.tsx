// Converts invoices to rows of the front desk's lists. The rows leave out age and sex, which the open invoice shows.
import type { PatientInvoiceLine, WorkInvoiceLine } from '@orvane/application';
import { type MailboxItem, Pill, type PillTone } from '@orvane/ui-kit';
import { isFinished, isInvoiceCancelled } from '../invoice-lists/board-status.ts';
import type { InvoiceRow } from '../invoice-lists/invoice-row.tsx';
import type { Draft } from '../invoicing/counter/drafts.ts';
import { isNewSampleNeeded, NEW_SAMPLE_NEEDED } from '../laboratory/work-item/item-progress.ts';
import { reportState } from '../laboratory/work-item/report-status.tsx';
import { worklistRow } from '../laboratory/worklist/worklist-row.ts';
import { numbered, shortNumber } from '../look/patient-invoice-ref.tsx';
import { listedPatientOf, patientInList } from '../patients/namesakes.ts';
import { UNHELD_PATIENT } from '../patients/patient-text.ts';
import { joinWithDots } from '../words/join-with-dots.ts';
import { formatRupees, paymentStatus, paymentStatusTone } from '../words/money-text.ts';
import { formatWhen } from '../words/time-text.ts';

const amount = (paise: number) => <span className="font-mono">{formatRupees(paise)}</span>;

/** The row of an invoice in the list of one day. */
export function deskRow(line: WorkInvoiceLine, now: Date, timeZone: string): InvoiceRow {
  const { label, day, detail, status: labStatus } = worklistRow(line, { now, timeZone, seesWork: false });
  const cancelled = isInvoiceCancelled(line);
  const status = isNewSampleNeeded(line.tests) && !cancelled ? NEW_SAMPLE_NEEDED : labStatus;
  return {
    id: line.patientInvoiceId,
    patient: patientInList(line.patient),
    label,
    title: line.patient.name,
    aside: amount(line.totalPaise),
    detail: numbered(line.number, line.dayNumber, joinWithDots(day, detail)),
    status: (
      <span className="inline-flex gap-2">
        {line.balanceDuePaise > 0 && !cancelled && <Pill tone="soon">Due {formatRupees(line.balanceDuePaise)}</Pill>}
        <Pill tone={status.tone}>{status.text}</Pill>
      </span>
    ),
  };
}

/** The row of an invoice in lists about payments. It shows what is still due. */
export function moneyRow(line: PatientInvoiceLine, timeZone: string): InvoiceRow {
  const { patientInvoice, state } = line;
  const { id, number, placedAt } = patientInvoice;
  const patient = listedPatientOf(line);
  const name = patient?.name ?? UNHELD_PATIENT;
  return {
    id,
    patient,
    label: `${shortNumber(number) ?? number} ${name}`,
    title: name,
    aside: amount(state.totalPaise),
    detail: numbered(number, undefined, formatWhen(placedAt, timeZone)),
    status: <Pill tone={paymentStatusTone({ state })}>{paymentStatus({ state })}</Pill>,
  };
}

/**
 * The row of an invoice in the list of reports. `day` is the invoice's date, such as "8 Nov", or null if the invoice is today's.
 */
export function handoverRow(line: WorkInvoiceLine, day: string | null): InvoiceRow {
  const { tests, patient, balanceDuePaise, clientName, clientPays } = line;
  const ready = tests.filter(({ stage }) => stage === 'released').length;
  const toCome = tests.filter(({ stage }) => !isFinished(stage)).map(({ shortCode }) => shortCode);
  const parts = [
    day,
    `${ready === tests.length ? `All ${ready}` : `${ready} of ${tests.length}`} ready`,
    toCome.length > 0 && !isInvoiceCancelled(line) && `${toCome.join(' ')} to come`,
  ];
  const { tone, text } = reportStatus(line, ready);
  return {
    id: line.patientInvoiceId,
    patient: patientInList(patient),
    label: `${line.dayNumber} ${patient.name}`,
    title: patient.name,
    aside:
      balanceDuePaise > 0 ? (
        <b className="text-warn">Owes {formatRupees(balanceDuePaise)}</b>
      ) : (
        <span className="text-muted">{(clientPays && clientName) || 'Paid'}</span>
      ),
    detail: numbered(line.number, line.dayNumber, joinWithDots(...parts)),
    status: <Pill tone={tone}>{text}</Pill>,
  };
}

function reportStatus(line: WorkInvoiceLine, ready: number): { text: string; tone: PillTone } {
  if (isInvoiceCancelled(line)) return { text: 'Cancelled', tone: 'neutral' };
  if (line.revisedSincePatientInvoiceHandover) return { text: 'Revised', tone: 'late' };
  if (isNewSampleNeeded(line.tests)) return NEW_SAMPLE_NEEDED;
  if (ready === 0) return { text: 'Not ready', tone: 'neutral' };
  if (line.stage === 'handed-over' || line.latestResultsGiven) return { text: reportState(line), tone: 'neutral' };
  return ready < line.tests.length ? { text: 'Part ready', tone: 'soon' } : { text: 'Ready', tone: 'ok' };
}

/** The row of a new invoice that isn't saved yet. `doneText` says whether the invoice was saved or closed. */
export const draftRow = ({ id }: Pick<Draft, 'id'>, label: string, doneText: () => string): MailboxItem => ({
  id,
  label,
  title: label,
  heading: 'Not saved',
  isUnsaved: true,
  doneText,
});
