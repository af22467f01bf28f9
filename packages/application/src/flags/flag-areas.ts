import { FLAG_PERMISSIONS, type FlagArea } from '@orvane/domain';

/** The area of a stored flag. Areas that this version doesn't know count as `sync`. */
export const readFlagArea = (area: string): FlagArea => (Object.hasOwn(FLAG_PERMISSIONS, area) ? (area as FlagArea) : 'sync');

/**
 * The server raises these flags if it doesn't accept who settled a flag. `settlementId` in the flag's detail names the
 * settlement.
 */
export const SETTLER_FLAG_CODES = ['ACTOR_NOT_PERMITTED', 'ACTOR_DEACTIVATED'] as const;
