import { canSeeFlag } from '@orvane/domain';
import type { Flag, FlaggedRecord, FlagUnitOfWork } from '../store/index.ts';

interface Reader {
  permissions: readonly string[];
}

/** The flags of the areas that a person looks after. */
export class ListFlags {
  readonly #uow: FlagUnitOfWork;

  constructor({ uow }: { uow: FlagUnitOfWork }) {
    this.#uow = uow;
  }

  /** The open ones first; each group newest first. */
  async execute(ctx: Reader): Promise<Flag[]> {
    const flags = visible(await this.#uow.run(({ flags }) => flags.all()), ctx);
    return [...flags.filter(({ settled }) => !settled), ...flags.filter(({ settled }) => settled)];
  }

  async forRecord(ctx: Reader, aggregateType: string, aggregateId: string): Promise<Flag[]> {
    return visible(await this.#uow.run(({ flags }) => flags.forRecord(aggregateType, aggregateId)), ctx);
  }

  /** The records that the person's flags sit on, by flag id, as far as they are held here. */
  records(ctx: Reader): Promise<Map<string, FlaggedRecord>> {
    return this.#uow.run(({ flags }) => flags.records(visible(flags.all(), ctx)));
  }
}

const visible = (flags: Flag[], { permissions }: Reader): Flag[] => flags.filter(({ area }) => canSeeFlag(permissions, area));
