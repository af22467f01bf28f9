// The side column of an invoice's lab report: which tests are released, how much money is owed, and when the patient got the
// report.
import type { PatientInvoiceView, WorkInvoiceLine } from '@orvane/application';
import { ownValue } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Button, Notice } from '@orvane/ui-kit';
import { isFinished } from '../../invoice-lists/board-status.ts';
import { usePatientInvoice } from '../../invoicing/money-page/use-patient-invoice.ts';
import { count } from '../../words/count.ts';
import { formatRupees } from '../../words/money-text.ts';
import { formatWhen } from '../../words/time-text.ts';
import type { ReleasedRevision } from './invoice-tests-history.tsx';
import { READING_PROBLEMS } from './money-step.ts';
import { SidePart } from './pane-columns.tsx';
import { NOBODY, stepTimes } from './test-steps.ts';
import { pendingText, testsExceptNotDone } from './where-tests-are.ts';

const STATES: Partial<Record<WorkInvoiceLine['stage'], string>> = {
  'handed-over': 'Handed over',
  'partly-handed-over': 'Partly handed over',
  ready: 'Ready to hand over',
  'partly-ready': 'Part ready',
};

/** The state of the report, shown as the heading of the side column. */
export function reportState(line: WorkInvoiceLine): string {
  const { cancelled, stage, tests, revisedSincePatientInvoiceHandover, latestResultsGiven } = line;
  if (cancelled) return 'Cancelled';
  if (revisedSincePatientInvoiceHandover) return 'Revised since it was given';
  // The patient can also have got all results in several reports.
  if (latestResultsGiven && tests.every(test => isFinished(test.stage))) return 'Handed over';
  return STATES[stage] ?? 'Not ready yet';
}

export function ReleasedTestsSummary({ line }: { line: WorkInvoiceLine }) {
  const all = testsExceptNotDone(line);
  const released = all.filter(({ stage }) => stage === 'released');
  const pending = pendingText(line);
  return (
    <SidePart title="Released">
      <p className="wrap-anywhere">
        <b>
          {released.length} of {count(all.length, 'test', 'tests')} released
        </b>
        {released.length > 0 && `: ${released.map(({ shortCode }) => shortCode).join(', ')}`}
      </p>
      {pending && <p className="text-small wrap-anywhere text-muted">{pending}</p>}
    </SidePart>
  );
}

/**
 * Returns the billed items with tests that couldn't be done, without those that were refunded. A refund of exactly one item's price is
 * for that item, or for another one with the same price. Any other refund may be for all of them.
 */
function findUnrefunded({ items }: WorkInvoiceLine, records: PatientInvoiceView['records']): WorkInvoiceLine['items'] {
  let unrefunded = items.filter(({ pricePaise, tests }) => pricePaise > 0 && tests.some(({ stage }) => stage === 'not-done'));
  for (const record of records) {
    if (record.type !== 'PatientRefundGiven') continue;
    const refunded = unrefunded.find(({ pricePaise }) => pricePaise === record.amountPaise);
    unrefunded = refunded ? unrefunded.filter(item => item !== refunded) : [];
  }
  return unrefunded;
}

type NotDoneProps = {
  line: WorkInvoiceLine;
  /** The invoice's payments and refunds. Undefined until they are loaded. */
  records: PatientInvoiceView['records'] | undefined;
};

/** Names the tests that couldn't be done although the patient pays for them, until the money is refunded. */
export function NotDoneButBilled({ line, records }: NotDoneProps) {
  if (!records || line.totalPaise === 0 || line.cancelled || line.clientPays) return null;
  const tests = findUnrefunded(line, records).flatMap(item => item.tests.filter(({ stage }) => stage === 'not-done'));
  if (tests.length === 0) return null;
  return (
    <p className="font-semibold wrap-anywhere text-warn">
      Not done, but billed: {tests.map(({ shortCode }) => shortCode).join(', ')}
    </p>
  );
}

type OwedProps = {
  line: WorkInvoiceLine;
  onTakePayment: (() => void) | undefined;
};

/** Shows whether the patient still owes money. If so, users must enter a reason before they hand over the report. */
export function Owed({ line, onTakePayment }: OwedProps) {
  const { totalPaise, balanceDuePaise, cancelled, clientPays, clientName } = line;
  if (cancelled) return null;
  if (clientPays) return <p className="text-small text-muted">{clientName ?? 'The client'} pays this invoice.</p>;
  const owed = formatRupees(balanceDuePaise);
  if (balanceDuePaise > 0) {
    return (
      <section aria-label="Still owed" className="grid gap-2 rounded-sheet bg-late-tint p-3">
        <p className="font-semibold text-warn">{owed} still owed</p>
        <p className="text-small">Reports are handed over once the balance is paid. Giving one now asks for the reason.</p>
        {onTakePayment && (
          <Button variant="primary" onClick={onTakePayment}>
            Take {owed}
          </Button>
        )}
      </section>
    );
  }
  return (
    <p className="text-small text-muted">
      <span className="text-ok">Paid</span> · {formatRupees(totalPaise)}
    </p>
  );
}

type GivenAt = Pick<PatientInvoiceView['handovers'][number], 'document' | 'occurredAt'>;

const reportsOf = <Handover extends GivenAt>(handovers: readonly Handover[] = []): Handover[] =>
  handovers.filter(({ document }) => document === 'patient-invoice-report');

/** Leaves out corrections that were made before the patient got the first report, because that report already contained them. */
export function omitRevisionsBeforeFirstReport<Revision extends { at: string }>(
  revisions: readonly Revision[],
  handovers: readonly GivenAt[] | undefined,
): Revision[] {
  const first = Math.min(...reportsOf(handovers).map(({ occurredAt }) => Date.parse(occurredAt)));
  return revisions.filter(({ at }) => !Number.isFinite(first) || Date.parse(at) > first);
}

export function RevisedSinceGiven({ revisions, timeZone }: { revisions: readonly ReleasedRevision[]; timeZone: string }) {
  return (
    <section aria-label="Revised" className="grid gap-2 rounded-sheet bg-soon-tint p-3">
      <p className="font-semibold text-soon">Revised after it was given: send the new version.</p>
      {revisions.length > 0 && (
        <ul className="grid gap-1.5 text-small">
          {revisions.map(({ id, shortCode, at, by, reason }) => (
            <li key={id} className="wrap-anywhere">
              {shortCode} · {formatWhen(at, timeZone)} · {by}
              {reason && <div>{reason}</div>}
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}

/**
 * Loads the invoice with its payments, refunds and handovers. Reloads it for each new `line` object, even if its fields are
 * unchanged: a refund, or a report that is given again, doesn't change them.
 */
export const useInvoiceRecords = (api: Pick<Bridge, 'getPatientInvoice'>, line: WorkInvoiceLine) =>
  usePatientInvoice(api, line.patientInvoiceId, { version: line, words: READING_PROBLEMS });

/**
 * Warns that copies printed before a result was corrected show the old values. Not every printed copy is recorded, so the warning
 * can only name the time of the correction.
 */
export function outdatedCopies(revisedAt: string, now: Date, timeZone: string): string {
  const [time] = stepTimes([revisedAt], now.toISOString(), timeZone);
  return `Any copy printed before ${time} shows the old values.`;
}

type GivenProps = { line: WorkInvoiceLine; read: ReturnType<typeof useInvoiceRecords>; now: Date; timeZone: string };

/** Lists when and how the report was given to the patient. */
export function GivenReports({ line: { stage, copiesOutdatedSince }, read: { view, problem }, now, timeZone }: GivenProps) {
  const wasGiven = stage === 'handed-over' || stage === 'partly-handed-over';
  const given = reportsOf(view?.handovers);
  return (
    <SidePart title="Given">
      {!view && !problem && <p className="text-muted">Reading…</p>}
      {/* If reading fails, the report may still have been given. "Not given yet" is shown only if the invoice's stage confirms
          it. */}
      {problem && wasGiven && <Notice tone="problem">{problem}</Notice>}
      {(view || (problem && !wasGiven)) && given.length === 0 && <p>Not given yet.</p>}
      {view && given.length > 0 && (
        <ol className="grid list-decimal gap-2 pl-5">
          {given.map(handover => (
            <li key={handover.id} className="wrap-anywhere">
              {wayOut(handover)}
              <span className="text-small text-muted">
                {' '}
                · {formatWhen(handover.occurredAt, timeZone)} · {count(handover.tests, 'test', 'tests')}
              </span>
              <div className="text-small">{ownValue(view.staffNames, handover.staffId) ?? NOBODY}</div>
              {handover.goAheadReason && <div className="text-small">Given with money owed: {handover.goAheadReason}</div>}
            </li>
          ))}
        </ol>
      )}
      {copiesOutdatedSince && <Notice>{outdatedCopies(copiesOutdatedSince, now, timeZone)}</Notice>}
    </SidePart>
  );
}

function wayOut({ how, phone }: PatientInvoiceView['handovers'][number]): string {
  if (how === 'printed') return 'Printed';
  return phone ? `WhatsApp to •••• ${phone.slice(-4)}` : 'Saved as PDF';
}
