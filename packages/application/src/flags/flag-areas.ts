import { FLAG_PERMISSIONS, type FlagArea } from '@orvane/domain';

/** The area decides who may see a flag (a warning about a record). An area that this version doesn't know becomes `sync`. */
export const readFlagArea = (area: string): FlagArea => (Object.hasOwn(FLAG_PERMISSIONS, area) ? (area as FlagArea) : 'sync');

/**
 * The server raises a flag (a warning) with one of these codes if a user marked another flag as settled without permission. The
 * new flag's `detail.settlementId` is the id of the entry that settled the other flag.
 */
export const SETTLER_FLAG_CODES = ['ACTOR_NOT_PERMITTED', 'ACTOR_DEACTIVATED'] as const;
