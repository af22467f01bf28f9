// Schemas for ids and permissions in requests. Lists of them are sorted, and duplicates are removed.
import { z } from 'zod';
import { uuid } from './fields.ts';

/** The highest number of ids or permissions in one list of a request. */
export const MAX_LISTED_IDS = 1000;

export const requestId = uuid.toLowerCase();

/** Removes duplicates and sorts the list, so that equal sets are always sent in the same form. */
const normalised = (members: string[]): string[] => [...new Set(members)].sort();

export const idList = z.array(requestId).max(MAX_LISTED_IDS).transform(normalised);

/** A list of permissions. It may include some that this version doesn't know. */
export const permissionList = z.array(z.string()).max(MAX_LISTED_IDS).transform(normalised);
