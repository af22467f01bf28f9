// The tests and packages on a new invoice, with their details from the latest price quote.
import type { FoundItem, PricedDraft } from '@orvane/application';
import type { ItemKind, Priority } from '@orvane/contracts';
import { distinctSampleTypes } from '@orvane/domain';
import { joinWithDots } from '../../words/join-with-dots.ts';

export interface CounterLine {
  item: FoundItem;
  priority: Priority;
}

/** A unique key for a test or package. The short code isn't enough, since a test and a package may share it. */
export const lineKey = ({ kind, itemId }: { kind: ItemKind; itemId: string }): string => `${kind}:${itemId}`;

/** The item as text: "CBC · Complete checkup · package". */
export const itemText = ({ shortCode, name, kind }: FoundItem): string =>
  joinWithDots(shortCode, name, kind === 'package' && 'package');

export const addLine = (lines: readonly CounterLine[], item: FoundItem): readonly CounterLine[] =>
  lines.some(line => lineKey(line.item) === lineKey(item)) ? lines : [...lines, { item, priority: 'routine' }];

export interface LineDetails {
  sampleTypes: readonly string[];
  readyAt: string | null;
  /** The code of another test or package on the invoice that already includes all tests of this line. Null if there is none. */
  includedIn: string | null;
}

export const mapLineKeysToPrices = (quote: PricedDraft | null): ReadonlyMap<string, number> =>
  new Map(quote?.items.map(item => [lineKey(item), item.pricePaise]));

/**
 * Returns the samples of each item and the time when its results will be ready. The quote contains only the time of the slowest
 * item, from which the other times are calculated.
 */
export function lineDetails(quote: PricedDraft | null): ReadonlyMap<string, LineDetails> {
  const { items = [], readyAt: allReadyAt = null } = quote ?? {};
  const slowest = Math.max(...items.map(({ sloMinutes }) => sloMinutes ?? 0));
  const readyAfter = (minutes: number | null) =>
    allReadyAt === null || minutes === null
      ? null
      : new Date(Date.parse(allReadyAt) - (slowest - minutes) * 60_000).toISOString();
  return new Map(
    items.map(item => {
      const { sampleTypes, includedIn, sloMinutes } = item;
      return [lineKey(item), { sampleTypes, includedIn, readyAt: readyAfter(sloMinutes) }];
    }),
  );
}

/** The samples as text: "1 × Serum, 1 × Urine". */
export const samplesText = ({ items }: Pick<PricedDraft, 'items'>): string =>
  distinctSampleTypes(items.flatMap(({ sampleTypes }) => sampleTypes))
    .map(type => `1 × ${type}`)
    .join(', ');
