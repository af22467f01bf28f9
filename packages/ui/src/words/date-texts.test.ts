import { expect, test } from 'vitest';
import { shortDateText } from './date-texts.ts';

test.each([
  ['2026-11-06T04:00:00Z', '6 Nov'],
  ['2025-11-06T04:00:00Z', '6 Nov 2025'],
  // Already the new year in Kolkata.
  ['2025-12-31T20:00:00Z', '1 Jan'],
  ['2025-12-31T18:00:00Z', '31 Dec 2025'],
])('%s is the day %s for the lab', (instant, text) => {
  expect(shortDateText(instant, 'Asia/Kolkata', '2026-11-08T04:00:00Z')).toBe(text);
});
