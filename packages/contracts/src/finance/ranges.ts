// The periods of finance reports, given as dates or as times with any UTC offset.
import { DAY_MS } from '@orvane/domain/calendar';
import { z } from 'zod';
import { day, instant, uuid } from '../shared/index.ts';

const MAX_DAYS = 366;

interface Range {
  from: string;
  to: string;
}

const refuse = (ctx: z.RefinementCtx, message: string): void => ctx.addIssue({ code: 'custom', path: ['to'], message });

/**
 * Reports an error if the range ends before it starts, or is longer than 366 days. The first and the last day are both included.
 */
export function checkDayRange({ from, to }: Range, ctx: z.RefinementCtx): void {
  const days = (Date.parse(to) - Date.parse(from)) / DAY_MS + 1;
  if (days < 1) refuse(ctx, 'The range ends before it starts');
  if (days > MAX_DAYS) refuse(ctx, 'A range is at most 366 days');
}

function checkInstantRange({ from, to }: Range, ctx: z.RefinementCtx): void {
  const length = Date.parse(to) - Date.parse(from);
  if (length < 0) refuse(ctx, 'The range ends before it starts');
  if (length > MAX_DAYS * DAY_MS) refuse(ctx, 'A range is at most 366 days');
}

export const dayRangeQuerySchema = z.strictObject({ from: day, to: day }).superRefine(checkDayRange);
export type DayRangeQuery = z.infer<typeof dayRangeQuerySchema>;

export const instantRangeQuerySchema = z
  .strictObject({
    from: instant,
    to: instant,
    /** Limits the report to one front-desk computer. If this is missing, the report covers the whole lab. */
    labComputerId: uuid.optional(),
  })
  .superRefine(checkInstantRange);
export type InstantRangeQuery = z.infer<typeof instantRangeQuerySchema>;
