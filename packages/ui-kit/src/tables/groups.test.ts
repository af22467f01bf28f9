/*
 * Checks how `groupsOnPage` spreads grouped rows over pages of three, with each shown group
 * written as one string, its heading first.
 */
import { expect, test } from 'vitest';
import { groupsOnPage, type RowGroup } from './groups.ts';

const group = (name: string, count: number, folded = false): RowGroup<string> => ({
  name,
  folded,
  rows: Array.from({ length: count }, (_, index) => `${name}${index + 1}`),
});

const page = (groups: RowGroup<string>[], at: number, last: number) =>
  groupsOnPage(groups, at, last, 3).map(({ group: { name }, rows }) => [name, ...rows].join(' '));

test('a group that continues on the next page is shown on both pages', () => {
  const groups = [group('A', 2), group('B', 3)];
  expect(page(groups, 0, 1)).toEqual(['A A1 A2', 'B B1']);
  expect(page(groups, 1, 1)).toEqual(['B B2 B3']);
});

test('a collapsed group is shown once, on the page where it belongs or on the last page', () => {
  // B and D are folded, so they take up no positions. B stands at position 3, which is page 1; D
  // stands at 6, which would be page 2 but is limited to the last page.
  const groups = [group('A', 3), group('B', 9, true), group('C', 3), group('D', 4, true)];
  expect(page(groups, 0, 1)).toEqual(['A A1 A2 A3']);
  expect(page(groups, 1, 1)).toEqual(['B', 'C C1 C2 C3', 'D']);
});
