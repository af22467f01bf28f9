import type { ReactNode } from 'react';

/** Pale grounds for money received, paid out and owed. */
export type MoneyTint = 'in' | 'out' | 'owed';

export type TableColumn<Row> = {
  /** Unique among the table's columns; sorts, totals and edit rows name the column by it. */
  key: string;
  header: string;
  /** Shown in place of the header, which then stays as its hover title and its name. */
  shortHeader?: string;
  cell: (row: Row) => ReactNode;
  /** The cell's hover title; a cell that is plain text is its own. */
  text?: (row: Row) => string;
  /** Makes the column sortable. */
  sortValue?: (row: Row) => SortValue;
  align?: 'start' | 'center' | 'end';
  /** Columns without one share what is left. */
  width?: string | number;
  /** 2 hides while the table is narrower than 64rem, 3 while it is narrower than 80rem; the first column never hides. */
  priority?: 1 | 2 | 3;
  tint?: MoneyTint | ((row: Row) => MoneyTint | null | undefined);
  hint?: ReactNode;
  /** Cells take several lines in place of being cut. */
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
  /** By column; a column without one shows the row's own cell. */
  cells: Partial<Record<string, ReactNode>>;
  onSave: () => void;
  onCancel: () => void;
  problem?: ReactNode;
  actions: ReactNode;
};

/** What every row of one table needs to know of its columns. */
export type ColumnPlan<Row> = {
  columns: readonly (TableColumn<Row> & { hides: string })[];
  hasActions: boolean;
  /** A cell across the whole row is drawn once for each width at which other columns show. */
  spans: readonly { span: number; shows: string }[];
};

const HIDES = { 1: '', 2: '@max-[64rem]:hidden', 3: '@max-[80rem]:hidden' };

export function planColumns<Row>(given: readonly TableColumn<Row>[], hasActions: boolean): ColumnPlan<Row> {
  const priority = (column: TableColumn<Row>, index: number) => (index === 0 ? 1 : (column.priority ?? 1));
  const columns = given.map((column, index) => ({ ...column, hides: HIDES[priority(column, index)] }));
  const spanUpTo = (most: number) =>
    given.filter((column, index) => priority(column, index) <= most).length + (hasActions ? 1 : 0);
  const [always, middle, all] = [spanUpTo(1), spanUpTo(2), spanUpTo(3)];
  if (always === all) return { columns, hasActions, spans: [{ span: all, shows: '' }] };
  // Without columns of one priority there is one width less at which the table changes.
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
