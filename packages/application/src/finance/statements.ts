import type { CollectionStatement } from '@orvane/contracts';
import { collectionStatement } from '@orvane/domain';
import type { FinanceContext } from '../store/index.ts';
import type { InstantRange } from './cash-drawer.ts';
import { type FinanceDeps, requireAll, requireAny } from './office-rules.ts';

/** The money that this computer took. */
export async function statementHere(
  deps: FinanceDeps,
  ctx: FinanceContext,
  { from, to }: InstantRange,
): Promise<CollectionStatement> {
  requireAny(ctx, 'cash-drawers.count', 'finance-reports.view');
  const { labComputerId } = ctx;
  return deps.uow.run(({ finance }) =>
    collectionStatement({ ...finance.localStatementRecords(labComputerId, from, to), from, to, labComputerId }),
  );
}

/** The money that the whole lab took, as far as this computer holds it. */
export async function statementLab(
  deps: FinanceDeps,
  ctx: FinanceContext,
  { from, to }: InstantRange,
): Promise<CollectionStatement> {
  requireAll(ctx, 'finance-reports.view');
  return deps.uow.run(({ finance }) => collectionStatement({ ...finance.localLabStatementRecords(from, to), from, to }));
}
