import { FLAG_PERMISSIONS, type FlagArea } from '@orvane/domain';

/** The area as stored; one that this version doesn't know is looked after with the sync's own notices. */
export const readFlagArea = (area: string): FlagArea => (Object.hasOwn(FLAG_PERMISSIONS, area) ? (area as FlagArea) : 'sync');

/** Raised on a flag when the server does not accept who settled it; the detail's `settlementId` names the settlement. */
export const SETTLER_FLAG_CODES = ['ACTOR_NOT_PERMITTED', 'ACTOR_DEACTIVATED'] as const;
