/*
 * Checks how ledger rows are built from a day book and statements: their order, grouping, running
 * balance and last row. Most tests change one part of a shared ledger and compare rows flattened
 * to text, so a failure shows the whole line. The last two look at the invoices of one day and at
 * voided opening balances directly.
 */
import { expect, test } from 'vitest';
import { DAY_BOOK, statement } from '../../../page/made-up-clients.ts';
import { invoiceRows, isVoidedOpening, ledgerRows } from './ledger-rows.ts';

/**
 * The range ends on `today`, so unless a test changes one of them the last row is "Owed now",
 * taken from `owedPaise`.
 */
const LEDGER = {
  dayBook: DAY_BOOK,
  statements: [] as ReturnType<typeof statement>[],
  range: { from: '2026-11-01', to: '2026-11-08' },
  today: '2026-11-08',
  timeZone: 'Asia/Kolkata',
  modeName: (code: string) => (code === 'neft' ? 'Bank transfer' : code),
};

/**
 * Flattens a row to "day | details | debit | credit | balance", in paise. Credits are negated, and
 * a missing value leaves its place empty while a zero is printed as 0.
 */
const shown = (change: Partial<typeof LEDGER> = {}) =>
  ledgerRows({ ...LEDGER, ...change }).map(({ day, details, debitPaise, creditPaise, balancePaise }) =>
    [day.slice(-2), details, debitPaise ?? '', creditPaise === undefined ? '' : -creditPaise, balancePaise ?? ''].join(' | '),
  );

test('the ledger lists opening balances, invoices and payments by day, with the balance after each', () => {
  // The balance can be followed down the rows: 355050 + 900000 = 1255050, then + 90000, + 45000
  // and − 145000 give 1245050. The voided opening balance shows its 75000 but is not added and has
  // no balance.
  expect(shown()).toEqual([
    '01 | Brought forward |  |  | 355050',
    '01 | Opening balance · Old books | 900000 |  | 1255050',
    '01 | Opening balance · Voided · Entered twice | 75000 |  | ',
    '05 | Invoices · 2 · 1 cancelled | 90000 |  | 1345050',
    '06 | Invoices · 1 · Late · for 6 Nov | 45000 |  | 1390050',
    '07 | Payment · Bank transfer · Ref 44120 |  | -145000 | 1245050',
    '08 | Owed now |  |  | 1245050',
  ]);
});

test('the ledger ends with the current balance only if it extends to today', () => {
  // With no lines, the two possible sources differ visibly: 7 is the stored current balance, and
  // 355050 is the amount brought forward with nothing added.
  const dayBook = { ...DAY_BOOK, lines: [], owedPaise: 7 };
  expect(shown({ dayBook }).at(-1)).toBe('08 | Owed now |  |  | 7');
  expect(shown({ dayBook, today: '2026-11-09' }).at(-1)).toBe('08 | Balance on 8 Nov 2026 |  |  | 355050');
});

test('a day with only cancelled invoices charges nothing and still shows the balance', () => {
  const lines = DAY_BOOK.lines.map(line => (line.kind === 'patient-invoice' ? { ...line, late: false, cancelled: true } : line));
  // The balance stays at 1255050, as it was after the opening balance, because the debit is 0.
  expect(shown({ dayBook: { ...DAY_BOOK, lines } })).toContain('05 | Invoices · 0 · 3 cancelled | 0 |  | 1255050');
});

test('a statement is listed on the day of its issue by the time zone of the lab, after the payments of that day', () => {
  const issued = [
    statement(2, { issuedAt: '2026-11-07T18:00:00.000Z' }),
    statement(1, { issuedAt: '2026-11-07T05:00:00.000Z', month: '2026-09' }),
    // In the lab's time zone these are 9 November and 31 October, both outside the range.
    statement(3, { issuedAt: '2026-11-08T18:30:00.000Z' }),
    statement(4, { issuedAt: '2026-10-31T18:29:00.000Z' }),
  ];
  // Statement 2 was passed first but comes second: both fall on 7 November in the lab, at 23:30
  // and 10:30, and the earlier issue goes first. Neither has a balance, since a statement changes
  // nothing owed.
  expect(shown({ statements: issued }).slice(-4)).toEqual([
    '07 | Payment · Bank transfer · Ref 44120 |  | -145000 | 1245050',
    '07 | Statement issued · September 2026 |  |  | ',
    '07 | Statement issued · October 2026 |  |  | ',
    '08 | Owed now |  |  | 1245050',
  ]);
});

test('an expanded day lists its invoices, with the cancelled ones crossed out', () => {
  // Takes the first such row, which is 5 November because the rows are sorted by day.
  const [day] = ledgerRows(LEDGER).filter(({ kind }) => kind === 'invoices');
  expect(day && invoiceRows(day).map(({ details, struck }) => [details, struck])).toEqual([
    ['R1-051126-1432-001 · Asha Pillai · Complete blood count, Haemoglobin', false],
    ['R1-051126-1432-002 · Ravi Menon · Complete blood count, Haemoglobin · Cancelled', true],
    ['R1-051126-1432-003 · Lakshmi Iyer · Thyroid stimulating hormone', false],
  ]);
});

test('an opening balance that was voided after its month was closed can not be voided again', () => {
  const opening = DAY_BOOK.lines.find(line => line.kind === 'opening');
  if (!opening) throw new Error('unreachable');
  // The copy drops the `voided` mark and keeps the id, so only the matching id of the separate
  // entry can make the second result true.
  const { voided: _, ...taken } = opening;
  expect([isVoidedOpening(opening, [opening]), isVoidedOpening(opening, [opening, { ...taken, kind: 'opening-void' }])]).toEqual([
    false,
    true,
  ]);
});
