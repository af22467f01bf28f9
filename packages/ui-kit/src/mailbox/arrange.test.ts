/*
 * Checks that `arrange` gathers rows by heading, while each row without a heading becomes a group
 * of its own.
 */
import { expect, test } from 'vitest';
import { arrange } from './arrange.ts';

test('rows with the same heading are gathered at the place of the first one, and the others keep their places', () => {
  // The ids count from 1, so the second "A" is row 3.
  const items = ['A', undefined, 'A', 'B', undefined].map((heading, index) => ({
    id: `${index + 1}`,
    label: '',
    title: '',
    heading,
  }));
  const groups = arrange(items).map(group => [group.heading, ...group.items.map(item => item.id)]);
  expect(groups).toEqual([
    ['A', '1', '3'],
    [undefined, '2'],
    ['B', '4'],
    [undefined, '5'],
  ]);
});
