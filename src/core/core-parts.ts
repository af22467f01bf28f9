import type { Clock, Ids, SyncClient, UnitOfWork } from '@orvane/application';
import type { HeldSetup } from './queued-setup-readers.ts';
import type { Stores } from './repositories/stores.ts';
import type { RequestContexts } from './request-contexts.ts';

/** The shared objects from which the back end's functions for each area are built, such as front desk, laboratory and finance. */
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
