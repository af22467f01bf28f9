/*
 * Checks the order that `orderRows` gives. The helper `order` wraps bare values in rows, sorts
 * them and unwraps them again, so that each case reads as plain lists of values.
 */
import { expect, test } from 'vitest';
import type { TableColumn, TableSort } from './columns.ts';
import { orderRows } from './row-order.ts';

type Row = { id: string; value: string | number | null };

const columns: TableColumn<Row>[] = [
  { key: 'value', header: 'Value', cell: row => row.value, sortValue: row => row.value },
  { key: 'plain', header: 'Plain', cell: row => row.value },
];

const order = (values: Row['value'][], sort: TableSort | null) => {
  // The index decides how many marks follow the value, so that rows with equal values still get
  // different ids.
  const rows = values.map((value, index) => ({ id: `${value}${'’'.repeat(index)}`, value }));
  return orderRows(columns, rows, sort).map(row => row.value);
};

// In the last case, 'É', 'e' and 'E' count as equal, because the collator ignores case and
// accents. They keep their given order in both directions, since descending order flips the
// comparison and doesn't reverse the list.
test.each([
  { what: 'figures by value', values: [10, 9, -1], up: [-1, 9, 10], down: [10, 9, -1] },
  { what: 'runs of digits as numbers', values: ['T10', 'T2'], up: ['T2', 'T10'], down: ['T10', 'T2'] },
  { what: 'missing values last, an empty text first', values: [null, 'b', ''], up: ['', 'b', null], down: ['b', '', null] },
  { what: 'equal values as given', values: ['É', 'e', 'a', 'E'], up: ['a', 'É', 'e', 'E'], down: ['É', 'e', 'E', 'a'] },
])('sorts $what', ({ values, up, down }) => {
  expect(order(values, { key: 'value', dir: 'asc' })).toEqual(up);
  expect(order(values, { key: 'value', dir: 'desc' })).toEqual(down);
});

test('rows keep their order without a sort, or if the column can not be sorted', () => {
  expect(order([3, 1, 2], null)).toEqual([3, 1, 2]);
  expect(order([3, 1, 2], { key: 'plain', dir: 'asc' })).toEqual([3, 1, 2]);
});
