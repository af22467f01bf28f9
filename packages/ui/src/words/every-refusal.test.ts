import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

const ROOT = join(import.meta.dirname, '../../../..');

/**
 * Error codes that users never see. Either the program handles them itself, or they only occur through a fault in the program.
 */
const INTERNAL = new Set([
  'CONFIRM_ASSUMED',
  'CURSOR_MOVED',
  'EBUSY',
  'EEXIST',
  'ID_MISMATCH',
  'INVALID_EVENT',
  'INVALID_PATIENT_INVOICE_NUMBER',
  'INVALID_SEQUENCE',
  'NEEDS_LAB_COMPUTER',
  'NOT_ACTIVATED',
  'NOT_A_PATIENT_CHANGE',
  'TIMEOUT',
]);

/** The texts for flags use the same codes as errors, but they don't count as error messages. */
const LEFT_OUT = /\.test\.|[\\/]test[\\/]|[\\/]flag-(words|fixes)\./;

const sources = (...folders: string[]): string[] =>
  globSync(
    folders.map(folder => `${folder}/**/*.{ts,tsx}`),
    { cwd: ROOT },
  )
    .filter(file => !LEFT_OUT.test(file))
    .map(file => readFileSync(join(ROOT, file), 'utf8'));

test('every error code of the back end has a message in the user interface or is listed as internal', () => {
  const refusing = sources('packages/{domain,contracts,application,templates}/src', 'src/{core,main}').filter(text =>
    /new DomainError\(|extends DomainError/.test(text),
  );
  // A code may be in a table or passed to a helper, so every string in capitals counts as a code.
  const codes = new Set(refusing.flatMap(text => [...text.matchAll(/'([A-Z][A-Z0-9_]+)'/g)].map(([, code = '']) => code)));
  const onScreens = new Set(sources('packages/ui/src').flatMap(text => text.match(/\b[A-Z][A-Z0-9_]+\b/g) ?? []));
  expect(codes.size).toBeGreaterThan(100);
  expect([...codes].filter(code => !onScreens.has(code) && !INTERNAL.has(code))).toEqual([]);
  expect([...INTERNAL].filter(code => !codes.has(code) || onScreens.has(code))).toEqual([]);
});
