import { globSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';

const ROOT = join(import.meta.dirname, '../../../..');

/**
 * Nobody meets these: they end a step that is tried again, guard what no screen sends, tell of a fault in the program, or are the file
 * system's own.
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

/** Flags name rules by the same codes, to people who can't meet the refusal any more. */
const LEFT_OUT = /\.test\.|[\\/]test[\\/]|[\\/]flag-(words|fixes)\./;

const sources = (...folders: string[]): string[] =>
  globSync(
    folders.map(folder => `${folder}/**/*.{ts,tsx}`),
    { cwd: ROOT },
  )
    .filter(file => !LEFT_OUT.test(file))
    .map(file => readFileSync(join(ROOT, file), 'utf8'));

test('every refusal of the back end has words on a screen, or is known as one that nobody meets', () => {
  const refusing = sources('packages/{domain,contracts,application,templates}/src', 'src/{core,main}').filter(text =>
    /new DomainError\(|extends DomainError/.test(text),
  );
  // A code may come by a table or a helper, so every text in capitals counts as one.
  const codes = new Set(refusing.flatMap(text => [...text.matchAll(/'([A-Z][A-Z0-9_]+)'/g)].map(([, code = '']) => code)));
  const onScreens = new Set(sources('packages/ui/src').flatMap(text => text.match(/\b[A-Z][A-Z0-9_]+\b/g) ?? []));
  expect(codes.size).toBeGreaterThan(100);
  expect([...codes].filter(code => !onScreens.has(code) && !INTERNAL.has(code))).toEqual([]);
  expect([...INTERNAL].filter(code => !codes.has(code) || onScreens.has(code))).toEqual([]);
});
