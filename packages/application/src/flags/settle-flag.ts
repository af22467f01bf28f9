import { type FlagSettled, flagSettledSchema } from '@orvane/contracts';
import { canSeeFlag, canSettleFlag, DomainError } from '@orvane/domain';
import {
  buildOutboxEntry,
  type Clock,
  type Flag,
  type FlagUnitOfWork,
  type Ids,
  syncPayload,
  type UseCaseContext,
} from '../store/index.ts';

interface SettleFlagDeps {
  /** Runs transactions, and starts a sync after each one in which a user marked a flag (a warning about a record) as settled. */
  uow: FlagUnitOfWork;
  clock: Clock;
  ids: Ids;
}

/** Marks a flag (a notice that a record broke a rule) as dealt with, even offline. The next sync tells the server. */
export class SettleFlag {
  readonly #deps: SettleFlagDeps;

  constructor(deps: SettleFlagDeps) {
    this.#deps = deps;
  }

  /**
   * Marks a flag (a warning about a record) as settled, that is, dealt with, and returns it. If it was settled before, the first
   * user, time and note stay.
   */
  async execute(ctx: UseCaseContext & { permissions: readonly string[] }, input: FlagSettled): Promise<Flag> {
    if (input.note.trim() === '') throw new DomainError('NOTE_REQUIRED', 'Say what was done about it.');
    const settled = syncPayload(flagSettledSchema, input);
    const { uow, clock, ids } = this.#deps;
    const at = clock.now();
    return await uow.run(({ flags, changes }) => {
      const flag = flags.find(settled.flagId);
      if (!flag || !canSeeFlag(ctx.permissions, flag.area)) {
        throw new DomainError('NOT_FOUND', 'That flag is not on this computer.');
      }
      if (!canSettleFlag(ctx.permissions, flag.area)) throw new DomainError('NOT_PERMITTED', 'You may not settle this flag.');
      const entry = buildOutboxEntry(ctx, ids.next(), 'flag', flag.id, 'FlagSettled', settled, at);
      flags.settle(entry.id, flag.id, ctx.actorId, settled.note, entry.occurredAt);
      changes.append(entry);
      return flags.find(flag.id) ?? flag;
    });
  }
}
