import { expect, test } from 'vitest';
import { at, dayPage, invoiceLine } from '../../page/made-up-invoices.ts';
import { findLineByDayNumber, findSameNumbers, isDayNumber } from './typed-day-number.ts';

const numbered = (patientInvoiceId: string, dayNumber: string, day?: string) =>
  invoiceLine(1, { patientInvoiceId, dayNumber, placedAt: at('10:00', day) });
const PAGE = dayPage([
  numbered('yesterday', 'A-003', '2026-11-07'),
  numbered('unfinished', 'A-012', '2026-11-07'),
  numbered('today', 'A-003'),
  numbered('alone', 'A-004'),
  numbered('other counter', 'B-003'),
]);

test.each([
  ['A-003', 'today'],
  ['a-3', 'today'],
  ['4', 'alone'],
  // Patients of two counters have the number 3 today, so "003" names neither.
  ['003', undefined],
  ['A-012', undefined],
])('the day number "%s" names this invoice: %s', (typed, id) => {
  expect([isDayNumber(typed), findLineByDayNumber(typed, PAGE)?.patientInvoiceId]).toEqual([true, id]);
});

test.each([
  [undefined, ['today', 'a week ago']],
  [Infinity, ['today', 'a week ago', 'eight days ago']],
])('unfinished invoices with the same number count if they are at most %s days old', (maxDays, ids) => {
  const page = dayPage([
    numbered('a week ago', 'A-003', '2026-11-01'),
    numbered('eight days ago', 'A-003', '2026-10-31'),
    numbered('today', 'A-003'),
  ]);
  const found = findSameNumbers({ typed: '3', page, numbered: page.lines[2], isWaiting: () => true, maxDays });
  expect(found.map(({ patientInvoiceId }) => patientInvoiceId)).toEqual(ids);
});

test.each([
  ['A-003', PAGE, () => true, ['today', 'yesterday']],
  ['A-003', PAGE, () => false, []],
  ['4', PAGE, () => true, []],
  ['A-003', { ...PAGE, labBusinessDay: '2026-11-07' }, () => true, []],
])('invoices that "%s" may mean, case %#', (typed, page, isWaiting, ids) => {
  const numbered = findLineByDayNumber(typed, PAGE);
  const found = findSameNumbers({ typed, page, numbered, isWaiting });
  expect(found.map(({ patientInvoiceId }) => patientInvoiceId)).toEqual(ids);
});

test.each(['Devi', '9847', 'A-081126-0900-003', ''])('"%s" is no day number', typed => {
  expect(isDayNumber(typed)).toBe(false);
});
