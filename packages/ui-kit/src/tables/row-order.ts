import type { SortValue, TableColumn, TableSort } from './columns.ts';

const COLLATOR = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/** The rows in exactly the order in which the table shows them under that sort. */
export function orderRows<Row>(
  columns: readonly TableColumn<Row>[],
  rows: readonly Row[],
  sort: TableSort | null | undefined,
): Row[] {
  const sortValue = columns.find(column => column.key === sort?.key)?.sortValue;
  if (!sort || !sortValue) return [...rows];
  return orderByValues(rows, rows.map(sortValue), sort.dir);
}

/** A stable order, rising or falling; missing values stand last in both. */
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

/** A heading pressed once rises, twice falls, three times gives back the order of the rows. */
export function nextSort(sort: TableSort | null, key: string): TableSort | null {
  if (sort?.key !== key) return { key, dir: 'asc' };
  return sort.dir === 'asc' ? { key, dir: 'desc' } : null;
}
