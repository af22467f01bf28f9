// Texts about a requested discount: how long it has waited, when it was requested, and its share of the price.
import type { DiscountRequest } from '@orvane/contracts';
import { localParts } from '@orvane/domain';
import { formatTime } from '@orvane/templates/page';
import { formatPercent } from '../../words/money-text.ts';
import { dayMonthAndYear, shortDate } from '../../words/time-text.ts';

const MINUTE_MS = 60_000;

/**
 * Discount requests that have waited at least this long are highlighted, because the patient may still be waiting at the desk.
 */
export const LONG_WAIT_MS = 30 * MINUTE_MS;

export const waitedMs = ({ placedAt }: Pick<DiscountRequest, 'placedAt'>, now: Date): number =>
  now.getTime() - Date.parse(placedAt);

/** How long a request has waited. After a day, the date of the request is returned instead. */
export function waited(request: Pick<DiscountRequest, 'placedAt'>, now: Date, timeZone: string): string {
  const minutes = Math.max(0, Math.floor(waitedMs(request, now) / MINUTE_MS));
  if (minutes < 60) return `${minutes} min`;
  if (minutes < 24 * 60) return `${Math.floor(minutes / 60)} h`;
  return shortDate(localParts(request.placedAt, timeZone), now);
}

/** The time of a request: "11:12 am, 31 Oct 2026". */
export function askedAt({ placedAt }: Pick<DiscountRequest, 'placedAt'>, timeZone: string): string {
  const at = localParts(placedAt, timeZone);
  return `${formatTime(at)}, ${dayMonthAndYear(at)}`;
}

/**
 * Returns the discount's share of the price, such as "20% of ". The caller adds the invoice's number after it. Returns an empty
 * text if the invoice costs nothing.
 */
export function shareOf({ grossPaise, discountPaise }: Pick<DiscountRequest, 'grossPaise' | 'discountPaise'>): string {
  return grossPaise === 0 ? '' : `${formatPercent(Math.round((discountPaise * 10_000) / grossPaise))} of `;
}

export const byOldest = (a: DiscountRequest, b: DiscountRequest): number => Date.parse(a.placedAt) - Date.parse(b.placedAt);
