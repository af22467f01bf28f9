import { calendarDate, DomainError } from '@orvane/domain';
import {
  type FinanceContext,
  type FinanceTx,
  type Ids,
  type Making,
  storeAndQueueChange,
  type VoidTarget,
  type VoidTargetKind,
} from '../store/index.ts';
import { type FinanceDeps, financeRecordBase, requireAll } from './office-rules.ts';

export interface VoidInput {
  target: VoidTargetKind;
  targetId: string;
  reason: string;
}

/** Voids a record with a reason. The record itself stays. */
export async function voidEntry(deps: FinanceDeps, ctx: FinanceContext, input: VoidInput): Promise<{ id: string }> {
  requireAll(ctx, 'voucher-entries.manage');
  return deps.uow.run(tx => ({ id: writeVoid(tx, ctx, deps.ids, input, deps.clock.now()) }));
}

export function writeVoid(tx: FinanceTx, ctx: FinanceContext, ids: Ids, input: VoidInput, now: Date): string {
  const { target, targetId } = input;
  const reason = input.reason.trim();
  if (!reason) throw new DomainError('REASON_REQUIRED', 'Give a reason for the void.');
  const { opening, drawer, labComputerId } = voidTarget(tx, ctx, target, targetId);
  if (opening) requireAll(ctx, 'lab-settings.manage');
  if (tx.finance.voidOf(target, targetId)) throw new DomainError('ALREADY_VOIDED', 'That record is already void.');
  if (drawer && labComputerId !== ctx.labComputerId) {
    throw new DomainError('VOID_ELSEWHERE', 'A drawer entry can only be voided on the computer that made it.');
  }

  const making: Making = { ctx, ids, now };
  const id = ids.next();
  const labBusinessDay = calendarDate(now, ctx.timeZone);
  const keep = (read: { reason: string; labBusinessDay: string }) =>
    tx.finance.addVoid({
      ...financeRecordBase(making, id),
      target,
      targetId,
      reason: read.reason,
      labBusinessDay: read.labBusinessDay,
    });
  if (target === 'voucher-entry') {
    const payload = { voucherEntryId: targetId, reason, labBusinessDay };
    storeAndQueueChange(tx.changes, making, { type: 'VoucherEntryVoided', id, payload }, keep);
  } else {
    const payload = { vendorEntryId: targetId, reason, labBusinessDay };
    storeAndQueueChange(tx.changes, making, { type: 'VendorEntryVoided', id, payload }, keep);
  }
  return id;
}

function voidTarget({ finance }: FinanceTx, ctx: FinanceContext, target: VoidTargetKind, id: string): Omit<VoidTarget, 'at'> {
  const held = finance.voidTarget(target, id);
  if (held) return held;
  if (target === 'voucher-entry') throw new DomainError('TARGET_NOT_FOUND', 'That record is not on this computer.');
  // Vendor entries are deleted from this computer once sent, so only the server can check whether this entry may be voided. With
  // these values, the checks on this computer pass.
  return { labComputerId: ctx.labComputerId, drawer: false, opening: false, vendorId: null };
}
