import type { CatalogSnapshot, CatalogTest, CatalogTestContent, Fasting, ItemKind, Package } from '@orvane/contracts';
import { distinctSampleTypes } from '@orvane/domain';

/** A test or package that the lab sells, at its list price. */
export interface SellableItem {
  kind: ItemKind;
  itemId: string;
  shortCode: string;
  name: string;
  pricePaise: number;
  /** The turnaround target in minutes. A package takes as long as the slowest of its tests. */
  sloMinutes: number | null;
  sampleTypes: string[];
  aliases: string[];
  fasting: Fasting | null;
  preparation: string;
}

export const FASTING_STRICTNESS: Readonly<Record<Fasting, number>> = { none: 0, preferred: 1, required: 2 };

export function strictest(rules: readonly (Fasting | null | undefined)[]): Fasting | null {
  let kept: Fasting | null = null;
  for (const rule of rules) {
    if (rule && (!kept || FASTING_STRICTNESS[rule] > FASTING_STRICTNESS[kept])) kept = rule;
  }
  return kept;
}

function testForSale({ id, pricePaise, content }: CatalogTest): SellableItem {
  const sampleType = content.sampleType.trim();
  return {
    kind: 'test',
    itemId: id,
    shortCode: content.shortCode,
    name: content.name,
    pricePaise,
    sloMinutes: content.sloMinutes,
    sampleTypes: sampleType ? [sampleType] : [],
    aliases: content.aliases ?? [],
    fasting: content.fasting ?? null,
    preparation: content.preparation ?? '',
  };
}

type ContentOf = (testId: string) => CatalogTestContent | undefined;

function packageForSale(sold: Package, contentOf: ContentOf): SellableItem {
  const tests = sold.testIds.map(contentOf).filter(content => content !== undefined);
  const turnarounds = tests.map(test => test.sloMinutes).filter(minutes => minutes !== null);
  return {
    kind: 'package',
    itemId: sold.id,
    shortCode: sold.shortCode,
    name: sold.name,
    pricePaise: sold.pricePaise,
    sloMinutes: turnarounds.length ? Math.max(...turnarounds) : null,
    sampleTypes: distinctSampleTypes(tests.map(test => test.sampleType.trim()).filter(Boolean)),
    aliases: [],
    fasting: strictest(tests.map(test => test.fasting)),
    preparation: tests
      .map(test => test.preparation)
      .filter(Boolean)
      .join('\n\n'),
  };
}

/** All tests and packages on sale. A package includes its tests even if they aren't sold alone. */
export function sellableItems(catalog: CatalogSnapshot): SellableItem[] {
  const contents = new Map(catalog.tests.map(test => [test.id, test.content]));
  return [
    ...catalog.tests.filter(test => test.active).map(testForSale),
    ...catalog.packages.filter(sold => sold.active).map(sold => packageForSale(sold, id => contents.get(id))),
  ];
}

/** Finds one active test or package by its id, without building the whole list. */
export function findSellableItem(catalog: CatalogSnapshot, kind: ItemKind, itemId: string): SellableItem | undefined {
  if (kind === 'test') {
    const test = catalog.tests.find(({ id, active }) => active && id === itemId);
    return test && testForSale(test);
  }
  const sold = catalog.packages.find(({ id, active }) => active && id === itemId);
  return sold && packageForSale(sold, testId => catalog.tests.find(({ id }) => id === testId)?.content);
}
