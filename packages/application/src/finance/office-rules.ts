import type { InvoicingSetup } from '@orvane/contracts';
import { DomainError, hasAnyPermission, hasPermission, isPositivePaise, type Permission } from '@orvane/domain';
import { isWholePaise, readSetup } from '../invoicing/index.ts';
import {
  buildOutboxEntry,
  type Clock,
  type FinanceContext,
  type FinanceMade,
  type FinanceUnitOfWork,
  type Ids,
  type InvoicingSetupReader,
  type Making,
} from '../store/index.ts';

export { buildOutboxEntry as financeEntry };

export interface FinanceDeps {
  /** Runs transactions, and starts a sync after each one that changed something. */
  uow: FinanceUnitOfWork;
  clock: Clock;
  ids: Ids;
  /** The whole invoicing setup, including payment modes that the front desk doesn't accept. */
  setup: InvoicingSetupReader;
}

const forbidden = () => new DomainError('FORBIDDEN', 'You do not have permission to do this.');

export function requireAll({ permissions }: Pick<FinanceContext, 'permissions'>, ...needed: Permission[]): void {
  if (!needed.every(permission => hasPermission(permissions, permission))) throw forbidden();
}

export function requireAny({ permissions }: Pick<FinanceContext, 'permissions'>, ...needed: Permission[]): void {
  if (!hasAnyPermission(permissions, needed)) throw forbidden();
}

/** Whether a computer bills patients and has a cash drawer. Only such computers have an invoice code. */
export function isCounter({ invoiceCode }: Pick<InvoicingSetup, 'invoiceCode'>): boolean {
  return invoiceCode !== null;
}

export async function requireCounter({ setup }: Pick<FinanceDeps, 'setup'>): Promise<void> {
  if (!isCounter(await readSetup(setup))) throw new DomainError('NOT_A_COUNTER', 'Only a counter computer has a drawer.');
}

export function optionalText(value: string | null | undefined): string | null {
  return value?.trim() || null;
}

export function checkAmount(amountPaise: number, allowZero: boolean): void {
  if (allowZero ? isWholePaise(amountPaise) : isPositivePaise(amountPaise)) return;
  throw new DomainError('AMOUNT', allowZero ? 'The amount cannot be negative' : 'The amount must be more than zero');
}

/** The fields of a finance record that aren't in its payload. */
export function financeRecordBase({ ctx, now }: Making, id: string): FinanceMade {
  const { labId, labComputerId, actorId } = ctx;
  return { id, labId, labComputerId, staffId: actorId, at: now.toISOString() };
}
