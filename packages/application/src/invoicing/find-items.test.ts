import type { CatalogSnapshot } from '@orvane/contracts';
import { describe, expect, test } from 'vitest';
import { catalog, TESTS } from '../../test/small-lab.ts';
import { FindItems } from './find-items.ts';
import { sellableItems } from './sellable-items.ts';

const [template] = catalog.tests;

/** A catalog of tests, each given by its short code, name and aliases. */
function catalogOf(rows: [shortCode: string, name: string, ...aliases: string[]][]): CatalogSnapshot {
  if (!template) throw new Error('The small lab sells nothing');
  const tests = rows.map(([shortCode, name, ...aliases]) => ({
    ...template,
    id: shortCode,
    content: { ...template.content, shortCode, name, aliases },
  }));
  return { ...catalog, tests, packages: [] };
}

const find = async (held: CatalogSnapshot | null, query: string) =>
  (await new FindItems({ current: async () => held }).execute(query)).map(item => [item.shortCode, item.matchedAlias]);

describe('finding an item', () => {
  test('lists the closest match first, and each item once', async () => {
    const held = catalogOf([
      ['HCBC', 'Extended count', 'CBC with film', 'Cbc'],
      ['X1', 'Zinc', 'serum CBC panel', 'Cbc plus'],
      ['X2', 'Retic with CBC', 'cbc'],
      ['CBCZ', 'A cbc and zinc'],
      ['CBCA', 'Count A'],
      ['CBC', 'Complete count'],
      ['X3', 'Iron'],
    ]);
    expect(await find(held, ' CBC ')).toEqual([
      ['CBC', null],
      ['CBCA', null],
      ['CBCZ', null],
      ['X2', 'cbc'],
      ['HCBC', 'Cbc'],
      ['X1', 'serum CBC panel'],
    ]);
  });

  test.each([
    ['hb', [], 'code'],
    ['haemoglobin', ['HBA1C'], 'name'],
    ['hct', ['CBC'], 'code, and a test on sale has it as an alias'],
  ])('by %j finds %j if a test no longer sold has this text as its %s', async (query, codes) => {
    const held = catalogOf([
      ['HB', 'Haemoglobin'],
      ['HCT', 'Haematocrit'],
      ['HBA1C', 'Glycated haemoglobin', 'HCT ratio'],
      ['CBC', 'Hb and count', 'hct'],
    ]);
    const off = { ...held, tests: held.tests.map((test, at) => ({ ...test, active: at > 1 })) };
    expect((await find(off, query)).slice(0, 1).map(([code]) => code)).toEqual(codes);
  });

  test('returns the list price and how the patient must prepare', async () => {
    expect(await new FindItems({ current: async () => catalog }).execute('fbs')).toEqual([
      {
        kind: 'test',
        itemId: TESTS.glucose,
        shortCode: 'FBS',
        name: 'Fasting glucose',
        pricePaise: 8000,
        matchedAlias: null,
        fasting: 'required',
        preparation: 'Nothing but water for eight hours.',
      },
    ]);
  });

  test('returns nothing for an empty query, without a catalog or for a test that is no longer sold', async () => {
    expect(await find(catalog, '  ')).toEqual([]);
    expect(await find(null, 'hb')).toEqual([]);
    expect(await find(catalog, 'old')).toEqual([]);
  });
});

test('a package takes turnaround, samples, fasting and preparation from its tests, even if they are not sold alone', () => {
  const [checkup] = catalog.packages;
  const testIds = [TESTS.lipids, TESTS.glucose, TESTS.old, TESTS.urine, 'unknown'];
  // The sample of the test `old` is written "serum", that of the lipids "Serum".
  const tests = catalog.tests.map(test =>
    test.id === TESTS.old ? { ...test, content: { ...test.content, sampleType: 'serum' } } : test,
  );
  const held = { ...catalog, tests, packages: checkup ? [{ ...checkup, testIds }] : [] };
  expect(sellableItems(held).at(-1)).toMatchObject({
    kind: 'package',
    sloMinutes: 720,
    sampleTypes: ['Serum', 'Fluoride plasma', 'Urine'],
    fasting: 'required',
    preparation: 'Nothing but water for eight hours.',
  });
});
