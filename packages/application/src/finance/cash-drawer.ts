import type { CashDrawerCounted } from '@orvane/contracts';
import { calendarDate, checkCashDrawerCount, DomainError, drawerExpected, rangeInstants } from '@orvane/domain';
import { getNewCashRecordTime, readSetup } from '../invoicing/index.ts';
import { type DrawerCount, type DrawerEvent, type FinanceContext, type FinanceTx, storeAndQueueChange } from '../store/index.ts';
import {
  checkAmount,
  type FinanceDeps,
  financeRecordBase,
  isCounter,
  optionalText,
  requireAny,
  requireCounter,
} from './office-rules.ts';

export interface DrawerNow {
  lastCount: DrawerCount | null;
  expectedPaise: number;
  /** The cash movements since the last count, oldest first. */
  events: DrawerEvent[];
}

export interface DrawerLedger {
  /** The cash that should have been in the cash drawer when the period began. */
  broughtForwardPaise: number;
  moves: DrawerEvent[];
  counts: DrawerCount[];
}

export interface InstantRange {
  from: string;
  to: string;
}

export async function isCounterComputer(deps: FinanceDeps, ctx: FinanceContext): Promise<boolean> {
  requireAny(ctx, 'voucher-entries.manage', 'cash-drawers.count', 'cash-drawers.remove');
  return isCounter(await readSetup(deps.setup));
}

/**
 * Returns the cash that should be in a cash drawer at the time `upTo`, its last count, and the cash movements since that count.
 */
export function readDrawer({ finance }: FinanceTx, labComputerId: string, upTo: string): DrawerNow {
  const lastCount = finance.lastCount(labComputerId);
  const events = finance.drawerEventsSince(labComputerId, lastCount?.at ?? null, upTo);
  return { lastCount, expectedPaise: drawerExpected(lastCount, events), events };
}

/**
 * Returns the time to record for a count of the cash. It is never before today's last cash movement. Movements of later days come
 * from a wrong clock and are ignored. Otherwise, this count and all later cash records would also get a wrong day.
 */
function countTime(tx: FinanceTx, ctx: FinanceContext, now: Date): Date {
  const at = getNewCashRecordTime(tx, ctx, now);
  const day = calendarDate(at, ctx.timeZone);
  const { to: endOfDay } = rangeInstants({ from: day, to: day }, ctx.timeZone);
  const lastMove = tx.finance.drawerEventsSince(ctx.labComputerId, at.toISOString(), endOfDay).at(-1);
  return lastMove ? new Date(lastMove.at) : at;
}

export async function drawerNow(deps: FinanceDeps, ctx: FinanceContext): Promise<DrawerNow> {
  requireAny(ctx, 'cash-drawers.count', 'cash-drawers.remove');
  await requireCounter(deps);
  return deps.uow.run(tx => readDrawer(tx, ctx.labComputerId, countTime(tx, ctx, deps.clock.now()).toISOString()));
}

const justBefore = (instant: string): string => new Date(Date.parse(instant) - 1).toISOString();

/**
 * Reads the cash movements and the cash counts of a period. Throws if some of the records needed are no longer on this computer.
 */
export function readDrawerLedger({ finance }: FinanceTx, labComputerId: string, { from, to }: InstantRange): DrawerLedger {
  // The queries return only records made after `start`. So `start` is a millisecond before the period, to include records made
  // exactly when the period begins.
  const start = justBefore(from);
  const lastCount = finance.lastCount(labComputerId, from);
  const removedBefore = finance.drawerRemovedBefore(labComputerId);
  // The opening balance is calculated from older records. If some of them were already removed from this computer, this balance
  // and all later ones would be wrong.
  if (removedBefore && !(lastCount && Date.parse(lastCount.at) >= Date.parse(removedBefore))) {
    throw new DomainError('DRAWER_NOT_HELD', 'Cash records of these days have left this computer');
  }
  const before = finance.drawerEventsSince(labComputerId, lastCount?.at ?? null, start);
  return {
    broughtForwardPaise: drawerExpected(lastCount, before),
    moves: finance.drawerEventsSince(labComputerId, start, to),
    counts: finance.countsSince(labComputerId, start, to),
  };
}

export async function drawerLedgerHere(deps: FinanceDeps, ctx: FinanceContext, range: InstantRange): Promise<DrawerLedger> {
  requireAny(ctx, 'cash-drawers.count', 'cash-drawers.remove');
  await requireCounter(deps);
  return deps.uow.run(tx => readDrawerLedger(tx, ctx.labComputerId, range));
}

/** The counted cash, and the reason if it differs from the expected amount. */
export type CashCountInput = Pick<CashDrawerCounted, 'countedPaise' | 'reason' | 'checkedById'>;

export interface CashCounted {
  expectedPaise: number;
  countedPaise: number;
  /** The counted amount minus the expected amount. */
  differencePaise: number;
}

export async function countCash(
  deps: FinanceDeps,
  ctx: FinanceContext,
  { countedPaise, checkedById, reason: typed }: CashCountInput,
): Promise<CashCounted> {
  requireAny(ctx, 'cash-drawers.count');
  await requireCounter(deps);
  if (!Number.isSafeInteger(countedPaise)) {
    throw new DomainError('AMOUNT', 'The counted amount must be a whole number of paise');
  }
  const reason = optionalText(typed);
  return deps.uow.run(tx => {
    const making = { ctx, ids: deps.ids, now: countTime(tx, ctx, deps.clock.now()) };
    const { expectedPaise } = readDrawer(tx, ctx.labComputerId, making.now.toISOString());
    checkCashDrawerCount({ countedPaise, expectedPaise, reason });
    const labBusinessDay = calendarDate(making.now, ctx.timeZone);
    const payload = { expectedPaise, countedPaise, reason, checkedById, labBusinessDay };
    const id = deps.ids.next();
    storeAndQueueChange(tx.changes, making, { type: 'CashDrawerCounted', id, payload }, read =>
      tx.finance.addCount({ ...read, ...financeRecordBase(making, id) }),
    );
    return { expectedPaise, countedPaise, differencePaise: countedPaise - expectedPaise };
  });
}

/**
 * Records that cash was taken out of the drawer, for the bank or the owner. The amount may be higher than the cash expected in
 * the drawer.
 */
export async function removeCash(
  deps: FinanceDeps,
  ctx: FinanceContext,
  { amountPaise, note }: { amountPaise: number; note: string | null },
): Promise<{ id: string }> {
  requireAny(ctx, 'cash-drawers.remove');
  await requireCounter(deps);
  checkAmount(amountPaise, false);
  return deps.uow.run(tx => {
    const making = { ctx, ids: deps.ids, now: getNewCashRecordTime(tx, ctx, deps.clock.now()) };
    const payload = { amountPaise, note: optionalText(note), labBusinessDay: calendarDate(making.now, ctx.timeZone) };
    const id = deps.ids.next();
    storeAndQueueChange(tx.changes, making, { type: 'CashDrawerCashRemoved', id, payload }, read =>
      tx.finance.addRemoval({ ...read, ...financeRecordBase(making, id) }),
    );
    return { id };
  });
}
