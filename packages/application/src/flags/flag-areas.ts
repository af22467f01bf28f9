import { FLAG_PERMISSIONS, type FlagArea } from '@orvane/domain';

/** The area of a stored flag. Areas that this version doesn't know count as `sync`. */
export const readFlagArea = (area: string): FlagArea => (Object.hasOwn(FLAG_PERMISSIONS, area) ? (area as FlagArea) : 'sync');

/**
 * The server raises these flags if a user settled another flag without the right to do so. `settlementId` in the new flag's
 * detail is the id of the record with which the user settled the other flag.
 */
export const SETTLER_FLAG_CODES = ['ACTOR_NOT_PERMITTED', 'ACTOR_DEACTIVATED'] as const;
