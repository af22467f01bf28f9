// The tests and packages on an invoice being made, and what the latest quote says of each.
import type { FoundItem, PricedDraft } from '@orvane/application';
import type { ItemKind, Priority } from '@orvane/contracts';
import { joined } from '../../words/joined.ts';

export interface CounterLine {
  item: FoundItem;
  priority: Priority;
}

/** A test and a package may share a short code, never a kind and an id. */
export const lineKey = ({ kind, itemId }: { kind: ItemKind; itemId: string }): string => `${kind}:${itemId}`;

/** As in "CBC · Complete checkup · package". */
export const itemText = ({ shortCode, name, kind }: FoundItem): string =>
  joined(shortCode, name, kind === 'package' && 'package');

/** With the item at the end, unless it is on already. */
export const addLine = (lines: readonly CounterLine[], item: FoundItem): readonly CounterLine[] =>
  lines.some(line => lineKey(line.item) === lineKey(item)) ? lines : [...lines, { item, priority: 'routine' }];

export interface LineDetails {
  sampleTypes: readonly string[];
  readyAt: string | null;
}

export const linePrices = (quote: PricedDraft | null): ReadonlyMap<string, number> =>
  new Map(quote?.items.map(item => [lineKey(item), item.pricePaise]));

/** The quote tells when the slowest item is ready; each other one is so much earlier. */
export function lineDetails(quote: PricedDraft | null): ReadonlyMap<string, LineDetails> {
  const { items = [], readyAt: allReadyAt = null } = quote ?? {};
  const slowest = Math.max(...items.map(({ sloMinutes }) => sloMinutes ?? 0));
  const readyAfter = (minutes: number | null) =>
    allReadyAt === null || minutes === null
      ? null
      : new Date(Date.parse(allReadyAt) - (slowest - minutes) * 60_000).toISOString();
  return new Map(items.map(item => [lineKey(item), { sampleTypes: item.sampleTypes, readyAt: readyAfter(item.sloMinutes) }]));
}

/** As in "1 × Serum, 1 × Urine". */
export function samplesText({ items }: Pick<PricedDraft, 'items'>): string {
  const types = new Set(items.flatMap(({ sampleTypes }) => sampleTypes));
  return [...types].map(type => `1 × ${type}`).join(', ');
}
