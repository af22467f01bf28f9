/*
 * Checks the wording of the letterhead status, both the short text and the long explanation, for
 * combinations of printed version, last save and unsaved changes. The three letterheads below
 * supply the version and its uses; each case adds `saved` and `unsaved`, as the editor does.
 */
import { expect, test } from 'vitest';
import { explainPrintedVersion, type Saved, shortPrintedVersionText } from './designer-status.ts';

const printing = { currentVersion: 2, inUse: { reports: true, invoices: true } };
const idle = { currentVersion: 2, inUse: { reports: false, invoices: false } };
const unused = { currentVersion: null, inUse: { reports: false, invoices: false } };

// Each row is letterhead, last save, unsaved changes and expected text. Unsaved changes outweigh
// the last save: `printing` with `used` reads “In use · v2”, but “Editing · v2 still prints” once
// something has changed.
test.each<[typeof printing | typeof unused, Saved, boolean, string]>([
  [unused, 'none', false, 'Not used yet'],
  [unused, 'none', true, 'Editing · Not used yet'],
  [printing, 'none', false, 'v2'],
  [idle, 'none', false, 'v2 · not printing'],
  [printing, 'draft', false, 'Draft saved · v2 still prints'],
  [idle, 'draft', true, 'Editing · v2, not printing'],
  [printing, 'used', false, 'In use · v2'],
  [printing, 'used', true, 'Editing · v2 still prints'],
  [idle, 'used', false, 'Saved as v2 · not printing yet'],
])(
  'the letterhead %j, last saved as %s and with unsaved changes: %s, has the status “%s”',
  (letterhead, saved, unsaved, words) => {
    expect(shortPrintedVersionText({ ...letterhead, saved, unsaved })).toBe(words);
  },
);

test('the long status says which version prints now, and that changes remain a draft', () => {
  expect(explainPrintedVersion({ ...printing, saved: 'used', unsaved: false })).toBe(
    'New reports and A4 invoices, and reprints, use v2 from now on.',
  );
  expect(explainPrintedVersion({ ...printing, saved: 'used', unsaved: true })).toBe(
    'Changes stay a draft until you press Use this. Version 2 keeps printing meanwhile.',
  );
  // Without a version there is nothing to keep printing, so the second sentence is dropped.
  expect(explainPrintedVersion({ ...unused, saved: 'draft', unsaved: false })).toBe(
    'Changes stay a draft until you press Use this.',
  );
});
