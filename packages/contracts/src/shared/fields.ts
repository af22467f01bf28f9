// The field kinds that nearly every record is built from: ids, days, instants, amounts and shares.
import { z } from 'zod';
import { upTo } from './text.ts';

/** The 8-4-4-4-12 hexadecimal form; version and variant digits are not looked at, since stored ids need not have them. */
export const uuid = z.guid();

/** A real calendar day, `YYYY-MM-DD`. */
export const day = z.iso.date();

/** A calendar month, `YYYY-MM`. */
export const month = z.string().regex(/^\d{4}-(0[1-9]|1[0-2])$/);

/** An ISO 8601 date and time that ends in `Z` or a numeric offset. */
export const instant = z.iso.datetime({ offset: true });

/** Names the state of what a server's answer holds. The server gets it back in an address, which takes no long text. */
export const revision = z.string().refine(upTo(1000));

export const count = z.int().min(0);

export const paise = z.int().min(0);
export const positivePaise = z.int().min(1);

/** Paise of either sign. */
export const money = z.int();

/** Hundredths of a per cent, up to the whole. */
export const basisPoints = z.int().min(0).max(10_000);
