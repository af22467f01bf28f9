import type { Clock, Ids, SyncClient, UnitOfWork } from '@orvane/application';
import type { RequestContexts } from './create-request-contexts.ts';
import type { HeldSetup } from './queued-setup-readers.ts';
import type { Stores } from './repositories/stores.ts';

/** The back end's functions for the front desk, the laboratory, finance and other areas are built from these shared objects. */
export interface CoreParts {
  stores: Stores;
  /**
   * Runs transactions that change records, and starts a sync after each of them. Reads use `stores.unitOfWork`, which starts no
   * sync.
   */
  writers: UnitOfWork;
  clock: Clock;
  ids: Ids;
  held: HeldSetup;
  contexts: RequestContexts;
  sync: SyncClient;
}

export const run =
  <Context, Input, Answer>(useCase: { execute(ctx: Context, input: Input): Answer }) =>
  (ctx: Context, input: Input): Answer =>
    useCase.execute(ctx, input);
