/*
 * Checks that millions of errors in one payload still give a quick null.
 */
import { expect, it } from 'vitest';
import { z } from 'zod';
import { check } from './row.ts';

it('refuses a payload at its first error, however many there are', { timeout: 5000 }, () => {
  expect(check(z.array(z.string()), new Array(9_000_000).fill(1))).toBeNull();
});
