import { financeUseCases } from '@orvane/application';
import type { CoreParts } from './core-parts.ts';
import { financeUnitOfWork } from './repositories/transaction-queue.ts';

export type FinanceCore = ReturnType<typeof financeCore>;

/**
 * The back end's functions for expenses, income, vendor invoices, the cash drawer and statements. Each function checks the
 * permissions in its context.
 */
export const financeCore = ({ stores, clock, ids, held, contexts, sync }: CoreParts) => ({
  context: contexts.finance,
  ...financeUseCases({
    uow: financeUnitOfWork(stores.unitOfWork, stores.finance, () => sync.notifyLocalChange()),
    clock,
    ids,
    setup: held.invoicing,
  }),
});
