/*
 * Checks which payment mode a new payment starts with and that hidden modes are left out.
 */
import { expect, test } from 'vitest';
import { defaultMode, visibleModes } from './payment-modes.ts';

/**
 * A leading hyphen marks a mode as hidden: '-cash' becomes the code 'cash' with hidden true.
 */
const setup = (...codes: string[]) => ({
  paymentModes: codes.map(code => ({ code: code.replace('-', ''), name: code, hidden: code.startsWith('-') })),
});

test.each([
  [['upi', 'Cash'], 'Cash'],
  [['-cash', 'card', 'upi'], 'card'],
  [['-cash'], ''],
])('if the lab has the modes %o, a payment starts with "%s"', (codes, start) => {
  expect(defaultMode(setup(...codes))).toBe(start);
});

test('hidden payment modes are not offered', () => {
  expect(visibleModes(setup('upi', '-card', 'cash')).map(({ code }) => code)).toEqual(['upi', 'cash']);
});
