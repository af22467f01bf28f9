import { expect, test } from 'vitest';
import { parsePatientInvoiceQuery, patientInvoiceAnswers } from './invoice-query.ts';

test.each([
  [' R1-081126-1432-007 ', { kind: 'patient-invoice-number', number: 'r1-081126-1432-007' }],
  ['1a-081126-1432-007', { kind: 'patient-invoice-number', number: '1a-081126-1432-007' }],
  ['12-081126-1432-007', { kind: 'digits', digits: '120811261432007', phone: { digits: '120811261432007', start: null } }],
  ['C1-043', { kind: 'day-number', code: 'c1', count: 43 }],
  ['counter-7', { kind: 'day-number', code: 'counter', count: 7 }],
  ['12-7', { kind: 'digits', digits: '127', phone: { digits: '127', start: null } }],
  ['0 98765 43210', { kind: 'digits', digits: '09876543210', phone: { digits: '9876543210', start: null } }],
  ['1A-7', { kind: 'name', text: '1A-7' }],
  ['Anu Thomas', { kind: 'name', text: 'Anu Thomas' }],
  [' - ', null],
  ['', null],
])('%j is read as %j', (typed, query) => {
  expect(parsePatientInvoiceQuery(typed)).toEqual(query);
});

const PHONE = '+91 98765-43210';

test.each([
  ['r1-081126-1432-007', true],
  ['R1-081126-1432-07', false],
  ['r1-0007', true],
  ['R2-7', false],
  ['007', true],
  ['143', false],
  ['1432', true],
  ['2614 32', true],
  ['8765 4321', true],
  ['0 98765', true],
  ['91 98765 43210', true],
  ['0 87654', false],
  ['09 81126', false],
  ['432', false],
  ['Ravi', false],
])('%s finds the seventh invoice of R1: %s', (typed, found) => {
  const query = parsePatientInvoiceQuery(typed);
  expect(query && patientInvoiceAnswers(query, 'R1-081126-1432-007', PHONE)).toBe(found);
});

test('the 0 of a phone’s last digits isn’t taken for a prefix', () => {
  const query = parsePatientInvoiceQuery('09304');
  const finds = (phone: string) => query && patientInvoiceAnswers(query, 'R1-081126-1432-007', phone);
  expect(['98765 09304', '+91 93042 98765', '98793 04211'].map(finds)).toEqual([true, false, false]);
});

test('an invoice whose number has another format is not found', () => {
  expect(
    patientInvoiceAnswers({ kind: 'digits', digits: '1432', phone: { digits: '1432', start: null } }, 'old 1432', PHONE),
  ).toBe(false);
});
