/*
 * Checks the locale for dates with given environment variables and platforms.
 */
import { expect, test } from 'vitest';
import { getDateLocale } from './get-date-locale.ts';

const systems = Intl.DateTimeFormat().resolvedOptions().locale;

// `LC_ALL` overrides `LANG`, so `POSIX` beats `ml_IN.UTF-8` and gives `en-IN`.
test.each([
  [{}, 'linux', 'en-IN'],
  [{ LANG: 'C.UTF-8' }, 'linux', 'en-IN'],
  [{ LANG: 'ml_IN.UTF-8', LC_ALL: 'POSIX' }, 'linux', 'en-IN'],
  [{ LANG: 'C.UTF-8', LC_TIME: 'en_GB.UTF-8' }, 'linux', systems],
  [{}, 'win32', systems],
] as const)('with %j on %s, dates are written as in %s', (env, platform, locale) => {
  expect(getDateLocale(env, platform)).toBe(locale);
});
