/*
 * Checks the rounding, the minimum of one minute and the ignored sign.
 */
import { expect, test } from 'vitest';
import { minutesText } from './minutes-text.ts';

test.each([
  [0.2, '1 min'],
  [59.5, '1 h'],
  [60, '1 h'],
  [-95, '1 h 35 min'],
])('%d minutes read "%s"', (minutes, text) => {
  expect(minutesText(minutes)).toBe(text);
});
