import { canSeeFlag } from '@orvane/domain';
import type { Flag, FlaggedRecord, FlagUnitOfWork } from '../store/index.ts';

interface Reader {
  permissions: readonly string[];
}

/** Lists the flags that a user may see. A flag is a notice from the lab's server that a record broke a rule. */
export class ListFlags {
  readonly #uow: FlagUnitOfWork;

  constructor({ uow }: { uow: FlagUnitOfWork }) {
    this.#uow = uow;
  }

  /** Returns the open flags first, then those that a user has marked as settled. Each group is sorted newest first. */
  async execute(ctx: Reader): Promise<Flag[]> {
    const flags = visible(await this.#uow.run(({ flags }) => flags.all()), ctx);
    return [...flags.filter(({ settled }) => !settled), ...flags.filter(({ settled }) => settled)];
  }

  async forRecord(ctx: Reader, aggregateType: string, aggregateId: string): Promise<Flag[]> {
    return visible(await this.#uow.run(({ flags }) => flags.forRecord(aggregateType, aggregateId)), ctx);
  }

  /**
   * Returns the flagged records that are on this computer. The map's keys are the ids of the flags (warnings about a record).
   * Flags that the user may not see are left out.
   */
  records(ctx: Reader): Promise<Map<string, FlaggedRecord>> {
    return this.#uow.run(({ flags }) => flags.records(visible(flags.all(), ctx)));
  }
}

const visible = (flags: Flag[], { permissions }: Reader): Flag[] => flags.filter(({ area }) => canSeeFlag(permissions, area));
