import { financeUseCases } from '@orvane/application';
import type { CoreParts } from './core-parts.ts';
import { financeUnitOfWork } from './repositories/transaction-queue.ts';

export type FinanceCore = ReturnType<typeof financeCore>;

/** The office's side of the core, over this computer's own records. Each operation checks the context's permissions itself. */
export const financeCore = ({ stores, clock, ids, held, contexts, sync }: CoreParts) => ({
  context: contexts.finance,
  ...financeUseCases({
    uow: financeUnitOfWork(stores.unitOfWork, stores.finance, () => sync.notifyLocalChange()),
    clock,
    ids,
    setup: held.invoicing,
  }),
});
