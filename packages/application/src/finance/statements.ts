import type { CollectionStatement } from '@orvane/contracts';
import { collectionStatement, DomainError } from '@orvane/domain';
import type { FinanceContext } from '../store/index.ts';
import type { InstantRange } from './cash-drawer.ts';
import { type FinanceDeps, requireAll, requireAny } from './office-rules.ts';

/** Throws if records since `from` may be missing on this computer. A sum of the remaining records would be wrong. */
function requireCompleteDays(from: string, missingBefore: string | null): void {
  if (missingBefore !== null && Date.parse(from) < Date.parse(missingBefore)) {
    throw new DomainError('DAYS_NOT_HELD', 'Records of these days are missing on this computer');
  }
}

/** Sums up the money that was received and paid out at this computer. */
export async function statementHere(
  deps: FinanceDeps,
  ctx: FinanceContext,
  { from, to }: InstantRange,
): Promise<CollectionStatement> {
  requireAny(ctx, 'cash-drawers.count', 'finance-reports.view');
  const { labComputerId } = ctx;
  return deps.uow.run(tx => {
    requireCompleteDays(from, tx.finance.removedBefore());
    return collectionStatement({ ...tx.finance.localStatementRecords(labComputerId, from, to), from, to, labComputerId });
  });
}

/** A statement of the money that the whole lab received, calculated from the records on this computer. */
export async function statementLab(
  deps: FinanceDeps,
  ctx: FinanceContext,
  { from, to }: InstantRange,
): Promise<CollectionStatement> {
  requireAll(ctx, 'finance-reports.view');
  return deps.uow.run(tx => {
    requireCompleteDays(from, tx.finance.missingBefore());
    return collectionStatement({ ...tx.finance.localLabStatementRecords(from, to), from, to });
  });
}
