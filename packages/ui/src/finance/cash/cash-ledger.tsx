// Lists the cash that went into and out of a cash drawer, and each cash count, newest first.
import { drawerLedgerRows } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { DataTable, Figure, Notice, Pill, SelectField, type TableColumn } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';
import { formatRupees } from '../../words/money-text.ts';
import { formatWhen } from '../../words/time-text.ts';
import { credit, Dash, debit, LEDGER_WIDTHS } from '../money-cells.tsx';
import { ReportRange } from '../report-range.tsx';
import { useReportRange } from '../use-report-range.ts';
import { closingLabel, countDifferencePaise, detailsText, type LedgerRow, whenText } from './ledger-text.ts';
import { type MismatchReads, RecentMismatches } from './recent-mismatches.tsx';
import { readSeen } from './seen-mismatches.ts';
import { type StaffMember, useStaff } from './staff-names.ts';
import { type CashLedgerReads, HERE, useLedgerWithDrawerChoice } from './use-ledger-with-drawer-choice.ts';

export type CashLedgerProps = {
  api: CashLedgerReads & MismatchReads & Pick<Bridge, 'staff'>;
  /** Whether this computer has a cash drawer of its own. */
  here: boolean;
  /** Whether the user may see the cash drawers of other computers. */
  canPick: boolean;
  /** The lab's current day, `YYYY-MM-DD`. */
  today: string;
  timeZone: string;
  /**
   * Selects whose last visit `readSeen` returns, and so which counts get the "New" mark.
   */
  viewerId: string;
  loggedInOffline: boolean;
  /** The ledger reloads whenever this number changes. */
  round: number;
};

/**
 * The chosen range and drawer go into `useLedgerWithDrawerChoice`, which returns the ledger to
 * show. Its rows are then put newest first under a closing row and drawn by the columns from
 * `ledgerColumns`.
 */
export function CashLedger({ api, here, canPick, today, timeZone, viewerId, loggedInOffline, round }: CashLedgerProps) {
  const { range, picker } = useReportRange(today);
  const staff = useStaff(api);
  // The time when the user last opened a cash ledger. It is read only once, because loading the ledger stores a new time.
  const [seenAt] = useState(() => readSeen(viewerId));
  // A user who logged in offline can't pick other drawers, even with the right to. If the computer
  // has no drawer either, nothing is left to show, and the notice below says so.
  const pickable = canPick && !loggedInOffline;
  const choice = { here, pickable, range, timeZone, viewerId, round };
  const { counters, drawer, setDrawer, ledger, problem, isReading } = useLedgerWithDrawerChoice(api, choice);

  // This computer's own drawer comes first, under the fixed value `HERE`; the others use their
  // counter's id. The select appears from two entries on, such as `HERE` and one counter, as a
  // single entry leaves nothing to choose.
  const drawers = [
    ...(here ? [{ value: HERE, label: 'This counter' }] : []),
    ...counters.map(({ id, code }) => ({ value: id, label: code })),
  ];
  return (
    <section aria-label="Cash ledger" className="grid gap-3">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <ReportRange {...picker} />
        {pickable && drawers.length > 1 && drawer !== null && (
          <SelectField label="Drawer" labelStyle="inline" value={drawer} options={drawers} onChange={setDrawer} />
        )}
      </div>
      {!here && !pickable && (
        <Notice>This computer has no drawer. {loggedInOffline && 'Log in online to see a counter’s drawer.'}</Notice>
      )}
      {pickable && (
        <RecentMismatches
          api={api}
          today={today}
          timeZone={timeZone}
          counters={counters}
          round={round}
          onOpen={(drawer, day) => {
            // The range changes only if the day lies outside the one shown, so a range the user
            // picked stays when it already includes the mismatch.
            setDrawer(drawer);
            // The ledger starts with the current month. On its first day, that leaves out yesterday's count.
            if (day < picker.shown.from || day > picker.shown.to) picker.onDay(day);
          }}
        />
      )}
      {problem && <Notice tone="problem">{problem}</Notice>}
      {isReading && <p className="text-small text-muted">Reading the ledger…</p>}
      {ledger && range && (
        <>
          <DataTable
            label="Cash ledger"
            columns={ledgerColumns(timeZone, staff, seenAt)}
            rows={newestFirst(drawerLedgerRows(ledger), closingLabel(range.to, today))}
            rowKey={row => row.key}
            pageSize={0}
            fill={false}
          />
          <p className="text-small text-muted">UPI and card payments are not in the drawer and are not counted.</p>
        </>
      )}
    </section>
  );
}

/**
 * Expects the rows oldest first. Balances of 500, 800 and 650 become 650, 800 and 500, with a
 * closing row of 650 on top, since the balance after the newest row is the closing balance.
 * `toReversed` copies, so the caller's array keeps its order.
 */
function newestFirst(rows: readonly LedgerRow[], label: string): LedgerRow[] {
  const newest = rows.toReversed();
  // With no rows at all, the closing row gets a balance of 0 and an empty time.
  const { at = '', balancePaise = 0 } = newest[0] ?? {};
  return [{ kind: 'closing', key: 'closing', at, balancePaise, label }, ...newest];
}

/**
 * The first and last lines of an account: they carry a balance but no movement of cash, so their
 * amount cells stay blank and their text is bold.
 */
const isEdge = ({ kind }: LedgerRow) => kind === 'closing' || kind === 'brought-forward';
/**
 * Not each kind of row has this field. Undefined means that the row has nothing on this side,
 * which is different from an amount of 0.
 */
const debitOf = (row: LedgerRow) => ('debitPaise' in row ? row.debitPaise : undefined);
const creditOf = (row: LedgerRow) => ('creditPaise' in row ? row.creditPaise : undefined);

/**
 * Each column has a `cell` to draw and a `text` with the plain wording of the same value. A change
 * to one usually needs the same change in the other.
 */
function ledgerColumns(timeZone: string, staff: readonly StaffMember[], seenAt: number | null): TableColumn<LedgerRow>[] {
  // A row with only `creditPaise` shows a dash under debit and its amount under credit. The
  // closing and brought-forward rows show neither.
  const amount = (row: LedgerRow, paise: number | undefined, draw: (paise: number) => ReactNode) => {
    if (isEdge(row)) return null;
    return paise === undefined ? <Dash /> : draw(paise);
  };
  // Compares with undefined and not for truthiness, so an amount of 0 is still written out.
  const rupees = (paise: number | undefined) => (paise === undefined ? '' : formatRupees(paise));
  // Marks counts that were off and were made after the user's last visit. With a last visit at
  // 10:00, a count at 10:05 that differs by 500 paise is new, but one that matches isn't. Without
  // a stored visit nothing is marked, or a first visit would mark each old mismatch.
  const isNew = (row: LedgerRow) =>
    row.kind === 'count' && countDifferencePaise(row) !== 0 && seenAt !== null && Date.parse(row.at) > seenAt;
  return [
    {
      key: 'when',
      header: 'When',
      width: '20%',
      wrap: true,
      cell: row => (
        <>
          {whenText(row, timeZone)} {isNew(row) && <Pill tone="info">New</Pill>}
        </>
      ),
      // Edge rows are left out before formatting, since the closing row's time can be an empty
      // string, which is no valid time.
      text: row => (isEdge(row) ? '' : formatWhen(row.at, timeZone)),
    },
    {
      key: 'details',
      header: 'Details',
      wrap: true,
      cell: row => <Details row={row} text={detailsText(row, staff)} />,
      text: row => detailsText(row, staff),
    },
    {
      key: 'debit',
      header: 'Debit · out',
      align: 'end',
      tint: 'out',
      width: LEDGER_WIDTHS.amount,
      cell: row => amount(row, debitOf(row), debit),
      text: row => rupees(debitOf(row)),
    },
    {
      key: 'credit',
      header: 'Credit · in',
      align: 'end',
      tint: 'in',
      width: LEDGER_WIDTHS.amount,
      cell: row => amount(row, creditOf(row), credit),
      text: row => rupees(creditOf(row)),
    },
    {
      key: 'balance',
      header: 'Balance',
      align: 'end',
      width: LEDGER_WIDTHS.amount,
      cell: row => <Figure text={formatRupees(row.balancePaise)} className={isEdge(row) && 'font-bold'} />,
      text: row => formatRupees(row.balancePaise),
    },
  ];
}

/**
 * Only counts are coloured. A difference of 0 gets a tick, -500 paise the warning colour, and +500
 * paise the same colour as a match but in bold and without the tick.
 */
function Details({ row, text }: { row: LedgerRow; text: string }) {
  if (row.kind !== 'count') return isEdge(row) ? <strong>{text}</strong> : text;
  const differencePaise = countDifferencePaise(row);
  if (differencePaise === 0) return <span className="text-ok">✓ {text}</span>;
  return <strong className={differencePaise < 0 ? 'text-warn' : 'text-ok'}>{text}</strong>;
}
