/*
 * Checks the functions behind the packages screen without a browser or a server. They cover shares
 * and costs, the search for tests, the form's checks, the list, the price summary and the
 * warnings. Most cases are tables of input and expected result, built on the made-up catalog, with
 * amounts in paise.
 */
import { describe, expect, test } from 'vitest';
import { BLOOD_COUNT, FSH, HAEMOGLOBIN, OLD_TEST, PACKAGE, WOMEN } from '../../../page/made-up-catalog.ts';
import { shareOf } from '../figure-row.tsx';
import { findMatchingActiveTests } from '../find-matching-active-tests.ts';
import { currentRate } from '../sources/current-rate.ts';
import { listPackageWarnings } from './package-check-list.tsx';
import { buildPackageRequest, formOf } from './package-form.ts';
import { firstCodes, listedPackages } from './package-list.ts';
import { packagePriceSummary, wordsOf } from './package-texts.ts';

const TESTS = [HAEMOGLOBIN, BLOOD_COUNT, FSH, OLD_TEST];

// All three shares end in a half: 14.5 becomes 15, 12.5 becomes 13, and -12.5 becomes -12. Halves
// are rounded upwards, also below zero.
test.each([
  [2900, 20_000, 15],
  [10_000, 80_000, 13],
  [-5000, 40_000, -12],
])('%i as a share of %i is %i%%', (part, whole, share) => {
  expect(shareOf(part, whole)).toBe(share);
});

// A rate counts from its first day on, that day included. If all rates lie in the future, the
// earliest is used, whatever their order in the list.
test.each([
  ['no rates', [], undefined],
  ['only future rates', ['2026-03-01', '2026-02-01'], '2026-02-01'],
  ['a current and a future rate', ['2026-01-20', '2026-01-01'], '2026-01-01'],
  ['a rate that begins on that day', ['2026-01-01', '2026-01-15'], '2026-01-15'],
])('the cost that applies on 15 January is found among %s', (_, days, inForce) => {
  // The line of source b applies on 15 January too, so a search that ignored the source would find
  // it in the case without rates.
  const lines = [...days.map(fromDay => ({ sourceId: 'a', fromDay })), { sourceId: 'b', fromDay: '2026-01-10' }];
  expect(currentRate(lines, 'a', '2026-01-15')?.fromDay).toBe(inForce);
});

test('the search lists exact matches first, then codes that begin with the typed text, then other matches', () => {
  const named = (shortCode: string, active = true, ...aliases: string[]) => ({
    id: shortCode,
    shortCode,
    name: 'x',
    active,
    aliases,
  });
  const tests = [...['CB', 'ACB', 'CBC', 'CBA'].map(code => named(code)), named('ABC', true, 'cb'), named('AC', false)];
  const codes = (typed: string, most = 12) => findMatchingActiveTests(tests, typed, most).map(({ shortCode }) => shortCode);
  // CB matches by its code and ABC by its alias, so both count as exact. CBA and CBC begin with
  // the text, and ACB just contains it. The limit of 2 cuts the list after this sorting.
  expect([codes(' cb '), codes('cb', 2)]).toEqual([
    ['CB', 'ABC', 'CBA', 'CBC', 'ACB'],
    ['CB', 'ABC'],
  ]);
  // Blank text finds nothing. “ac” is the exact code of a deactivated test and finds nothing
  // either, not even ACB, which begins with it.
  expect([codes('  '), codes('ac'), codes('acb')]).toEqual([[], [], ['ACB']]);
});

describe('a package', () => {
  const form = formOf(PACKAGE);
  test.each([
    [{ name: ' ' }, { problem: 'Enter the package’s name.' }],
    [{ price: '' }, { problem: 'Enter the price in rupees, such as 420 or 420.50.' }],
    [{ price: '420.505' }, { problem: 'Enter the price in rupees, such as 420 or 420.50.' }],
    [{ testIds: [] }, { problem: 'Pick at least one test for the package.' }],
    [
      { price: '0', name: ' Basic ' },
      { pricePaise: 0, name: 'Basic', shortCode: 'BASIC', testIds: [BLOOD_COUNT.id] },
    ],
  ])('with the change %j is sent as, or refused with, %j', (change, request) => {
    // Each change is laid over a form that is valid as it stands, so a refusal can come just from
    // the changed field. A price of 0 is allowed, a third decimal is not.
    expect(buildPackageRequest({ ...form, ...change })).toEqual(request);
  });

  test.each([
    [{ words: ' women ' }, ['WOMEN']],
    [{ words: 'basic' }, ['BASIC']],
    [{ show: 'off' as const }, []],
    [{ order: 'price' as const }, ['BASIC', 'WOMEN']],
  ])('is listed with the view %j: %j', (view, codes) => {
    const listed = listedPackages([WOMEN, PACKAGE], { show: null, words: '', order: 'code', ...view });
    expect(listed.map(({ shortCode }) => shortCode)).toEqual(codes);
  });

  // The codes follow the order of the package, not that of the catalog. The dots appear when more
  // than three are found, so a single match stands alone.
  test('shows the codes of its first three tests that are still in the catalog', () => {
    expect([firstCodes(WOMEN, TESTS), firstCodes(WOMEN, [FSH]), firstCodes(WOMEN, [])]).toEqual(['CBC HB FSH …', 'FSH', '']);
  });

  // The three tests cost 126,000 paise together. At 100,000 the patient saves 26,000, which is
  // 20.6% and shown as 21%. Costs of 50,000 and 20,000 leave the lab 30,000. A null cost adds the
  // remark, while a recorded 0 doesn't.
  test.each([
    [100_000, null, 'Package price ₹1000.00 · saves the patient ₹260.00 (21%)'],
    [150_000, null, 'Package price ₹1500.00 · costs the patient ₹240.00 more than the tests one by one'],
    [
      100_000,
      [50_000, 20_000, null],
      'Package price ₹1000.00 · saves the patient ₹260.00 (21%) · earns ₹300.00 (1 test has no cost)',
    ],
    [60_000, [50_000, 20_000, 0], 'Package price ₹600.00 · saves the patient ₹660.00 (52%) · loses ₹100.00'],
    [100_000, [50_000], 'Package price ₹1000.00 · saves the patient ₹260.00 (21%)'],
    [
      100_000,
      [50_000, 'unread' as const, null],
      'Package price ₹1000.00 · saves the patient ₹260.00 (21%) · 1 cost could not be read',
    ],
  ])('with a price of %i paise and the test costs %j is described as: %s', (price, costs, line) => {
    const tests = [HAEMOGLOBIN, BLOOD_COUNT, FSH];
    // Costs are matched to tests by position. A shorter list leaves tests without an entry, which
    // means still loading, so the summary says nothing about earnings.
    const known = costs && new Map(costs.map((cost, index) => [tests[index]?.id ?? '', cost]));
    expect(packagePriceSummary(price, tests, known)).toBe(line);
  });

  test('shows warnings about its price, its deactivated tests and tests that other packages share', () => {
    // WOMEN is among the packages too but must not be reported as sharing tests with itself.
    const lines = listPackageWarnings({ form: formOf(WOMEN), pkg: WOMEN, tests: TESTS, packages: [WOMEN, PACKAGE] });
    expect(lines.map(({ text }) => text)).toEqual([
      '₹240.00 more than buying the tests alone (₹1260.00). Patients would pay less without the package.',
      'Bleeding time (BT) is deactivated. The package is offered without it until it is activated or taken out.',
      'Basic health check (BASIC) has this test too: CBC. Two packages may share tests; reception sees both.',
    ]);
    // An empty price gives no warning about the price, and an id that isn't in the catalog is
    // treated like a deactivated test.
    const gone = { ...formOf(PACKAGE), price: '', testIds: ['gone'] };
    expect(listPackageWarnings({ form: gone, pkg: undefined, tests: TESTS, packages: [] }).map(({ text }) => text)).toEqual([
      'a test no longer listed is deactivated. The package is offered without it until it is activated or taken out.',
    ]);
  });

  test('can be filled with several codes, separated by spaces, commas or semicolons', () => {
    expect(wordsOf(' CBC, LFT;KFT ')).toEqual(['CBC', 'LFT', 'KFT']);
  });
});
