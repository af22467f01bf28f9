/*
 * These tests pin the exact words a user reads about a flag: its description, its instructions and
 * the name of the record it sits on. Each table row gives an input and the expected text, so a
 * change to the wording has to be made here too. The description rows mix complete details with
 * missing, mistyped or impossible ones, because the functions must fall back to a plainer sentence
 * instead of failing. The record rows run with and without a stored record, since that decides
 * whether there is a page to open.
 */
import type { Flag, FlaggedRecord } from '@orvane/application';
import type { FlagDetail } from '@orvane/contracts';
import { expect, test } from 'vitest';
import { flagFix } from './flag-fixes.ts';
import { flagText } from './flag-words.ts';
import { flagRecordView } from './flagged-record.ts';

// Paired rows show the fallback: a numeric `limitBp` of 1000 reads as 10%, but the string '1000'
// isn't accepted as a number, so the whole sentence becomes the plain one. A limit of 0 is a real
// value and gets its own wording.
test.each<[string, FlagDetail, string]>([
  ['DISCOUNT_OVER_LIMIT', { discountBp: 1500, limitBp: 1000 }, 'Discount over the limit — 15% given, limit 10%'],
  ['DISCOUNT_OVER_LIMIT', { discountBp: 1500, limitBp: '1000' }, 'Discount over the limit of the person who gave it'],
  ['PATIENT_REFUND_OVER_LIMIT', { refundPaise: 50_000, limitPaise: 0 }, 'Refund of ₹500 by someone with no refund limit'],
  [
    'LAB_BUSINESS_DAY_MISMATCH',
    { stated: '2026-12-03', server: '2026-12-04' },
    'Saved under 3 Dec 2026; the server reads 4 Dec 2026',
  ],
  // These dates don't exist or aren't written as `YYYY-MM-DD`.
  ['LAB_BUSINESS_DAY_MISMATCH', { stated: '2026-02-30', server: '2026-12-04' }, 'Saved under another lab day than the server’s'],
  ['LAB_BUSINESS_DAY_MISMATCH', { stated: '2026-13-05', server: '2026-12-04' }, 'Saved under another lab day than the server’s'],
  ['LAB_BUSINESS_DAY_MISMATCH', { stated: '2026-12-3', server: '2026-12-04' }, 'Saved under another lab day than the server’s'],
  ['MARKS_MISMATCH', { parameter: 'LDL', stated: '100', worked: '' }, 'LDL worked out differently from the server'],
  [
    'LAB_TWO_CHAINS',
    { supersededReleased: 0, releasedChains: 2 },
    'Worked on two computers — a report was printed from work not chosen',
  ],
  ['LAB_TWO_CHAINS', { releasedChains: 1 }, 'Worked on two computers — one was released'],
  ['LAB_TWO_CHAINS', { releasedChains: 2 }, 'Worked on two computers — 2 were released'],
  ['LAB_TWO_CHAINS', { releasedChains: 0 }, 'Worked on two computers'],
  ['LAB_RULE_BROKEN', { rule: 'constructor' }, 'A lab step done out of order'],
  ['DRAWER_NOT_CASH', { mode: 'upi' }, 'Drawer entry not in cash — paid by UPI'],
  ['DRAWER_NOT_CASH', { mode: 'neft' }, 'Drawer entry not in cash — paid by neft'],
  ['PERIOD_INVALID', { to: '2026-12-04' }, 'Statement period has only one end'],
  ['SOMETHING_NEW', { amountPaise: 1 }, 'Flag: SOMETHING_NEW'],
])('the flag %s with the details %o reads "%s"', (code, detail, text) => {
  expect(flagText(code, detail)).toBe(text);
});

test('the instructions say that an entry corrected twice has two new entries, and that one must be voided', () => {
  // The pattern needs both words in this order within one line, so rewording the instruction can
  // break the test even if the meaning stays.
  expect(flagFix('ALREADY_VOIDED')).toMatch(/corrected.*twice, void one/);
});

test('an unknown flag code that is also a built-in object property, such as "toString", has no text', () => {
  // The lookups must consider only the tables' own keys; an inherited function would otherwise be
  // taken for a text.
  expect([flagText('toString', {}), flagFix('toString')]).toEqual(['Flag: toString', null]);
});

const ID = '0192f3a1-0000-7000-8000-000000000000';
const flagOn = (aggregateType: string): Flag => ({
  id: 'f',
  code: 'AMOUNT',
  area: 'money',
  aggregateType,
  aggregateId: ID,
  detail: {},
  raisedAt: '2026-11-08T04:30:00Z',
  settled: null,
});
const INVOICE: FlaggedRecord = { kind: 'patient-invoice', patientInvoiceId: 'i', number: 'R1-081126-1432-007' };
/**
 * `voided` is left out on purpose of this constant: the rows add it, as the same entry must read
 * differently when voided.
 */
const ENTRY = { kind: 'voucher-entry', entryKind: 'income', amountPaise: 120_050, labBusinessDay: '2026-11-08' } as const;

// The last column is the kind of page that opens. It is undefined where the record isn't on this
// computer, because the optional chaining below turns a null target into undefined.
test.each<[string, FlaggedRecord | undefined, string, string | undefined]>([
  ['patient-refund', INVOICE, 'Refund on R1-081126-1432-007', 'patient-invoice'],
  ['patient-invoice', INVOICE, 'R1-081126-1432-007', 'patient-invoice'],
  ['flag', INVOICE, 'R1-081126-1432-007', 'patient-invoice'],
  ['patient-invoice', undefined, 'Invoice 0192f3a1', undefined],
  ['flag', undefined, 'A flag settlement', undefined],
  ['weather', undefined, 'weather 0192f3a1', undefined],
  ['voucher-entry', { ...ENTRY, voided: false }, 'Income ₹1,200.50', 'voucher-entries'],
  ['voucher-entry-void', { ...ENTRY, voided: true }, 'Void of income ₹1,200.50', 'voucher-entries'],
  ['cash-drawer-count', { kind: 'cash', what: 'count', labBusinessDay: '2026-11-08' }, 'Cash count, 2026-11-08', 'cash-count'],
])('a flag on a record of the type "%s" shows that record’s name', (aggregateType, record, name, opens) => {
  const view = flagRecordView(flagOn(aggregateType), record);
  expect([view.name, view.target?.kind]).toEqual([name, opens]);
});
