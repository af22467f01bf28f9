/*
 * Calculates a row's share of a total and shows it as a percentage with a bar, as a ready-made
 * table column.
 */
import type { TableColumn } from '@orvane/ui-kit';

/**
 * Returns a fraction, not a percentage: 250 of 1000 is 0.25. A total of zero or less gives 0,
 * which avoids dividing by zero, and a negative part gives 0 too. There is no upper limit: 1200 of
 * 1000 is 1.2.
 */
export const shareOf = (part: number, whole: number): number => (whole <= 0 ? 0 : Math.max(0, part / whole));

const percentText = (share: number) => `${Math.round(share * 100)}%`;

export const SharePercent = ({ share }: { share: number }) => (
  <span className="inline-block w-9 shrink-0 text-end tabular-nums">{percentText(share)}</span>
);

/** A percentage with a bar. A share can exceed 100% if another row is negative, so the bar's length is limited to 100%. */
export const ShareBar = ({ share }: { share: number }) => (
  <span className="flex items-center gap-2">
    <SharePercent share={share} />
    <span aria-hidden="true" className="h-1.5 min-w-0 flex-1 overflow-hidden rounded-full bg-ground">
      <span className="block h-full bg-accent-fill" style={{ width: `${Math.min(share, 1) * 100}%` }} />
    </span>
  </span>
);

/**
 * The key `share` is fixed because `SalesTableWithInvoices` sorts by it at first. Sorting uses the
 * exact share, so 25.4% comes before 25.1% in descending order although both read "25%".
 */
export const shareColumn = <Row,>(
  shareOfRow: (row: Row) => number,
  heading: Pick<TableColumn<Row>, 'header' | 'shortHeader'> = { header: 'Share' },
): TableColumn<Row> => ({
  key: 'share',
  ...heading,
  cell: row => <ShareBar share={shareOfRow(row)} />,
  text: row => percentText(shareOfRow(row)),
  sortValue: shareOfRow,
});
