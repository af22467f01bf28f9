import * as fc from 'fast-check';
import { expect, test } from 'vitest';
import { localParts } from '../calendar/zoned-time.ts';
import { dayNumber, formatDayNumber, formatPatientInvoiceNumber, readDayNumber } from './invoice-number.ts';

test.each([
  ['2026-11-08T09:02:00Z', 'Asia/Kolkata', 7, 'R1-081126-1432-007'],
  ['2026-11-08T09:02:00Z', 'UTC', 999, 'R1-081126-0902-999'],
  ['2026-11-07T18:35:00Z', 'Asia/Kolkata', 1000, 'R1-081126-0005-1000'],
  ['2100-01-02T03:04:00Z', 'UTC', 1, 'R1-020100-0304-001'],
])('an invoice placed at %s in %s as number %i is called %s', (instant, timeZone, sequence, number) => {
  expect(formatPatientInvoiceNumber('R1', localParts(instant, timeZone), sequence)).toBe(number);
});

test('an invalid code or sequence is refused', () => {
  const placed = localParts('2026-11-08T09:02:00Z', 'UTC');
  for (const code of ['r1', 'R12AB', '', 'R1\n']) {
    expect(() => formatPatientInvoiceNumber(code, placed, 1)).toThrow(expect.objectContaining({ code: 'INVALID_INVOICE_CODE' }));
  }
  for (const sequence of [0, -1, 2.5]) {
    expect(() => formatPatientInvoiceNumber('R1', placed, sequence)).toThrow(
      expect.objectContaining({ code: 'INVALID_SEQUENCE' }),
    );
  }
});

test.each([
  ['R1-081126-1432-007', 'R1-007'],
  ['R1-081126-1432-1234', 'R1-1234'],
  ['1A-081126-1432-0042', '1A-042'],
])('%s is shortened to %s', (number, short) => {
  expect(dayNumber(number)).toBe(short);
});

test.each(['r1-081126-1432-007', ' R1-081126-1432-007', 'R1-08112-1432-007', 'R1-007'])('"%s" is no invoice number', text => {
  expect(() => dayNumber(text)).toThrow(
    expect.objectContaining({ code: 'INVALID_PATIENT_INVOICE_NUMBER', message: `"${text}" is not an invoice number` }),
  );
});

test('a number in another format is shown in full in lists', () => {
  expect(['R1-081126-1432-007', '2019/00417'].map(formatDayNumber)).toEqual(['R1-007', '2019/00417']);
});

test.each([
  [' c1-007 ', { code: 'C1', sequence: 7 }],
  ['C1-43', { code: 'C1', sequence: 43 }],
  ['C1-0', { code: 'C1', sequence: 0 }],
  ['C1-', null],
  ['C1 7', null],
  ['ABCDE-1', null],
  ['R1-081126-1432-007', null],
])('"%s" typed reads as %j', (typed, read) => {
  expect(readDayNumber(typed)).toEqual(read);
});

test('the day number of an invoice finds the invoice again', async () => {
  const codes = fc.stringMatching(/^[A-Z0-9]{1,4}$/);
  await fc.assert(
    fc.property(codes, fc.integer({ min: 1, max: 99_999 }), fc.date({ noInvalidDate: true }), (code, sequence, placed) => {
      const number = formatPatientInvoiceNumber(code, localParts(placed, 'Asia/Kolkata'), sequence);
      expect(readDayNumber(dayNumber(number))).toEqual({ code, sequence });
    }),
  );
});
