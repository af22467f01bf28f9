import { ListFlags, SettleFlag } from '@orvane/application';
import { type CoreParts, run } from './core-parts.ts';
import { flagUnitOfWork } from './repositories/transaction-queue.ts';

export type FlagsCore = ReturnType<typeof flagsCore>;

/**
 * The back end's functions for flags, which are the server's warnings about records. Users see only flags of areas that their
 * permissions cover.
 */
export function flagsCore({ stores, clock, ids, sync }: CoreParts) {
  const uow = flagUnitOfWork(stores.unitOfWork, stores.flags, () => sync.notifyLocalChange());
  const flags = new ListFlags({ uow });
  return {
    list: flags.execute.bind(flags),
    forRecord: flags.forRecord.bind(flags),
    records: flags.records.bind(flags),
    settle: run(new SettleFlag({ uow, clock, ids })),
  };
}
