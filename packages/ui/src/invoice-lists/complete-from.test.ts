/*
 * Checks for which days and searches finished invoices may be missing, and what an empty day then
 * says.
 */
import { expect, test } from 'vitest';
import { dayPage } from '../../page/made-up-invoices.ts';
import { findCompleteFrom, noInvoicesText } from './complete-from.tsx';

// 8 May itself is complete, and only earlier days lack invoices. A search covers all days, so it
// returns the date even today, while the text for the empty day stays the same.
test.each([
  ['2026-11-08', false, null, 'No invoices today.'],
  ['2026-11-08', true, '2026-05-08', 'No invoices today.'],
  ['2026-05-08', false, null, 'No invoices on 2026-05-08.'],
  ['2026-05-07', false, '2026-05-08', 'No invoices of 2026-05-07 are on this computer.'],
])('if invoices from before 8 May are missing, the list of %s (search: %s) says so: %s', (day, isSearching, from, text) => {
  const page = { ...dayPage([], day), completeFrom: '2026-05-08' };
  expect([findCompleteFrom(page, isSearching), noInvoicesText(page)]).toEqual([from, text]);
  expect(findCompleteFrom({ ...page, completeFrom: null }, isSearching)).toBeNull();
});
