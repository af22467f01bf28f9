/*
 * Checks the two wordings of a balance side by side; they differ only for zero.
 */
import { expect, test } from 'vitest';
import { owed, owedText } from './owed-text.ts';

test.each([
  [-50_000, 'Advance ₹500', 'Advance ₹500'],
  [0, 'Nothing owed', 'Nothing'],
  [123_456, '₹1,234.56', '₹1,234.56'],
])('a balance of %i paise is shown as %s', (paise, text, onCard) => {
  expect([owedText(paise), owed(paise)]).toEqual([text, onCard]);
});
