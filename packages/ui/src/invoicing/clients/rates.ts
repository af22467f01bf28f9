// The prices that the lab has agreed with a client, and how they differ from the list prices.
import type { ClientsSetup } from '@orvane/contracts';
import { itemPrice } from '@orvane/domain';
import { formatPercent, formatRupees, parsePercent, parseRupees } from '../../words/money-text.ts';

export type ClientRate = ClientsSetup['rates'][number];
export type Rate = ClientRate['rate'];
export type ItemKey = Pick<ClientRate, 'itemKind' | 'itemId'>;

/** The key of a test or package. A client has at most one rate for each key. */
export const keyOf = ({ itemKind, itemId }: ItemKey): string => `${itemKind}:${itemId}`;

export const listPriceOf = ({ item }: Pick<ClientRate, 'item'>): number | null => item?.listPricePaise ?? null;

/** A short name for the test or package to which a client's special price applies: its code, or else its name. */
export const labelOf = ({ item, itemKind }: Pick<ClientRate, 'item' | 'itemKind'>): string =>
  item?.shortCode || item?.name || itemKind;

/** The price in paise. Null for a discount in per cent if the list price is unknown. */
export function rateAmount(rate: Rate, listPricePaise: number | null): number | null {
  if (rate.kind === 'price') return rate.pricePaise;
  return listPricePaise === null ? null : itemPrice({ listPricePaise, itemRate: rate, clientPercentOffBp: null });
}

/**
 * Returns the price that the client pays, as text. If the list price is unknown, returns the discount instead, such as "10% off".
 */
export function formatClientPrice({ item, rate }: Pick<ClientRate, 'item' | 'rate'>): string {
  const amountPaise = rateAmount(rate, listPriceOf({ item }));
  if (amountPaise !== null) return formatRupees(amountPaise);
  return rate.kind === 'percent-off' ? `${formatPercent(rate.basisPoints)} off` : '';
}

/**
 * The discount in per cent. The multiplication comes before the division, because rounding would otherwise turn 57.5 into
 * slightly less.
 */
const shareOff = (listPricePaise: number, amountPaise: number) => ((listPricePaise - amountPaise) * 100) / listPricePaise;

/** The difference to the list price, as in "−₹56 · 12% off". Null if one of the prices is unknown, or if the list price is 0. */
export function differenceText(listPricePaise: number | null, amountPaise: number | null): string | null {
  if (!listPricePaise || amountPaise === null) return null;
  const off = listPricePaise - amountPaise;
  if (off === 0) return 'Same as list';
  if (off < 0) return `+${formatRupees(-off)} over list`;
  return `−${formatRupees(off)} · ${Math.round(shareOff(listPricePaise, amountPaise))}% off`;
}

/** The average discount in whole per cent. Items without a list price are left out. */
export function averageDiscountPercent(rates: readonly Pick<ClientRate, 'rate' | 'item'>[]): number {
  const shares = rates.flatMap(({ rate, item }) => {
    const amount = rateAmount(rate, listPriceOf({ item }));
    return item?.listPricePaise && amount !== null ? [shareOff(item.listPricePaise, amount)] : [];
  });
  return shares.length === 0 ? 0 : Math.round(shares.reduce((sum, share) => sum + share, 0) / shares.length);
}

/** The unit of a typed rate: a price in rupees, or a percentage off the list price. */
export type RateUnit = '₹' | '%';
export type TypedRate = { unit: RateUnit; typed: string };

export const typedOf = (rate: Rate): TypedRate =>
  rate.kind === 'price'
    ? { unit: '₹', typed: String(rate.pricePaise / 100) }
    : { unit: '%', typed: String(rate.basisPoints / 100) };

/** Converts the typed text to a client's special price or percentage discount. If the text isn't valid, returns the error. */
export function reading({ unit, typed }: TypedRate, listPricePaise: number | null): { rate: Rate } | { problem: string } {
  const text = typed.replace(/\.$/, '');
  const hundredths = unit === '%' ? parsePercent(text) : parseRupees(text);
  // An invalid rate (`hundredths` is null) may still be a number, such as 5.125. This number decides which error message is
  // shown.
  const number = hundredths === null ? Number(text) : hundredths / 100;
  if (text === '' || Number.isNaN(number)) return { problem: 'Enter a rate' };
  if (number <= 0) return { problem: 'Must be more than 0' };
  if (unit === '%' && number >= 100) return { problem: 'Must be under 100%' };
  if (hundredths === null) return { problem: 'Use at most two decimals' };
  if (unit === '%') return { rate: { kind: 'percent-off', basisPoints: hundredths } };
  if (listPricePaise !== null && hundredths > listPricePaise) return { problem: 'Above list price' };
  return { rate: { kind: 'price', pricePaise: hundredths } };
}
