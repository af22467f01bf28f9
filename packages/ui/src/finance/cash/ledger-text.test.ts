/*
 * Checks the wording of ledger rows: what happened, who was involved, and when.
 */
import { expect, test } from 'vitest';
import { detailsText, type LedgerRow, whenText } from './ledger-text.ts';

const ASHA = '0190b5c2-0000-7000-8000-00000000000a';
/**
 * The id is in capitals here and in small letters in the rows, so the name is found only if case
 * is ignored.
 */
const STAFF = [{ id: ASHA.toUpperCase(), name: 'Asha Pillai' }];
const line = { key: '', at: '2026-11-07T15:20:00.000Z', balancePaise: 0 };
/**
 * `expectedPaise` is deliberately far off: the difference has to come from `ledgerPaise`, as
 * 495,000 − 500,000 gives short ₹50.
 */
const counted = (change: object): LedgerRow => ({
  ...line,
  kind: 'count',
  ledgerPaise: 500_000,
  count: {
    id: '',
    labComputerId: '',
    at: line.at,
    expectedPaise: 1,
    countedPaise: 500_000,
    reason: null,
    countedBy: ASHA,
    checkedBy: null,
    ...change,
  },
});

// "Ravi" isn't in the staff list and is shown as it stands, while an unknown id, as in the last
// row, is left out.
test.each<[string, LedgerRow]>([
  [
    'Cash patient payments · 3 · Late · for 20 Oct',
    { ...line, kind: 'payments', until: line.at, count: 3, creditPaise: 1, late: { belongsDay: '2026-10-20' } },
  ],
  ['Voided: Expense paid from the drawer · Tea', { ...line, kind: 'expense', details: 'Tea', creditPaise: 1, reversal: true }],
  ['Cash taken out', { ...line, kind: 'removal', details: null, debitPaise: 1 }],
  ['Count · Asha Pillai · counted ₹5,000 · tallies', counted({})],
  [
    'Count · Asha Pillai, checked by Ravi · counted ₹4,950 · short ₹50 · Wrong change',
    counted({ countedPaise: 495_000, checkedBy: 'Ravi', reason: 'Wrong change' }),
  ],
  ['Count · counted ₹5,050 · over ₹50', counted({ countedPaise: 505_000, countedBy: ASHA.replace('a', 'b') })],
])('a row of the cash ledger reads "%s"', (text, row) => {
  expect(detailsText(row, STAFF)).toBe(text);
});

// 15:20 UTC is 8:50 pm in India. The end repeats the date only if it falls on another day.
test.each([
  [1, line.at, '7 Nov 2026, 8:50 pm'],
  [2, '2026-11-07T15:40:00.000Z', '7 Nov 2026, 8:50 pm – 9:10 pm'],
  [2, '2026-11-08T03:35:00.000Z', '7 Nov 2026, 8:50 pm – 8 Nov 2026, 9:05 am'],
])('the time of %i payments, the last at %s, reads "%s"', (count, until, text) => {
  expect(whenText({ ...line, kind: 'payments', count, until, creditPaise: 1 }, 'Asia/Kolkata')).toBe(text);
});
