/*
 * Draws a saved invoice in two columns: the patient and the billed items in one, the money in the
 * other. `DeskInvoice` reads the invoice's records and hands them to the parts that need them,
 * while the list line it was given supplies the rest, so most of the page can be drawn before the
 * records arrive. It changes nothing itself: collecting and paying go back to the caller through
 * `onCollect` and `onPayments`.
 */
import type { PatientInvoiceView, WorkInvoiceLine } from '@orvane/application';
import { ownValue } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { ActionMessageArea, Button, mainButton, Pill, sideButton, Table, Td, Th } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { isInvoiceCancelled } from '../../invoice-lists/board-status.ts';
import { amountsWidth } from '../../look/amounts-width.ts';
import { PatientInvoiceRef } from '../../look/patient-invoice-ref.tsx';
import { formatRupees } from '../../words/money-text.ts';
import { formatWhen } from '../../words/time-text.ts';
import { CorrectedPatientNotice } from './corrected-patient-notice.tsx';
import { clientOrChannelName, shortAgeSex } from './invoice-card.tsx';
import { InvoiceMoneySummary } from './invoice-money-summary.tsx';
import { itemProgress, reportDueText, summarizeInvoiceWork } from './item-progress.ts';
import { moneyStep } from './money-step.ts';
import { PaneColumns, SideButtons, SideParts } from './pane-columns.tsx';
import { NotDoneButBilled, useInvoiceRecords } from './report-status.tsx';

export type DeskInvoiceProps = {
  api: Pick<Bridge, 'getPatientInvoice'>;
  line: WorkInvoiceLine;
  /** The lab's time zone. */
  timeZone: string;
  /**
   * A fixed moment, used for the text on when the report is due. That text moves on only when the
   * caller passes a later time.
   */
  now: Date;
  /** Buttons in the card with the patient's name. */
  actions?: ReactNode;
  /** Messages shown above the card with the patient's name. */
  notices?: ReactNode;
  /**
   * Necessary but not sufficient for the collect buttons: the invoice must also not be cancelled
   * and must have a test that still waits for its sample.
   */
  canCollect: boolean;
  /** True while a sample is being recorded as collected. */
  collecting: boolean;
  /** Called with the ids of the billed item's tests. */
  onCollect: (labTestIds: string[]) => void;
  /** Opens the page for this invoice's payments. */
  onPayments?: (() => void) | undefined;
  /** Replaces the short summary of totals and payments. */
  money?: ReactNode;
  /** Handles the payment shortcut until `money` is shown. */
  paymentShortcut?: ReactNode;
};

/** A saved invoice as the front desk sees it: the patient, the state of each billed item, and the payments. */
export function DeskInvoice(props: DeskInvoiceProps) {
  const { api, line, timeZone, now, actions, notices, onPayments, money, paymentShortcut } = props;
  // `view` is null until the records have been read. The parts below accept that and leave out
  // what they can't know yet.
  const { view, problem } = useInvoiceRecords(api, line);
  // The payment button needs the records, a handler, and no `money` in the column. Once the caller
  // shows its own payment content there, a button that leads to it would be pointless.
  const step = view && onPayments && !money ? moneyStep(view.state) : null;
  return (
    <PaneColumns
      sideLabel="Money on this invoice"
      side={
        <>
          {money ? (
            <SideParts>
              {/* Fills the height of the column, so that its buttons are at the bottom. */}
              <div className="grow">{money}</div>
            </SideParts>
          ) : (
            <SideParts>
              <InvoiceMoneySummary line={line} view={view} problem={problem} timeZone={timeZone} />
              {paymentShortcut}
            </SideParts>
          )}
          {step && (
            <SideButtons>
              <Button className={step.isMain ? mainButton : sideButton} onClick={onPayments}>
                {step.label}
              </Button>
            </SideButtons>
          )}
        </>
      }
    >
      <ActionMessageArea className="grid gap-3">{notices}</ActionMessageArea>
      <PatientAndInvoice line={line} view={view} timeZone={timeZone} actions={actions} />
      <div className="flex flex-wrap justify-between gap-x-4">
        <p className="text-muted">{summarizeInvoiceWork(line)}</p>
        <p className="font-semibold">{reportDueText(line, now, timeZone)}</p>
        <NotDoneButBilled line={line} records={view?.records} />
      </div>
      <BilledItems {...props} />
    </PaneColumns>
  );
}

/**
 * Adds the records to the props because only `DeskInvoice` reads them. The card takes just the
 * name of the person who saved the invoice from them.
 */
type CardProps = Pick<DeskInvoiceProps, 'line' | 'timeZone' | 'actions'> & { view: PatientInvoiceView | null };

function PatientAndInvoice({ line, view, timeZone, actions }: CardProps) {
  // Empty while the records are missing or if they hold no name for this id. The line then ends
  // after the time, without “by”.
  const savedBy = view && ownValue(view.staffNames, view.patientInvoice.staffId);
  return (
    <section aria-label="Patient and invoice" className="grid shrink-0 gap-1 rounded-sheet border bg-paper px-4 py-3 text-ink">
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
        <h2 className="font-title text-title font-bold wrap-anywhere">{line.patient.name}</h2>
        <span className="font-semibold">{shortAgeSex(line.patient)}</span>
        {isInvoiceCancelled(line) && <Pill>Cancelled</Pill>}
        {actions && <div className="ml-auto flex flex-wrap items-center gap-2">{actions}</div>}
      </div>
      <div className="flex flex-wrap justify-between gap-x-4 text-small text-muted">
        <span>
          <PatientInvoiceRef number={line.number} dayNumber={line.dayNumber} />
          {` · saved ${formatWhen(line.placedAt, timeZone)}`}
          {savedBy && ` by ${savedBy}`}
        </span>
        <span>
          Doctor {line.patientInvoiceDoctorName ?? 'Self'} · {clientOrChannelName(line)}
        </span>
      </div>
      <CorrectedPatientNotice line={line} />
    </section>
  );
}

/**
 * Lists what was billed, one row for each item. A package is a single row with a single price,
 * even if it stands for several tests.
 */
function BilledItems({ line, canCollect, collecting, onCollect }: DeskInvoiceProps) {
  // A split test doesn't count as waiting, whatever its stage, because nothing can be done on it
  // until one piece of work is chosen.
  const isWaiting = ({ stage, split }: WorkInvoiceLine['tests'][number]) => stage === 'waiting' && !split;
  // Decides for the whole table whether there is anything to collect. It also sets the width of
  // the last column, which shrinks to a narrow strip when no row can have a button. Each row still
  // checks its own tests.
  const mayCollect = canCollect && !isInvoiceCancelled(line) && line.tests.some(isWaiting);
  // With `table-fixed` the header cells set the widths, not the content. The price column
  // therefore gets a width worked out from the formatted prices, and the column “Test”, which has
  // none, takes the space that remains.
  return (
    <div className="rounded-sheet border bg-paper">
      <Table aria-label="Tests on this invoice" className="table-fixed">
        <thead>
          <tr>
            <Th scope="col" className="w-18 text-start">
              Code
            </Th>
            <Th scope="col" className="text-start">
              Test
            </Th>
            <Th scope="col" className="w-38 text-start">
              Where it is
            </Th>
            <Th
              scope="col"
              style={{ width: amountsWidth(line.items.map(({ pricePaise }) => formatRupees(pricePaise))) }}
              className="text-end"
            >
              Price
            </Th>
            <Th scope="col" aria-label="Actions" className={mayCollect ? 'w-30' : 'w-2 px-0'} />
          </tr>
        </thead>
        <tbody>
          {line.items.map(({ patientInvoiceItemId, kind, shortCode, name, pricePaise, tests: billed }) => {
            // The billed item only names its tests; their current stage and reject reason are in
            // `line.tests`. Matching by id finds them, in the order of the line. For a package of
            // CBC and LFT this gives both tests, and `itemProgress` sums them up in one pill.
            const tests = line.tests.filter(({ labTestId }) => billed.some(test => test.labTestId === labTestId));
            const { text, tone } = itemProgress(tests);
            // A reject reason is preceded by the test's code only if the item has several tests,
            // as in “CBC: ” and then the reason. The button appears if at least one of the item's
            // tests is waiting, but it passes on the ids of all tests billed with the item. For a
            // package with one waiting and one collected test, `onCollect` thus receives both ids.
            return (
              <tr key={patientInvoiceItemId} className="*:align-top!">
                <Td className="truncate font-semibold" title={shortCode}>
                  {shortCode}
                </Td>
                <Td className="wrap-anywhere" title={name}>
                  {name}
                  {kind === 'package' && ' (package)'}
                </Td>
                <Td className="*:whitespace-normal">
                  <Pill tone={tone}>{text}</Pill>
                  {tests.map(
                    ({ labTestId, shortCode: code, rejectReason }) =>
                      rejectReason && (
                        <div key={labTestId} className="text-small wrap-anywhere">
                          {tests.length > 1 && `${code}: `}
                          {rejectReason}
                        </div>
                      ),
                  )}
                </Td>
                <Td end nowrap>
                  {formatRupees(pricePaise)}
                </Td>
                <Td end className="py-0.5">
                  {mayCollect && tests.some(isWaiting) && (
                    <Button
                      size="xs"
                      disabled={collecting}
                      aria-label={`Mark ${shortCode} collected`}
                      onClick={() => onCollect(billed.map(({ labTestId }) => labTestId))}
                    >
                      Mark collected
                    </Button>
                  )}
                </Td>
              </tr>
            );
          })}
        </tbody>
      </Table>
    </div>
  );
}
