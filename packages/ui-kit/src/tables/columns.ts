import type { ReactNode } from 'react';

/** Background colours for money received, paid out and owed. */
export type MoneyTint = 'in' | 'out' | 'owed';

export type TableColumn<Row> = {
  /** Unique among the table's columns. Sorting, totals and edited rows refer to the column by this key. */
  key: string;
  header: string;
  /** Shown instead of `header`, which then becomes the tooltip and the accessible name. */
  shortHeader?: string;
  cell: (row: Row) => ReactNode;
  /** The cell's tooltip. If the cell is plain text, the text itself is the default. */
  text?: (row: Row) => string;
  /** The value to sort by. Without it, the column can't be sorted. */
  sortValue?: (row: Row) => SortValue;
  align?: 'start' | 'center' | 'end';
  /** Columns without a width share the remaining space. */
  width?: string | number;
  /**
   * The first column and columns with priority 1 (the default) are always shown. Priority 2 is hidden if the table is narrower
   * than 64rem, and priority 3 if it is narrower than 80rem.
   */
  priority?: 1 | 2 | 3;
  tint?: MoneyTint | ((row: Row) => MoneyTint | null | undefined);
  hint?: ReactNode;
  /** Wraps long text in the cells, instead of cutting it off. */
  wrap?: boolean;
  noTitle?: boolean;
};

export type SortValue = number | string | null | undefined;

export type TableSort = { key: string; dir: 'asc' | 'desc' };

export type TableTotals = { label: string; cells: Partial<Record<string, ReactNode>> };

export type TableEditRow = {
  /** The row being edited, or null for a new one. */
  key: string | null;
  label: string;
  /** The input fields, by column key. A column without one shows the row's usual cell. */
  cells: Partial<Record<string, ReactNode>>;
  onSave: () => void;
  onCancel: () => void;
  problem?: ReactNode;
  actions: ReactNode;
};

/** The columns of a table, with the CSS classes that hide some of them if the table is narrow. */
export type ColumnPlan<Row> = {
  columns: readonly (TableColumn<Row> & { hides: string })[];
  hasActions: boolean;
  /**
   * A cell across the whole row needs a different `colSpan` for each possible number of visible columns. So it is drawn once for
   * each number. The CSS classes in `shows` hide all of these cells except the right one.
   */
  spans: readonly { span: number; shows: string }[];
};

const HIDES = { 1: '', 2: '@max-[64rem]:hidden', 3: '@max-[80rem]:hidden' };

export function planColumnsHiddenWhenNarrow<Row>(given: readonly TableColumn<Row>[], hasActions: boolean): ColumnPlan<Row> {
  const priority = (column: TableColumn<Row>, index: number) => (index === 0 ? 1 : (column.priority ?? 1));
  const columns = given.map((column, index) => ({ ...column, hides: HIDES[priority(column, index)] }));
  const spanUpTo = (most: number) =>
    given.filter((column, index) => priority(column, index) <= most).length + (hasActions ? 1 : 0);
  const [always, middle, all] = [spanUpTo(1), spanUpTo(2), spanUpTo(3)];
  if (always === all) return { columns, hasActions, spans: [{ span: all, shows: '' }] };
  // Columns with priority 2 are hidden below a width of 64rem, and those with priority 3 below 80rem. Each item of `spans` has
  // the number of visible columns for one range of widths.
  const spans =
    middle === all
      ? [
          { span: all, shows: '@max-[64rem]:hidden' },
          { span: always, shows: '@min-[64rem]:hidden' },
        ]
      : middle === always
        ? [
            { span: all, shows: '@max-[80rem]:hidden' },
            { span: always, shows: '@min-[80rem]:hidden' },
          ]
        : [
            { span: all, shows: '@max-[80rem]:hidden' },
            { span: middle, shows: '@min-[80rem]:hidden @max-[64rem]:hidden' },
            { span: always, shows: '@min-[64rem]:hidden' },
          ];
  return { columns, hasActions, spans };
}
