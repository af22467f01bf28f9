import type { Clock, Ids, SyncClient, UnitOfWork } from '@orvane/application';
import type { HeldSetup } from './held-setup.ts';
import type { Stores } from './repositories/stores.ts';
import type { RequestContexts } from './request-contexts.ts';

/** What every area of the core is made from. */
export interface CoreParts {
  stores: Stores;
  /** The queue for commands: asks for a sync after each commit. Reads run on `stores.unitOfWork`, which asks for nothing. */
  writers: UnitOfWork;
  clock: Clock;
  ids: Ids;
  held: HeldSetup;
  contexts: RequestContexts;
  sync: SyncClient;
}

/** A use case as an operation of the core. */
export const run =
  <Context, Input, Answer>(useCase: { execute(ctx: Context, input: Input): Answer }) =>
  (ctx: Context, input: Input): Answer =>
    useCase.execute(ctx, input);
