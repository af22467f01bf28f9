// The texts in the rows of a cash drawer's ledger.
import { calendarDate, type DrawerLedgerRow } from '@orvane/domain';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { formatRupees } from '../../words/money-text.ts';
import { formatWhen } from '../../words/time-text.ts';
import { lateText } from '../late-text.ts';
import { personName, type StaffMember } from './staff-names.ts';

/** The cash drawer's balance at the end of the shown days. The table shows this row above the ledger's other rows. */
type ClosingRow = { kind: 'closing'; key: 'closing'; at: string; balancePaise: number; label: string };
/**
 * Code that switches on `kind` has to cover 'closing' besides the domain's own kinds, as
 * detailsText and whenText do.
 */
export type LedgerRow = DrawerLedgerRow | ClosingRow;

type CountRow = Extract<LedgerRow, { kind: 'count' }>;

/**
 * Names the kinds that have no case of their own in detailsText. Its default branch looks them up
 * by `row.kind`, so a new kind of row needs either an entry here or its own case there.
 */
const NAMES = {
  refund: 'Cash refund',
  removal: 'Cash taken out',
  expense: 'Expense paid from the drawer',
  income: 'Income put in the drawer',
};

export const closingLabel = (lastDay: string, today: string): string =>
  lastDay === today ? 'The drawer now' : `The drawer at the end of ${lastDay}`;

/** Compares the counted cash with the ledger's balance, not with the amount that was expected at the time of the count. */
export const countDifferencePaise = ({ count, ledgerPaise }: CountRow): number => count.countedPaise - ledgerPaise;

export function detailsText(row: LedgerRow, staff: readonly StaffMember[]): string {
  switch (row.kind) {
    case 'brought-forward':
      return 'Brought forward';
    case 'closing':
      return row.label;
    case 'payments':
      return joinWithDots('Cash patient payments', String(row.count), row.late && lateText(row.late.belongsDay));
    case 'count':
      return countText(row, staff);
    default:
      // A reversal keeps the name of what it undoes, such as “Voided: Cash refund”.
      return joinWithDots(
        `${row.reversal ? 'Voided: ' : ''}${NAMES[row.kind]}`,
        row.details,
        row.late && lateText(row.late.belongsDay),
      );
  }
}

function countText(row: CountRow, staff: readonly StaffMember[]): string {
  const { countedBy, checkedBy, countedPaise, reason } = row.count;
  const checker = personName(checkedBy, staff);
  // The filter drops a missing name together with its comma. If only the checker is known, the
  // text is just “checked by …”.
  const who = [personName(countedBy, staff), checker && `checked by ${checker}`].filter(Boolean).join(', ');
  return joinWithDots(
    'Count',
    who,
    `counted ${formatRupees(countedPaise)}`,
    describeCountDifference(countDifferencePaise(row)),
    reason,
  );
}

/**
 * Expects the counted amount minus the amount it is compared with. The word carries the sign, so
 * the amount is formatted without it: -5000 gives “short” and the text for 5000 paise.
 */
export function describeCountDifference(differencePaise: number): string {
  if (differencePaise === 0) return 'tallies';
  return `${differencePaise < 0 ? 'short' : 'over'} ${formatRupees(Math.abs(differencePaise))}`;
}

export function whenText(row: LedgerRow, timeZone: string): string {
  if (row.kind === 'brought-forward' || row.kind === 'closing') return '';
  const first = formatWhen(row.at, timeZone);
  if (row.kind !== 'payments' || row.count === 1) return first;
  const last = formatWhen(row.until, timeZone);
  // The days are compared in the given zone, because two instants with the same UTC date can fall
  // on different local days.
  const isSameDay = calendarDate(row.at, timeZone) === calendarDate(row.until, timeZone);
  // On the same day the second text loses its date: only what follows its last ', ' is kept. This
  // relies on formatWhen putting the time there.
  return `${first} – ${isSameDay ? last.slice(last.lastIndexOf(', ') + 2) : last}`;
}
