// Ids and permissions as a request names them, in one normal form whatever the sender typed.
import { z } from 'zod';
import { uuid } from './fields.ts';

/** The most ids or permissions one list of a request may name. */
export const MAX_LISTED_IDS = 1000;

export const requestId = uuid.toLowerCase();

/** Distinct and sorted, so that the same members always travel in the same order. */
const normalised = (members: string[]): string[] => [...new Set(members)].sort();

export const idList = z.array(requestId).max(MAX_LISTED_IDS).transform(normalised);

/** Permission strings, known to this version or not. */
export const permissionList = z.array(z.string()).max(MAX_LISTED_IDS).transform(normalised);
