/*
 * Creates ids while the clock stands still, then checks their form and reads the time back.
 */
import { expect, test, vi } from 'vitest';
import { readUuidV7Time, uuidV7 } from './uuid-v7.ts';

test('an id is a UUID of version 7 that begins with the time it was created, in milliseconds', () => {
  vi.useFakeTimers({ now: 0x0123_4567_89ab });
  const ids = Array.from({ length: 100 }, uuidV7);
  vi.useRealTimers();
  for (const id of ids) expect(id).toMatch(/^01234567-89ab-7[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/);
  // All ids share one time, so only their random part can tell them apart.
  expect(new Set(ids).size).toBe(100);
  expect(ids.map(readUuidV7Time)).toEqual(ids.map(() => 0x0123_4567_89ab));
  // The third group begins with 4, not 7.
  expect(readUuidV7Time('01234567-89ab-4000-8000-000000000000')).toBeNull();
});
