/*
 * Tests the functions behind the list of letterheads: filters, opening order, messages, the
 * request that assigns uses, and names of copies. The tests share four letterheads that differ in
 * use, draft, version and visibility, so that each filter includes some and leaves out others.
 */
import type { LetterheadSummary } from '@orvane/contracts';
import { letterheadTemplate } from '@orvane/templates';
import { expect, test } from 'vitest';
import {
  createSetLetterheadUsesRequest,
  draftPutInUseMessage,
  filterPills,
  nameOfCopy,
  rowDetail,
  shownLetterheads,
  sortForOpening,
  switchedOnLetterheadMessage,
} from './letterhead-list.ts';

const letterhead = (id: string, change: Partial<LetterheadSummary> = {}): LetterheadSummary => ({
  id,
  name: id,
  hidden: false,
  inUse: { reports: false, invoices: false },
  hasDraft: false,
  currentVersion: 1,
  document: letterheadTemplate('band'),
  ...change,
});
const spare = letterhead('Adverts', { currentVersion: null, hasDraft: true });
const bills = letterhead('Bills', { inUse: { reports: false, invoices: true } });
const main = letterhead('Main', { inUse: { reports: true, invoices: false }, hasDraft: true });
/**
 * Has a draft although it is hidden, so the Drafts filter must leave it out: the count is 2
 * (Adverts and Main), not 3.
 */
const old = letterhead('Old', { hidden: true, hasDraft: true });
const all = [spare, bills, main, old];

test('filters count all letterheads regardless of the search, and hidden ones only under “Hidden”', () => {
  expect(filterPills(all).map(({ label, count }) => `${label} ${count}`)).toEqual(['All 3', 'In use 2', 'Drafts 2', 'Hidden 1']);
  // Upper case and outer spaces in the search don't matter. Of the two drafts, only Main matches.
  expect(shownLetterheads(all, 'drafts', ' MA ')).toEqual([main]);
});

test.each([
  ['the one for reports', all, main],
  ['the one for invoices', [spare, bills], bills],
  ['the first', [spare, old], spare],
])('before the user chooses a letterhead, %s is open', (_, shown, open) => {
  // `toBe` compares identity, so sorting must return the same objects. In the last case neither
  // letterhead is in use, and the stable sort keeps the first one in front.
  expect(sortForOpening(shown)[0]).toBe(open);
});

test('texts say where a letterhead prints', () => {
  expect([spare, main].map(rowDetail)).toEqual(['Not in use · not used yet', 'In use · Reports · v1']);
  expect(draftPutInUseMessage({ inUse: { reports: true, invoices: true }, currentVersion: 2 })).toBe(
    'New reports and A4 invoices, and reprints, use v2 from now on.',
  );
  // Both optional parts appear here: Main has a draft, and Bills holds the invoices until now.
  expect(switchedOnLetterheadMessage(all, main, 'invoices')).toBe(
    'A4 invoices now print with Main (its last saved version, not the draft). Bills stops for A4 invoices.',
  );
});

test('changing one use keeps the other letterhead’s use, unless no letterhead has it yet', () => {
  const invoices = (use: string) => use === 'invoices';
  expect(createSetLetterheadUsesRequest(all, 'Adverts', invoices)).toEqual({ reports: 'Main', invoices: 'Adverts' });
  // Nobody holds the reports in this list, so they fall back to Adverts too, although only the
  // invoices were switched.
  expect(createSetLetterheadUsesRequest([spare], 'Adverts', invoices)).toEqual({ reports: 'Adverts', invoices: 'Adverts' });
});

test('the name of a long copy is shortened, but never in the middle of a character', () => {
  // "Copy of " takes 8 of the 60 places, which leaves 52 for the name.
  expect(nameOfCopy('x'.repeat(60))).toBe(`Copy of ${'x'.repeat(52)}`);
  // The emoji counts as two UTF-16 units. After 8 + 51 = 59 it would reach 61, so it is dropped
  // whole and the copy ends at 59.
  expect(nameOfCopy(`${'x'.repeat(51)}😀`)).toBe(`Copy of ${'x'.repeat(51)}`);
});
