// A cash drawer's ledger: what went in and out, line by line, with the balance after each.
import type { CashDrawerCountRow, CashLedger } from '@orvane/contracts';
import { type DrawerMove, drawerChange } from './drawer.ts';
import { byInstant } from './money-records.ts';

interface Line {
  key: string;
  at: string;
  /** The drawer's balance after this row. */
  balancePaise: number;
}

/** `late` is set if the server received this row's record after the record's month had been closed. */
interface MaybeLate {
  late?: NonNullable<DrawerMove['late']>;
}

export interface BroughtForwardRow extends Line {
  kind: 'brought-forward';
}

/** Cash payments that follow each other directly, summed up in one row. */
export interface PaymentsRow extends Line, MaybeLate {
  kind: 'payments';
  until: string;
  count: number;
  creditPaise: number;
}

export interface MoveRow extends Line, MaybeLate {
  kind: Exclude<DrawerMove['kind'], 'payment'>;
  details: string | null;
  /** The cash taken out. A row has either this or `creditPaise`. */
  debitPaise?: number;
  creditPaise?: number;
  /** True if this row reverses the cash movement of an entry that was voided. */
  reversal?: true;
}

export interface CountRow extends Line {
  kind: 'count';
  count: CashDrawerCountRow;
  /** The balance according to the ledger, just before a user counted the cash in the drawer. */
  ledgerPaise: number;
}

export type DrawerLedgerRow = BroughtForwardRow | PaymentsRow | MoveRow | CountRow;

type Item = { at: string; move: DrawerMove } | { at: string; count: CashDrawerCountRow };

/** The rows of a cash drawer's ledger, oldest first. When the cash is counted, the counted amount becomes the new balance. */
export function drawerLedgerRows({
  broughtForwardPaise,
  moves,
  counts,
}: Pick<CashLedger, 'broughtForwardPaise' | 'moves' | 'counts'>): DrawerLedgerRow[] {
  // If cash moved at exactly the time of a count, the counted amount includes it. So movements are listed before counts, and
  // sorting keeps the order of items with equal times.
  const items: Item[] = [...moves.map(move => ({ at: move.at, move })), ...counts.map(count => ({ at: count.at, count }))];
  const began = items[0]?.at ?? new Date(0).toISOString();
  const rows: DrawerLedgerRow[] = [
    { kind: 'brought-forward', key: 'brought-forward', at: began, balancePaise: broughtForwardPaise },
  ];
  let balancePaise = broughtForwardPaise;
  for (const [place, item] of items.sort(byInstant(({ at }) => at)).entries()) {
    if ('count' in item) {
      const { count, at } = item;
      rows.push({
        kind: 'count',
        key: `count-${count.id}`,
        at,
        count,
        ledgerPaise: balancePaise,
        balancePaise: count.countedPaise,
      });
      balancePaise = count.countedPaise;
      continue;
    }
    const { move } = item;
    balancePaise += drawerChange(move);
    const last = rows.at(-1);
    if (move.kind !== 'payment') rows.push(moveRow(move, move.kind, place, balancePaise));
    else if (last?.kind === 'payments' && !last.late && !move.late) rows[rows.length - 1] = joined(last, move, balancePaise);
    else rows.push(paymentsRow(move, place, balancePaise));
  }
  return rows;
}

const lateOf = ({ late }: DrawerMove): MaybeLate => (late ? { late } : {});

const paymentsRow = (payment: DrawerMove, place: number, balancePaise: number): PaymentsRow => ({
  kind: 'payments',
  key: `payments-${place}`,
  at: payment.at,
  until: payment.at,
  count: 1,
  creditPaise: payment.amountPaise,
  balancePaise,
  ...lateOf(payment),
});

const joined = (row: PaymentsRow, payment: DrawerMove, balancePaise: number): PaymentsRow => ({
  ...row,
  until: payment.at,
  count: row.count + 1,
  creditPaise: row.creditPaise + payment.amountPaise,
  balancePaise,
});

const moveRow = (move: DrawerMove, kind: MoveRow['kind'], place: number, balancePaise: number): MoveRow => ({
  kind,
  key: `${kind}-${place}`,
  at: move.at,
  details: move.details,
  ...(drawerChange(move) < 0 ? { debitPaise: move.amountPaise } : { creditPaise: move.amountPaise }),
  balancePaise,
  ...lateOf(move),
  ...(move.reversal && { reversal: true }),
});
