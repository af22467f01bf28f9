import { expect, test } from 'vitest';
import { shortDateText } from './date-texts.ts';

test.each([
  ['2026-11-06T04:00:00Z', '6 Nov'],
  ['2025-11-06T04:00:00Z', '6 Nov 2025'],
  // In the time zone of Kolkata, this is already the new year.
  ['2025-12-31T20:00:00Z', '1 Jan'],
  ['2025-12-31T18:00:00Z', '31 Dec 2025'],
])('%s is shown as "%s" in the lab’s time zone', (instant, text) => {
  expect(shortDateText(instant, 'Asia/Kolkata', '2026-11-08T04:00:00Z')).toBe(text);
});
