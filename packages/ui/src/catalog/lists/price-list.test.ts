/*
 * Checks how single cells are read as headers, amounts and dates, then how whole files are read
 * and written. Saved tables are passed back through the import functions, so both directions are
 * held to the same column names and formats.
 */
import { describe, expect, test } from 'vitest';
import { BLOOD_COUNT, HAEMOGLOBIN, OLD_TEST } from '../../../page/made-up-catalog.ts';
import { dayOf, keyOf, priceListOut, priceRowsIn, rateListOut, rateRowsIn, rupeesOf } from './price-list.ts';

/**
 * This is the same day as 25/11/2026 and the day number 46351 in the date cases, so one constant
 * serves as their expected result and as the default for blank cells.
 */
const TODAY = '2026-11-25';

test.each([
  ['Price (₹)', 'price'],
  ['price_rupees', 'price'],
  [' Short code ', 'short_code'],
  ['They charge (₹)', 'they_charge'],
  ['Charge, Rs.', 'charge'],
  ['From', 'from'],
])('the header “%s” is read as the key %s', (cell, key) => {
  expect(keyOf(cell)).toBe(key);
});

// A leading “?” is dropped like a “₹”, but a trailing one makes the amount invalid. 4.35 tests the
// rounding, since 4.35 * 100 is slightly below 435 in floating point.
test.each([
  ['600', 60_000],
  ['600.5', 60_050],
  ['1,250.00', 125_000],
  ['₹ 600', 60_000],
  ['Rs. 600', 60_000],
  ['? 1,150.00', 115_000],
  ['0', 0],
  ['4.35', 435],
  ['', null],
  ['-5', null],
  ['5.', null],
  ['.5', null],
  ['1.234', null],
  ['15?', null],
  ['95,5', null],
])('the amount “%s” is read as %s paise', (cell, paise) => {
  expect(rupeesOf(cell)).toBe(paise);
});

// Dates with the year last are read day first: 5.1.2026 is 5 January.
test.each([
  ['', TODAY],
  ['2026-1-5', '2026-01-05'],
  ['25/11/2026', TODAY],
  ['5.1.2026', '2026-01-05'],
  ['46351', TODAY],
  ['2028-02-29', '2028-02-29'],
  ['2026-02-30', null],
  ['31/4/2026', null],
  ['46351.5', null],
  ['25/11/26', null],
])('the date “%s” is read as %s', (cell, day) => {
  expect(dayOf(cell, TODAY)).toBe(day);
});

describe('an imported file', () => {
  test('reports the columns that it lacks', () => {
    expect(priceRowsIn([])).toEqual({ missing: ['short_code', 'price_rupees'] });
    expect(rateRowsIn([['Code', 'Lab']], TODAY)).toEqual({ missing: ['they_charge_rupees', 'from_day'] });
  });

  test('returns the valid rows, and reports each invalid row by its number', () => {
    // “New price” and “Price” are both accepted as the price, and the leftmost one wins: CBC gets
    // 420 and not 1. The second data row is too short to have a code, so its code is read as
    // blank.
    const rows = [
      ['Name', 'New price', 'Code', 'Price'],
      ['x', '420', ' CBC ', '1'],
      ['x', '420'],
      ['x', '', 'HB'],
    ];
    expect(priceRowsIn(rows)).toEqual({
      rows: [{ shortCode: 'CBC', pricePaise: 42_000 }],
      problems: [
        { row: 3, words: 'No short code.' },
        { row: 4, words: 'HB: the price is not an amount in rupees.' },
      ],
    });
  });

  test('reports only the first error in a row of rates', () => {
    // The first data row ends before the day column, so it gets `TODAY`.
    const rows = [
      ['code', 'outlab', 'rate', 'from'],
      ['CBC', 'Metro', '95.5'],
      ['CBC', '', 'x'],
      ['CBC', 'Metro', 'x', 'y'],
      ['CBC', 'Metro', '1', 'y'],
    ];
    expect(rateRowsIn(rows, TODAY)).toEqual({
      rows: [{ shortCode: 'CBC', outlab: 'Metro', costPaise: 9550, fromDay: TODAY }],
      problems: [
        { row: 3, words: 'A short code and an outlab are needed.' },
        { row: 4, words: 'CBC at Metro: what they charge is not an amount in rupees.' },
        { row: 5, words: 'CBC at Metro: the day is not a date, such as 2026-11-25.' },
      ],
    });
  });
});

test('a very long cell is shortened, and isn’t read as the number at its beginning', () => {
  // The code is cut to 199 letters plus “…”. The price loses its “00” in the same way, and without
  // the “…” it would pass as ₹5.
  const rows = [
    ['code', 'price'],
    ['C'.repeat(12_800), 'free'],
    ['CBC', `5${' '.repeat(200)}00`],
  ];
  expect(priceRowsIn(rows)).toEqual({
    rows: [],
    problems: [
      { row: 2, words: `${'C'.repeat(199)}…: the price is not an amount in rupees.` },
      { row: 3, words: 'CBC: the price is not an amount in rupees.' },
    ],
  });
});

const asFile = ({ columns, rows }: { columns: { label: string }[]; rows: string[][] }) => [
  columns.map(({ label }) => label),
  ...rows,
];

test('a saved price list has all tests sorted by short code, and can be imported again', () => {
  const saved = priceListOut(
    [{ ...HAEMOGLOBIN, pricePaise: 125_050 }, OLD_TEST, { ...BLOOD_COUNT, defaultSourceName: null }],
    new Map([['HAEM', 'Haematology']]),
    'csv',
    TODAY,
  );
  expect([saved.fileName, ...saved.rows]).toEqual([
    'Prices 2026-11-25',
    ['BT', 'Bleeding time', 'Haematology', '420.00', 'Cell counter', 'No'],
    ['CBC', 'Complete blood count', 'Haematology', '420.00', '', 'Yes'],
    ['HB', 'Haemoglobin', 'Haematology', '1250.50', 'Cell counter', 'Yes'],
  ]);
  expect(priceRowsIn(asFile(saved))).toMatchObject({ rows: { length: 3 }, problems: [] });
});

test('a saved rate list can be imported again, except for tests without a rate', () => {
  const line = { shortCode: 'CBC', testName: 'Complete blood count', outlab: 'Metro', costPaise: 9550, fromDay: '2026-01-01' };
  // “Anchor” sorts before “Metro”, so the line without a rate becomes row 2 of the file. Its blank
  // charge isn't a valid amount and is reported on import.
  const saved = rateListOut([line, { ...line, outlab: 'Anchor', costPaise: null, fromDay: null }], 'xlsx', TODAY);
  expect(rateRowsIn(asFile(saved), TODAY)).toEqual({
    rows: [{ shortCode: 'CBC', outlab: 'Metro', costPaise: 9550, fromDay: '2026-01-01' }],
    problems: [{ row: 2, words: 'CBC at Anchor: what they charge is not an amount in rupees.' }],
  });
});
