/*
 * Shows one vendor's account for a range of days: key figures, the range picker, a table of ledger
 * lines and, if the answer has them, the tests not invoiced yet. `VendorLedger` reads the answer
 * for the range, `ledgerRows` turns it into rows, and the column definitions turn each row into
 * cells. The answer is also compared with the balance that the caller holds, so that an outdated
 * one can be reloaded. Nothing is changed here: voiding a line and opening a statement are handed
 * to the caller.
 */
import type { VendorTab } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { Button, classes, DataTable, IconButton, Notice, Section, type TableColumn } from '@orvane/ui-kit';
import { useRef } from 'react';
import { useLostFocus } from '../../keys/use-lost-focus.ts';
import { VoidIcon } from '../../look/action-icons.tsx';
import { useReportReadProblem } from '../../reading/use-report-read-problem.ts';
import { problemText } from '../../records/office-problems.ts';
import { formatRupees, signedText } from '../../words/money-text.ts';
import { formatDay } from '../../words/time-text.ts';
import { ENTRY_PROBLEMS } from '../entry-problems.ts';
import { Dash, ledgerAmount } from '../money-cells.tsx';
import { owedColumn } from '../owed-column.tsx';
import type { DayRange } from '../report-days.ts';
import { ReportRange } from '../report-range.tsx';
import { FigureTiles } from '../side-column.tsx';
import { useDaysAnswer } from '../use-days-answer.ts';
import { type Behind, useReloadOutdatedBalance } from '../use-reload-outdated-balance.ts';
import type { RangePicker } from '../use-report-range.ts';
import { isVoidedLine, type LedgerRow, LINE_NAMES, ledgerRows, type VendorLine, vendorFigures } from './ledger-rows.ts';

export type VendorLedgerProps = {
  api: Pick<Bridge, 'vendorTab'>;
  /**
   * `owedPaise` is the balance the caller already holds. It is only compared with the ledger's
   * answer and isn't displayed here.
   */
  vendor: { id: string; name: string; owedPaise: number };
  /**
   * If this is null, the range picker stays visible, but neither the loading text nor the table
   * appears.
   */
  range: DayRange | null;
  picker: RangePicker;
  today: string;
  /** The ledger reloads whenever this number changes. */
  version: number;
  /** Whether the user may record the vendor's invoices, and so also void them. */
  canRecord: boolean;
  /** Whether the user may set opening balances, and so also void them. */
  canOpen: boolean;
  /**
   * Receives only lines that passed `canVoid`. The caller does the voiding and then has to change
   * `version` to get a fresh ledger.
   */
  onVoid: (line: VendorLine) => void;
  /** Called if the ledger's balance differs from `vendor.owedPaise`. One of the two is then outdated, and `behind` says which. */
  onBehind: (behind: Behind) => void;
  onReadProblem: (failing: boolean) => void;
  /**
   * Opens the list of tests sent to this outside lab. Undefined if the vendor isn't an outside lab, or if the user may not see
   * costs.
   */
  onOpenStatement?: ((from: string, to: string) => void) | undefined;
};

/** The ledger of one vendor. Use the vendor's id as the React key, so that the state resets. */
export function VendorLedger(props: VendorLedgerProps) {
  const { api, vendor, range, picker, today, version, canRecord, canOpen, onVoid, onReadProblem, onOpenStatement } = props;
  const { id, name } = vendor;
  // The version is part of the key but isn't sent with the request. Raising it from 3 to 4 changes
  // the key and so causes a new read for the same vendor and days.
  const reading = useDaysAnswer(range, `${id} ${version}`, days => api.vendorTab(id, days));
  useReportReadProblem({ reportReadProblem: onReadProblem }, reading);
  const { answer: shown, last, refusal } = reading;
  useReloadOutdatedBalance(shown, vendor.owedPaise, props.onBehind);
  // Also decides whether the loading text shows. A refused read can leave no answer, and without
  // this check "Reading the ledger…" would stand below the problem.
  const problem = refusal === null ? null : problemText(refusal, ENTRY_PROBLEMS);
  // After a line was voided, its Void button is gone. The focus then moves to the ledger's first button.
  const ledger = useRef<HTMLElement>(null);
  useLostFocus(version, () => ledger.current?.querySelector('button')?.focus());

  // Decides which rows get a Void button. A row without a line has no entry to void, and a line
  // that is already voided can't be voided again. Each kind needs its own right: `canRecord` for
  // invoices and `canOpen` for opening balances. Lines of other kinds get no button, whatever the
  // rights. This isn't a type guard, so the table checks `row.line` again before using it.
  const canVoid = ({ line }: LedgerRow) =>
    line !== undefined &&
    !isVoidedLine(line, shown?.lines ?? []) &&
    ((line.kind === 'vendor-invoice' && canRecord) || (line.kind === 'vendor-opening-balance' && canOpen));
  return (
    <section ref={ledger} aria-label="Ledger" className="grid gap-3">
      <FigureTiles label="Figures" figures={vendorFigures(last)} />
      <ReportRange {...picker} />
      {problem && <Notice tone="problem">{problem}</Notice>}
      {range && !shown && !problem && <p className="text-small text-muted">Reading the ledger…</p>}
      {range && shown && (
        <DataTable
          label={`${name} ledger`}
          columns={columnsFor(onOpenStatement)}
          rows={ledgerRows(shown, range, today)}
          rowKey={row => row.key}
          actions={row =>
            canVoid(row) &&
            row.line && (
              <IconButton
                icon={<VoidIcon />}
                label="Void"
                name={`Void ${LINE_NAMES[row.line.kind].toLowerCase()} of ${row.line.day}`}
                onClick={() => row.line && onVoid(row.line)}
              />
            )
          }
          actionsWidth="4.25rem"
          pageSize={0}
          fill={false}
        />
      )}
      {shown?.notInvoiced && <NotInvoicedSection notInvoiced={shown.notInvoiced} />}
    </section>
  );
}

/**
 * Shared by the amount columns of both tables, so that they have the same width.
 */
const AMOUNT_WIDTH = '6rem';

/**
 * Built by a function because the details cell needs the callback for opening a statement. Debits
 * raise what the lab owes and credits lower it.
 */
const columnsFor = (onOpenStatement: VendorLedgerProps['onOpenStatement']): TableColumn<LedgerRow>[] => [
  { key: 'day', header: 'Day', width: '6.25rem', wrap: true, cell: row => formatDay(row.day) },
  {
    key: 'details',
    header: 'Details',
    wrap: true,
    // A row without a line is shown in bold and has no period note. A voided line is struck
    // through, and both voided and reversal lines leave out the period note with its comparison
    // and button.
    cell: ({ line, details }) => {
      if (!line) return <strong>{details}</strong>;
      return (
        <>
          <span className={classes(line.voided && 'text-muted line-through')}>{details}</span>
          {!line.voided && !line.reversal && <PeriodNote line={line} onOpenStatement={onOpenStatement} />}
        </>
      );
    },
    text: row => row.details,
  },
  {
    key: 'billed',
    header: 'Billed · we owe more',
    shortHeader: 'Billed',
    align: 'end',
    tint: 'out',
    width: AMOUNT_WIDTH,
    cell: row => amountCell(row, row.debitPaise, '+'),
    text: row => (row.debitPaise === undefined ? '' : signedText(row.debitPaise)),
  },
  {
    key: 'paid',
    header: 'Paid · we owe less',
    shortHeader: 'Paid',
    align: 'end',
    tint: 'in',
    width: AMOUNT_WIDTH,
    // `creditPaise` doesn't carry the minus itself, so it is added twice: as the sign of the cell
    // and by negation in `text`. A credit of 50000 is written there as -50000.
    cell: row => amountCell(row, row.creditPaise, '−'),
    text: row => (row.creditPaise === undefined ? '' : signedText(-row.creditPaise)),
  },
  owedColumn('owed', 'Owed'),
];

/**
 * Leaves the cell blank for a row without a line, and shows a dash if the line has no amount on
 * this side. The test is for undefined, so an amount of 0 is still drawn as an amount.
 */
function amountCell({ line }: LedgerRow, paise: number | undefined, sign: '+' | '−') {
  if (!line) return null;
  return paise === undefined ? <Dash /> : ledgerAmount(paise, line.voided, sign);
}

type PeriodNoteProps = { line: VendorLine; onOpenStatement: VendorLedgerProps['onOpenStatement'] };

/**
 * Shows the period that an outside lab's invoice covers, and how its amount differs from the costs that this lab calculated for
 * that period.
 */
export function PeriodNote({ line, onOpenStatement }: PeriodNoteProps) {
  const { kind, periodFrom, periodTo, statementTotalPaise, amountPaise } = line;
  // Both ends are needed, for the text as well as for opening the statement. An invoice with only
  // one of them shows nothing.
  if (kind !== 'vendor-invoice' || !periodFrom || !periodTo) return null;
  // Positive if the outside lab billed more than this lab calculated: 120000 billed against 100000
  // gives 20000, and 90000 billed gives -10000. A statement total of 0 still counts as a total.
  // Without a total the difference is null, which hides the comparison.
  const differencePaise = typeof statementTotalPaise === 'number' ? amountPaise - statementTotalPaise : null;
  // Subtracting the difference from the amount gives the statement total back, 120000 - 20000 =
  // 100000, so one null check covers both figures. The minus is written separately, because the
  // amount is formatted without its sign.
  return (
    <div className="text-small text-muted">
      <p>
        For {formatDay(periodFrom)} to {formatDay(periodTo)}
      </p>
      {differencePaise !== null && (
        <p>
          Our statement {formatRupees(amountPaise - differencePaise)} · difference{' '}
          <span className={classes('whitespace-nowrap', differencePaise !== 0 && 'font-bold text-warn')}>
            {differencePaise < 0 && '−'}
            {formatRupees(Math.abs(differencePaise))}
          </span>
        </p>
      )}
      {onOpenStatement && (
        <Button size="xs" className="mt-1" onClick={() => onOpenStatement(periodFrom, periodTo)}>
          Open statement
        </Button>
      )}
    </div>
  );
}

/**
 * The answer may lack this part, so the type is taken without null and undefined. `VendorLedger`
 * checks for it before drawing the section.
 */
type NotInvoiced = NonNullable<VendorTab['notInvoiced']>;

const NOT_INVOICED_COLUMNS: TableColumn<NotInvoiced['lines'][number]>[] = [
  {
    key: 'day',
    header: 'Invoice day',
    width: '7.5rem',
    // The formatted day is only for reading. Sorting uses the raw day, because formatted text
    // needn't sort in date order.
    cell: line => formatDay(line.patientInvoiceDay),
    sortValue: line => line.patientInvoiceDay,
  },
  { key: 'invoice', header: 'Invoice', cell: line => line.patientInvoiceNumber },
  { key: 'test', header: 'Test', wrap: true, cell: line => line.testName },
  {
    key: 'cost',
    header: 'Cost',
    align: 'end',
    width: AMOUNT_WIDTH,
    cell: line => ledgerAmount(line.costPaise),
    text: line => signedText(-line.costPaise),
    sortValue: line => line.costPaise,
  },
];

/** Lists tests that were sent to an outside lab but aren't on its invoices yet. */
const NotInvoicedSection = ({ notInvoiced: { totalPaise, lines } }: { notInvoiced: NotInvoiced }) => (
  <Section title="Not invoiced yet" actions={<strong>{formatRupees(totalPaise)}</strong>}>
    <DataTable
      label="Not invoiced yet"
      columns={NOT_INVOICED_COLUMNS}
      rows={lines}
      rowKey={line => `${line.labTestId} ${line.costPaise}`}
      pageSize={0}
      fill={false}
      empty="Every test sent here is on one of its invoices."
    />
  </Section>
);
