// Lists the flags, which are warnings about records. Users settle a flag once they have dealt with it.
import { readFlagArea, SETTLER_FLAG_CODES } from '@orvane/application';
import type { FlagSettled, ServerFlag } from '@orvane/contracts';
import { canSeeFlag, canSettleFlag } from '@orvane/domain';
import { recordsOf } from '../books/lab-books.ts';
import type { FlagRecords, Records } from '../books/records.ts';
import { known, Refusal } from '../refusal.ts';
import type { Ask } from '../routes.ts';

/** Returns all flags of the lab, newest first. A flag is a warning that a record breaks a rule. */
export function serverFlags(records: Records): ServerFlag[] {
  return [...records.flags.values()].map(flag => serverFlag(records, flag)).reverse();
}

function serverFlag(records: Records, flag: FlagRecords): ServerFlag {
  const { flagId: id, unitId: _, ...raised } = flag.raised;
  const settled = firstSettlement(records, flag);
  return {
    id,
    ...raised,
    settledBy: settled?.staffId ?? null,
    settledAt: settled?.at ?? null,
    note: settled?.note ?? null,
  };
}

/**
 * Finds the entry with which a user marked a flag (a warning about a record) as settled. Ignores entries by users who were
 * deactivated or didn't have the permission. They are recognised by another flag that the server raised about them.
 */
function firstSettlement({ flags }: Records, { raised, settlements }: FlagRecords) {
  const refused = [...flags.values()]
    .map(flag => flag.raised)
    .filter(({ code, aggregateId }) => aggregateId === raised.flagId && SETTLER_FLAG_CODES.some(one => one === code))
    .map(({ detail }) => detail.settlementId);
  return settlements.find(({ id }) => !refused.includes(id));
}

export const visibleFlags = ({ lab, permissions }: Ask): ServerFlag[] =>
  serverFlags(recordsOf(lab)).filter(({ area }) => canSeeFlag(permissions, readFlagArea(area)));

export function settleFlag(ask: Ask<'flagId'>, { note }: Pick<FlagSettled, 'note'>): ServerFlag {
  const flag = known(visibleFlags(ask), ask.param('flagId'));
  if (!canSettleFlag(ask.permissions, readFlagArea(flag.area))) throw new Refusal(403, 'FORBIDDEN');
  if (flag.settledAt) return flag;
  const payload: FlagSettled = { flagId: flag.id, note };
  ask.change({ action: 'flag.settled', targetId: flag.id, after: { note } }, {}, [
    { aggregateType: 'flag', aggregateId: flag.id, type: 'FlagSettled', payload },
  ]);
  return known(visibleFlags(ask), flag.id);
}
