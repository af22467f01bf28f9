// Calculates on the server how much cash should be in each cash drawer of the front desk. The front desk's computers should get
// the same amount, because they use the same records and rules.
import type { StoredCashDrawerCount } from '@orvane/application';
import type { CashLedger, CashLedgerQuery, CashMismatch, DayRangeQuery } from '@orvane/contracts';
import { byInstant, type DrawerMove, drawerExpected, instantIn, isCash } from '@orvane/domain';
import type { Books } from '../books/books.ts';
import { wasClosed } from '../books/closed-months.ts';
import type { Records } from '../books/records.ts';
import { joinWords } from '../books/words.ts';
import { isDayInRange } from '../reports/days.ts';

type KnownMove = DrawerMove & { position: number };

/** All cash that went into or out of a computer's drawer, oldest first. */
function drawerMoves(records: Records, labComputerId: string): KnownMove[] {
  const move = (
    { id, labBusinessDay }: { id: string; labBusinessDay: string },
    moved: Pick<DrawerMove, 'kind' | 'amountPaise' | 'at' | 'details'>,
  ): KnownMove => {
    const { position } = records.takenOf(id);
    return { ...moved, position, late: wasClosed(records, labBusinessDay, position) ? { belongsDay: labBusinessDay } : null };
  };
  const isHere = (record: { labComputerId: string | null }) => record.labComputerId === labComputerId;
  return [
    ...[...records.invoices.values()]
      .flatMap(({ money }) => money)
      .filter(isHere)
      .flatMap(record => {
        if (record.type !== 'PatientPaymentTaken' && record.type !== 'PatientRefundGiven') return [];
        if (!isCash(record.modeCode)) return [];
        const kind = record.type === 'PatientPaymentTaken' ? 'payment' : 'refund';
        return [move(record, { kind, amountPaise: record.amountPaise, at: record.occurredAt, details: null })];
      }),
    ...records.removals
      .filter(isHere)
      .map(removal =>
        move(removal, { kind: 'removal', amountPaise: removal.amountPaise, at: removal.at, details: removal.note }),
      ),
    ...records.entries
      .filter(entry => isHere(entry) && entry.drawer && !records.voids.has(entry.id))
      .map(entry => {
        const details = joinWords(entry.payee, entry.note).trim() || null;
        return move(entry, { kind: entry.kind, amountPaise: entry.amountPaise, at: entry.at, details });
      }),
  ].sort(byInstant(({ at }) => at));
}

const latest = <Count extends { at: string }>(counts: readonly Count[]): Count | null =>
  counts.toSorted(byInstant(({ at }) => at)).at(-1) ?? null;

/**
 * The cash that should have been in the drawer when it was counted. Records that reached the server after the count are left out.
 */
export function expectedCashAt(records: Records, count: StoredCashDrawerCount): number {
  const { position } = records.takenOf(count.id);
  const earlier = records.counts.filter(
    ({ id, labComputerId }) => labComputerId === count.labComputerId && records.takenOf(id).position < position,
  );
  const moves = drawerMoves(records, count.labComputerId).filter(
    move => move.position < position && Date.parse(move.at) <= Date.parse(count.at),
  );
  return drawerExpected(latest(earlier), moves);
}

/** The ledger of a front-desk computer's cash drawer. Without `labComputerId` it only lists the computers to choose from. */
export function cashLedger({ records, counts, setup }: Books, { labComputerId, from, to }: CashLedgerQuery): CashLedger {
  const counters = setup.computers.flatMap(({ id, invoiceCode }) => (invoiceCode ? [{ id, code: invoiceCode }] : []));
  if (!labComputerId) return { broughtForwardPaise: 0, moves: [], counts: [], counters };
  const isBefore = ({ at }: { at: string }) => Date.parse(at) < Date.parse(from);
  const moves = drawerMoves(records, labComputerId);
  const counted = counts.filter(count => count.labComputerId === labComputerId).sort(byInstant(({ at }) => at));
  return {
    broughtForwardPaise: drawerExpected(latest(counted.filter(isBefore)), moves.filter(isBefore)),
    moves: moves.filter(({ at }) => instantIn(at, from, to)).map(({ position: _, ...move }) => move),
    counts: counted.filter(({ at }) => instantIn(at, from, to)),
    counters,
  };
}

/** Finds the cash counts of these days in which the counted amount differs from the expected one. */
export function cashMismatches({ records, counts, setup }: Books, days: DayRangeQuery): CashMismatch[] {
  const codes = new Map(setup.computers.map(({ id, invoiceCode }) => [id, invoiceCode]));
  const dayOf = new Map(records.counts.map(({ id, labBusinessDay }) => [id, labBusinessDay]));
  return counts
    .filter(({ id, countedPaise, expectedPaise }) => countedPaise !== expectedPaise && isDayInRange(dayOf.get(id) ?? '', days))
    .sort(byInstant(({ at }) => at))
    .map(({ labComputerId, ...count }) => ({ ...count, labComputerInvoiceCode: codes.get(labComputerId) ?? '' }));
}
