import type { ReactNode } from 'react';
import { classes } from '../theme/classes.ts';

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
   * The first column and columns with priority 1 (the default) are always shown. Priority 1.5 is hidden if the table is narrower
   * than 50rem, priority 2 below 64rem, and priority 3 below 80rem.
   */
  priority?: 1 | 1.5 | 2 | 3;
  tint?: MoneyTint | ((row: Row) => MoneyTint | null | undefined);
  hint?: ReactNode;
  /** Wraps long text in the cells, instead of cutting it off. */
  wrap?: boolean;
  /**
   * Whether the column may be too narrow for long numbers even in a wide table. They then get a smaller font. Set this only for
   * tables with few rows, since measuring each cell takes time.
   */
  isTight?: boolean;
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

/**
 * The widths below which columns are hidden, widest first. `ifNarrower` hides an element in tables below that width, and
 * `ifWider` in all others.
 */
const HIDING_WIDTHS = [
  { priority: 3, ifNarrower: '@max-[80rem]:hidden', ifWider: '@min-[80rem]:hidden' },
  { priority: 2, ifNarrower: '@max-[64rem]:hidden', ifWider: '@min-[64rem]:hidden' },
  { priority: 1.5, ifNarrower: '@max-[50rem]:hidden', ifWider: '@min-[50rem]:hidden' },
];

export function planColumnsHiddenWhenNarrow<Row>(given: readonly TableColumn<Row>[], hasActions: boolean): ColumnPlan<Row> {
  const columns = given.map((column, index) => {
    const hiding = index > 0 && HIDING_WIDTHS.find(({ priority }) => priority === column.priority);
    return { ...column, hides: hiding ? hiding.ifNarrower : '' };
  });
  // The first span is for the widest table, which shows all columns. Each further one is for a narrower table.
  const spans: { span: number; shows: string }[] = [];
  let span = given.length + (hasActions ? 1 : 0);
  let shows = '';
  for (const { ifNarrower, ifWider } of HIDING_WIDTHS) {
    const hidden = columns.filter(({ hides }) => hides === ifNarrower).length;
    if (hidden === 0) continue;
    spans.push({ span, shows: classes(shows, ifNarrower) });
    span -= hidden;
    shows = ifWider;
  }
  return { columns, hasActions, spans: [...spans, { span, shows }] };
}
