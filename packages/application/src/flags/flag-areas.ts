import { FLAG_PERMISSIONS, type FlagArea } from '@orvane/domain';

/**
 * Returns the area of a stored flag (a warning about a record). The area, such as `cash` or `lab`, decides who may see the flag.
 * An area that this version doesn't know is replaced by `sync`.
 */
export const readFlagArea = (area: string): FlagArea => (Object.hasOwn(FLAG_PERMISSIONS, area) ? (area as FlagArea) : 'sync');

/**
 * If a user without permission marks a flag as settled, the server raises a new flag with one of these codes. In the new flag's
 * detail, `settlementId` is the id of the record that settled the first flag.
 */
export const SETTLER_FLAG_CODES = ['ACTOR_NOT_PERMITTED', 'ACTOR_DEACTIVATED'] as const;
