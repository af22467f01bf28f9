// A client's own rates: what each comes to, how far it is from the list price, and how one is typed.
import type { ClientsSetup } from '@orvane/contracts';
import { itemPrice } from '@orvane/domain';
import { formatPercent, formatRupees, parsePercent, parseRupees } from '../../words/money-text.ts';

export type ClientRate = ClientsSetup['rates'][number];
export type Rate = ClientRate['rate'];
export type ItemKey = Pick<ClientRate, 'itemKind' | 'itemId'>;

/** A client has at most one rate for each. */
export const keyOf = ({ itemKind, itemId }: ItemKey): string => `${itemKind}:${itemId}`;

export const listPriceOf = ({ item }: Pick<ClientRate, 'item'>): number | null => item?.listPricePaise ?? null;

/** The item of a rate in a word. */
export const labelOf = ({ item, itemKind }: Pick<ClientRate, 'item' | 'itemKind'>): string =>
  item?.shortCode || item?.name || itemKind;

/** In paise, as the counter charges it; null for a share off an unknown list price. */
export function rateAmount(rate: Rate, listPricePaise: number | null): number | null {
  if (rate.kind === 'price') return rate.pricePaise;
  return listPricePaise === null ? null : itemPrice({ listPricePaise, itemRate: rate, clientPercentOffBp: null });
}

/** What the rate comes to; a share off an unknown list price as that share. */
export function rateText({ item, rate }: Pick<ClientRate, 'item' | 'rate'>): string {
  const amountPaise = rateAmount(rate, listPriceOf({ item }));
  if (amountPaise !== null) return formatRupees(amountPaise);
  return rate.kind === 'percent-off' ? `${formatPercent(rate.basisPoints)} off` : '';
}

/** In per cent. Multiplied before it is divided, or 57.5 comes out just below itself. */
const shareOff = (listPricePaise: number, amountPaise: number) => ((listPricePaise - amountPaise) * 100) / listPricePaise;

/** As in "−₹56 · 12% off"; null where there is nothing to compare. */
export function differenceText(listPricePaise: number | null, amountPaise: number | null): string | null {
  if (!listPricePaise || amountPaise === null) return null;
  const off = listPricePaise - amountPaise;
  if (off === 0) return 'Same as list';
  if (off < 0) return `+${formatRupees(-off)} over list`;
  return `−${formatRupees(off)} · ${Math.round(shareOff(listPricePaise, amountPaise))}% off`;
}

/** The mean share off in whole per cent; rates that can't be compared with a list price don't count. */
export function averageOff(rates: readonly Pick<ClientRate, 'rate' | 'item'>[]): number {
  const shares = rates.flatMap(({ rate, item }) => {
    const amount = rateAmount(rate, listPriceOf({ item }));
    return item?.listPricePaise && amount !== null ? [shareOff(item.listPricePaise, amount)] : [];
  });
  return shares.length === 0 ? 0 : Math.round(shares.reduce((sum, share) => sum + share, 0) / shares.length);
}

/** An own price in rupees, or a share off the list price. */
export type RateUnit = '₹' | '%';
export type TypedRate = { unit: RateUnit; typed: string };

export const typedOf = (rate: Rate): TypedRate =>
  rate.kind === 'price'
    ? { unit: '₹', typed: String(rate.pricePaise / 100) }
    : { unit: '%', typed: String(rate.basisPoints / 100) };

/** The rate as typed, or the words that stop its save. */
export function reading({ unit, typed }: TypedRate, listPricePaise: number | null): { rate: Rate } | { problem: string } {
  const text = typed.replace(/\.$/, '');
  const hundredths = unit === '%' ? parsePercent(text) : parseRupees(text);
  // What isn't taken still tells why.
  const number = hundredths === null ? Number(text) : hundredths / 100;
  if (text === '' || Number.isNaN(number)) return { problem: 'Enter a rate' };
  if (number <= 0) return { problem: 'Must be more than 0' };
  if (unit === '%' && number >= 100) return { problem: 'Must be under 100%' };
  if (hundredths === null) return { problem: 'Use at most two decimals' };
  if (unit === '%') return { rate: { kind: 'percent-off', basisPoints: hundredths } };
  if (listPricePaise !== null && hundredths > listPricePaise) return { problem: 'Above list price' };
  return { rate: { kind: 'price', pricePaise: hundredths } };
}
