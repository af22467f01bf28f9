// Schemas for common fields: ids, dates, times, amounts and percentages.
import { z } from 'zod';
import { upTo } from './text.ts';

/** An id in the hexadecimal form 8-4-4-4-12. Version and variant aren't checked, because stored ids might have invalid ones. */
export const uuid = z.guid();

export const day = z.iso.date();

export const month = z.string().regex(/^\d{4}-(0[1-9]|1[0-2])$/);

export const instant = z.iso.datetime({ offset: true });

/** Identifies a version of data from the server. Requests send it back in the URL, so its length is limited. */
export const revision = z.string().refine(upTo(1000));

export const count = z.int().min(0);

export const paise = z.int().min(0);
export const positivePaise = z.int().min(1);

/** An amount in paise, which may be negative. */
export const money = z.int();

/** A share in hundredths of a per cent, up to 100 per cent. */
export const basisPoints = z.int().min(0).max(10_000);
