// The small field kinds that nearly every record is made of: ids, instants, days and money.
import { z } from 'zod';

/** The most ids or permissions one list of a request may name. */
export const MAX_LISTED_IDS = 1000;

/** A UUID in its 8-4-4-4-12 form, whatever its version and variant digits. */
export const idSchema = z.guid();

/** An id as a request names it: in lower case from here on. */
export const requestIdSchema = z.guid().toLowerCase();

/** Distinct and sorted, so that the same members always travel in the same order. */
const normalised = (members: string[]): string[] => [...new Set(members)].sort();

export const idListSchema = z.array(requestIdSchema).max(MAX_LISTED_IDS).transform(normalised);

/** Permission strings, known to this version or not. */
export const permissionListSchema = z.array(z.string()).max(MAX_LISTED_IDS).transform(normalised);

/** An instant: an ISO 8601 date and time that ends in Z or in a numeric offset. */
export const timestamp = z.iso.datetime({ offset: true });

/** A real calendar day, written YYYY-MM-DD. */
export const daySchema = z.iso.date();

/** Money in whole paise, 0 or more. */
export const paiseSchema = z.int().min(0);
