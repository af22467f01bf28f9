import { type InvoicingSetup, type VoucherEntryRecorded, voucherEntryRecordedSchema } from '@orvane/contracts';
import { calendarDate, checkVoucherEntry, DomainError } from '@orvane/domain';
import { checkPaymentMode, getNewCashRecordTime, readSetup } from '../invoicing/index.ts';
import {
  type FinanceContext,
  type FinanceTx,
  type Ids,
  storeAndQueueChange,
  syncPayload,
  type VoidTarget,
  type VoucherEntry,
} from '../store/index.ts';
import { type FinanceDeps, financeRecordBase, isCounter, optionalText, requireAll } from './office-rules.ts';
import { writeVoid } from './voids.ts';

/** An expense or income as the user entered it. It isn't checked or saved yet, but has the same fields as a saved one. */
export type EntryInput = VoucherEntryRecorded;

/** Checks an expense or income. The vendor of a corrected entry (`keptVendorId`) is allowed even if it has been retired. */
export function prepareEntry(
  ctx: FinanceContext,
  setup: InvoicingSetup,
  input: EntryInput,
  now: Date,
  keptVendorId: string | null = null,
): VoucherEntryRecorded {
  const category = setup.voucherEntryCategories?.find(({ id, retired }) => id === input.categoryId && !retired);
  if (!category) throw new DomainError('CATEGORY_NOT_FOUND', 'Choose a category from the list.');
  checkPaymentMode(setup, input.modeCode);
  const { vendorId } = input;
  if (vendorId !== null && !setup.vendors?.some(({ id, retired }) => id === vendorId && (!retired || id === keptVendorId))) {
    throw new DomainError('VENDOR_NOT_FOUND', 'Choose a vendor from the list.');
  }
  const payee = input.payee.trim();
  if (!payee) throw new DomainError('PAYEE_REQUIRED', 'Say who it was paid to or received from.');
  const { kind, labBusinessDay, amountPaise, modeCode, drawer } = input;
  checkVoucherEntry({
    kind,
    categoryKind: category.kind,
    categoryKey: category.key,
    vendorId,
    amountPaise,
    labBusinessDay,
    enteredDay: calendarDate(now, ctx.timeZone),
    drawer,
    modeCode,
    onCounter: isCounter(setup),
  });
  return syncPayload(voucherEntryRecordedSchema, { ...input, payee, note: optionalText(input.note) });
}

/** Stores an entry. The caller must check it with `prepareEntry` first. */
export function writeEntry(tx: FinanceTx, ctx: FinanceContext, ids: Ids, payload: VoucherEntryRecorded, now: Date): string {
  const making = { ctx, ids, now };
  const id = ids.next();
  storeAndQueueChange(tx.changes, making, { type: 'VoucherEntryRecorded', id, payload }, read =>
    tx.finance.addEntry({ ...read, ...financeRecordBase(making, id) }),
  );
  return id;
}

export async function recordEntry(deps: FinanceDeps, ctx: FinanceContext, input: EntryInput): Promise<{ id: string }> {
  requireAll(ctx, 'voucher-entries.manage');
  const setup = await readSetup(deps.setup);
  return deps.uow.run(tx => {
    const now = entryTime(tx, ctx, input, deps.clock.now());
    return { id: writeEntry(tx, ctx, deps.ids, prepareEntry(ctx, setup, input, now), now) };
  });
}

const entryTime = (tx: FinanceTx, ctx: FinanceContext, { drawer }: EntryInput, now: Date): Date =>
  drawer ? getNewCashRecordTime(tx, ctx, now) : now;

export interface CorrectionInput {
  targetId: string;
  reason: string;
  replacement: EntryInput;
}

/** Voids an expense or income and records the corrected one. If one of these two steps is refused, nothing changes. */
export async function correctEntry(
  deps: FinanceDeps,
  ctx: FinanceContext,
  { targetId, reason, replacement }: CorrectionInput,
): Promise<{ voidId: string; id: string }> {
  requireAll(ctx, 'voucher-entries.manage');
  const setup = await readSetup(deps.setup);
  return deps.uow.run(tx => {
    const now = deps.clock.now();
    const corrected = tx.finance.voidTarget('voucher-entry', targetId);
    const counted = corrected && alreadyCounted(tx, ctx, corrected, replacement);
    if (counted) refuseLaterDay(ctx, corrected, replacement);
    const at = counted ? new Date(corrected.at) : entryTime(tx, ctx, replacement, now);
    const payload = prepareEntry(ctx, setup, replacement, at, corrected?.vendorId);
    const voidId = writeVoid(tx, ctx, deps.ids, { target: 'voucher-entry', targetId, reason }, now);
    return { voidId, id: writeEntry(tx, ctx, deps.ids, payload, at) };
  });
}

/**
 * Whether the cash drawer was counted after a wrong entry (`corrected`) was made. If so, the count already includes the entry's
 * cash. The replacement must then get the wrong entry's time, or the cash would be counted twice. This also applies if only the
 * wrong entry uses the cash drawer, because the user may later correct the replacement to use it.
 */
function alreadyCounted(
  { finance }: FinanceTx,
  { labComputerId }: FinanceContext,
  corrected: VoidTarget,
  { drawer }: EntryInput,
): boolean {
  const lastCount = corrected.drawer || drawer ? finance.lastCount(labComputerId) : null;
  return lastCount !== null && Date.parse(lastCount.at) >= Date.parse(corrected.at);
}

/**
 * Throws if a corrected entry's day is later than the day on which the old entry was made. Call this only if the cash drawer was
 * counted after the old entry. The corrected entry then keeps the old entry's time, so its day can't be later.
 */
function refuseLaterDay({ timeZone }: FinanceContext, { at }: VoidTarget, { labBusinessDay }: EntryInput): void {
  if (labBusinessDay > calendarDate(new Date(at), timeZone)) {
    throw new DomainError('COUNTED_SINCE', 'The drawer was counted since this entry was made, so its day cannot be later');
  }
}

/**
 * All expenses and income that were entered in the day book for this day, on any computer of the lab. Voided ones are included.
 */
export async function entriesForDay(deps: FinanceDeps, ctx: FinanceContext, labBusinessDay: string): Promise<VoucherEntry[]> {
  requireAll(ctx, 'voucher-entries.manage');
  return deps.uow.run(({ finance }) => finance.entriesForDay(labBusinessDay));
}
