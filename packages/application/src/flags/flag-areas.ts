import { FLAG_PERMISSIONS, type FlagArea } from '@orvane/domain';

/**
 * The area of a stored flag, by which the permissions to see it are found. Areas that this version doesn't know count as `sync`.
 */
export const readFlagArea = (area: string): FlagArea => (Object.hasOwn(FLAG_PERMISSIONS, area) ? (area as FlagArea) : 'sync');

/**
 * Codes of flags that the server raises if a user settled another flag without the permission to do so. In the detail of such a
 * flag, `settlementId` is the id of the record that settled the other flag.
 */
export const SETTLER_FLAG_CODES = ['ACTOR_NOT_PERMITTED', 'ACTOR_DEACTIVATED'] as const;
