/*
 * Draws the heading cell of one table column: a sort button if the column has a `sortValue`, or
 * else plain text. The cell keeps no sort state of its own. It compares the column's key with
 * `sort` to choose the arrow and `aria-sort`, and a click only hands the key to `onSort`, so the
 * caller must work out the next sort and pass it back in.
 */
import { Hint } from '../notices/hint.tsx';
import { classes } from '../theme/classes.ts';
import type { MoneyTint, TableColumn, TableSort } from './columns.ts';

export const ALIGN = { start: 'text-start', center: 'text-center', end: 'text-end' };

export const TINTS: Record<MoneyTint, string> = { in: 'bg-money-in', out: 'bg-money-out', owed: 'bg-money-owed' };

const ORDER = { asc: 'ascending', desc: 'descending' } as const;

type HeadingCellProps<Row> = {
  column: TableColumn<Row> & { hides: string };
  sort: TableSort | null;
  onSort: (key: string) => void;
  look: string;
};

export function HeadingCell<Row>({ column, sort, onSort, look }: HeadingCellProps<Row>) {
  const { key, header, shortHeader, align = 'start', width, tint, hint, sortValue } = column;
  const dir = sort?.key === key ? sort.dir : null;
  // With a short header, the short text is hidden from screen readers and the full one is there
  // for them alone, so that the heading isn't read twice. The `title` below offers the full text
  // to mouse users.
  const words = shortHeader ? (
    <>
      <span aria-hidden="true">{shortHeader}</span>
      <span className="sr-only">{header}</span>
    </>
  ) : (
    header
  );
  // `aria-sort` is 'none' on a sortable column that isn't sorted now, and absent on a column
  // without `sortValue`. The arrow is made invisible rather than left out, so that it keeps its
  // space and the heading doesn't shift when sorting starts.
  return (
    <th
      scope="col"
      title={shortHeader && header}
      aria-sort={sortValue && (dir ? ORDER[dir] : 'none')}
      style={width === undefined ? undefined : { width }}
      className={classes(look, ALIGN[align], column.hides, typeof tint === 'string' && TINTS[tint])}
    >
      {sortValue ? (
        // In right-aligned columns, the sort arrow is to the left of the text, so that the text lines up with the values below.
        <button
          type="button"
          onClick={() => onSort(key)}
          className={classes(
            'inline-flex items-baseline gap-0.5 font-semibold hover:text-ink',
            align === 'end' && 'flex-row-reverse text-end',
          )}
        >
          <span className={dir ? 'text-ink' : undefined}>{words}</span>
          <span aria-hidden="true" className={classes('text-tiny leading-none', !dir && 'invisible')}>
            {dir === 'desc' ? '▼' : '▲'}
          </span>
        </button>
      ) : (
        words
      )}
      {hint && (
        <span className={classes('font-normal', align === 'end' ? 'ml-1.5' : 'ml-0.5')}>
          <Hint label={header}>{hint}</Hint>
        </span>
      )}
    </th>
  );
}
