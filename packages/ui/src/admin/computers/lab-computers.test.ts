/*
 * Checks which computers needsUpdate holds back, and how readInvoiceCode and invoiceCodeError
 * treat typed text, with one case in each table row.
 */
import { expect, test } from 'vitest';
import { labComputer } from '../../../page/made-up-computers.ts';
import { invoiceCodeError, needsUpdate, readInvoiceCode } from './lab-computers.ts';

test.each([
  ['2.10.0', '2.4.0', false],
  ['2.3.9', '2.4.0', true],
  ['two', '2.4.0', true],
  [null, '2.4.0', false],
  ['1.0.0', null, false],
])('a computer with version %j, where %j is required, needs an update: %s', (appVersion, minimum, behind) => {
  expect(needsUpdate(labComputer(1, 'Bench', { appVersion }), minimum)).toBe(behind);
  // A retired computer gives false in each row, even for 2.3.9, which is below the required 2.4.0.
  expect(needsUpdate(labComputer(1, 'Bench', { appVersion, retiredAt: '2026-11-08T04:30:00.000Z' }), minimum)).toBe(false);
});

test.each([
  [' r1 ', 'R1', true],
  ['  ', null, true],
  ['R-1', 'R-1', false],
])('the typed invoice code %j is read as %j, and is valid: %s', (typed, code, fits) => {
  expect([readInvoiceCode(typed), invoiceCodeError(typed) === null]).toEqual([code, fits]);
});
