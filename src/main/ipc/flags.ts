import type { Flag } from '@orvane/application';
import { SERVER_ONLY_RECORDS, type ServerFlag } from '@orvane/contracts';
import { DomainError, FLAG_AREA_NAMES, type FlagArea } from '@orvane/domain';
import type { flags } from '@orvane/requests';
import { waitAtMost } from '../../core/wait-at-most.ts';
import { flagSettleSchema, flagsForRecordSchema } from './payloads/flags.ts';
import { noPayload } from './payloads/shared.ts';
import { flagged, type Rows } from './row.ts';

/**
 * How long to wait for the server's flags (warnings about records), in milliseconds. After that, only the flags stored on this
 * computer are shown. Without this limit, a lost connection could delay them by half a minute.
 */
const SERVER_WAIT_MS = 5000;

export const flagsRows: Rows<typeof flags> = {
  listFlags: flagged(noPayload, async (_, core, ctx) => {
    const onServer = core.admin((server, token) => server.listServerFlags(token));
    // While the user views another lab, only the server has that lab's flags. If the user's login at the server has ended,
    // `token()` is null. The window then shows this computer's own lab again.
    if (core.session.isAway() && core.session.token() !== null) return combineFlags([], await onServer);
    // If the server can't be reached in time, only the flags stored on this computer are listed.
    const orNone = onServer.catch(() => null);
    return combineFlags(await core.flags.list(ctx), (await waitAtMost(orNone, SERVER_WAIT_MS)) ?? []);
  }),
  flagsForRecord: flagged(flagsForRecordSchema, ({ aggregateType, aggregateId }, core, ctx) =>
    core.flags.forRecord(ctx, aggregateType, aggregateId),
  ),
  flagRecords: flagged(noPayload, async (_, core, ctx) => Object.fromEntries(await core.flags.records(ctx))),
  settleFlag: flagged(flagSettleSchema, async ({ flagId, note }, core, ctx, checkSame) => {
    try {
      return await core.flags.settle(ctx, { flagId, note });
    } catch (error) {
      if (!(error instanceof DomainError && error.code === 'NOT_FOUND')) throw error;
    }
    checkSame();
    await core.admin((server, token) => server.settleServerFlag(token, flagId, note));
    return undefined;
  }),
};

/**
 * Combines the flags (warnings about records) on this computer with those that only the server has. Open flags come first, then
 * those that users have dealt with.
 */
export function combineFlags(held: readonly Flag[], onServer: readonly ServerFlag[]): Flag[] {
  const heldIds = new Set(held.map(({ id }) => id.toLowerCase()));
  const others = onServer.filter(
    // Unsettled flags that only the server has are always added. Settled ones are added only if their type of record isn't synced
    // to computers, because these flags aren't synced either.
    ({ id, settledAt, aggregateType }) =>
      !heldIds.has(id.toLowerCase()) && (!settledAt || SERVER_ONLY_RECORDS.has(aggregateType)),
  );
  const all = [...held, ...others.map(fromServerFlag)].sort((a, b) => Date.parse(b.raisedAt) - Date.parse(a.raisedAt));
  return [...all.filter(({ settled }) => !settled), ...all.filter(({ settled }) => settled)];
}

const isKnownArea = (area: string): area is FlagArea => (FLAG_AREA_NAMES as readonly string[]).includes(area);

export function fromServerFlag({ area, settledBy, settledAt, note, ...notice }: ServerFlag): Flag {
  return {
    ...notice,
    area: isKnownArea(area) ? area : 'sync',
    settled: settledAt === null ? null : { by: settledBy, at: settledAt, note: note ?? '' },
  };
}
