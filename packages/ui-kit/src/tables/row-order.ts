import type { SortValue, TableColumn, TableSort } from './columns.ts';

const COLLATOR = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/** Sorts rows exactly as the table shows them. */
export function orderRows<Row>(
  columns: readonly TableColumn<Row>[],
  rows: readonly Row[],
  sort: TableSort | null | undefined,
): Row[] {
  const sortValue = columns.find(column => column.key === sort?.key)?.sortValue;
  if (!sort || !sortValue) return [...rows];
  return orderByValues(rows, rows.map(sortValue), sort.dir);
}

/** A stable sort. Missing values are last in both directions. */
export function orderByValues<Row>(rows: readonly Row[], values: readonly SortValue[], dir: TableSort['dir']): Row[] {
  const sign = dir === 'asc' ? 1 : -1;
  return rows
    .map((row, index) => ({ row, value: values[index] ?? null }))
    .sort((a, b) => {
      if (a.value === null || b.value === null) return Number(a.value === null) - Number(b.value === null);
      return sign * compareValues(a.value, b.value);
    })
    .map(entry => entry.row);
}

function compareValues(a: number | string, b: number | string): number {
  return typeof a === 'number' && typeof b === 'number' ? a - b : COLLATOR.compare(String(a), String(b));
}

/** The next sort after a click on a column heading: ascending, then descending, then none. */
export function nextSort(sort: TableSort | null, key: string): TableSort | null {
  if (sort?.key !== key) return { key, dir: 'asc' };
  return sort.dir === 'asc' ? { key, dir: 'desc' } : null;
}
