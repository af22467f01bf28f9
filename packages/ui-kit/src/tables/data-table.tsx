import { Fragment, type ReactNode, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { Button } from '../buttons/button.tsx';
import { classes } from '../theme/classes.ts';
import { useGradualRows } from '../waits/drawn-rows.ts';
import { useLoadPhase } from '../waits/load-phase.ts';
import { LoadSlow, type LoadSource } from '../waits/loading.tsx';
import { DataRow, EditRow, LoadingRows, TotalsRow, WholeRowCell } from './body-rows.tsx';
import { planColumnsHiddenWhenNarrow, type TableColumn, type TableEditRow, type TableSort, type TableTotals } from './columns.ts';
import { groupRows, groupsOnPage, type RowGroup } from './groups.ts';
import { HeadingCell } from './heading-cell.tsx';
import { nextSort, orderByValues } from './row-order.ts';
import { useStableList } from './use-stable-list.ts';
import { useTablePaging } from './use-table-paging.ts';

export type TableLoading = false | { from: LoadSource; onRetry?: () => void };

export type DataTableProps<Row> = {
  label: string;
  columns: readonly TableColumn<Row>[];
  rows: readonly Row[];
  /** Returns a key that is unique in the table. `rowId` returns the `id` attribute of the `<tr>` element. */
  rowKey: (row: Row) => string;
  rowId?: (row: Row) => string;
  rowLabel?: (row: Row) => string;
  actions?: (row: Row) => ReactNode;
  /** The width of the column with the row's buttons. The default is 8rem, or 5rem if the table is narrower than 80rem. */
  actionsWidth?: string | number;
  groupBy?: (row: Row) => string;
  groupLabel?: (name: string, count: number) => ReactNode;
  groupRowLabel?: (name: string) => string;
  collapsed?: ReadonlySet<string>;
  onToggleGroup?: (name: string) => void;
  /** The number of rows on a page. 0 shows all rows on one page. */
  pageSize?: number;
  initialSort?: TableSort | null;
  /** The current sort, if the screen controls it. Null means unsorted. */
  sort?: TableSort | null;
  onSortChange?: (sort: TableSort | null) => void;
  onRowOpen?: (row: Row) => void;
  selectedKey?: string | null;
  empty?: ReactNode;
  loading?: TableLoading;
  /** Whenever this value changes, the table returns to its first page. */
  resetKey?: unknown;
  /** Makes the table fill its parent's height and scroll separately from the page. */
  fill?: boolean;
  onEndReached?: () => void;
  surface?: 'paper' | 'card';
  totals?: TableTotals;
  edit?: TableEditRow;
  /** A second line of content under a row. */
  rowDetail?: (row: Row) => ReactNode;
  /** Removes the heading's background and the stripes on every second row. */
  plain?: boolean;
  bandRows?: boolean;
};

/** The minimum height of a row, in px. */
const ROW_HEIGHT = 33;
/** Rows beyond this number are drawn only when the user scrolls to them. Drawing thousands of rows would block the window. */
const UNASKED_ROWS = 1000;
const UNGROUPED: readonly string[] = [];

/** A table that sorts, groups and edits the rows that it is given, and splits them into pages. It loads no data itself. */
export function DataTable<Row>(props: DataTableProps<Row>) {
  const { label, columns, rowKey, actions, groupBy, onToggleGroup, onRowOpen, rowDetail, totals, edit, onEndReached } = props;
  const { groupLabel = (name, count) => `${name} (${count})`, empty = 'Nothing to show.', loading = false } = props;
  const { pageSize = 50, selectedKey = null, fill = true, surface = 'paper', plain = false, bandRows = false } = props;

  const box = useRef<HTMLDivElement>(null);
  const [ownSort, setOwnSort] = useState(props.initialSort ?? null);
  const sort = props.sort === undefined ? ownSort : props.sort;
  function sortBy(key: string) {
    const next = nextSort(sort, key);
    setOwnSort(next);
    props.onSortChange?.(next);
    scrollToTop();
  }
  function scrollToTop() {
    if (box.current) box.current.scrollTop = 0;
  }

  const rows = useStableList(props.rows);
  const sortValue = columns.find(column => column.key === sort?.key)?.sortValue;
  const sortValues = useStableList(sortValue ? rows.map(sortValue) : []);
  const groupNames = useStableList(groupBy ? rows.map(groupBy) : UNGROUPED);
  const dir = sortValue && sort ? sort.dir : null;
  const grouped = groupBy !== undefined;
  const ordered = useMemo(() => {
    const order = (some: readonly Row[], values: typeof sortValues) => (dir ? orderByValues(some, values, dir) : some);
    if (!grouped) return [{ name: null, rows: order(rows, sortValues) }];
    const valuesOf = groupRows(sortValues, groupNames);
    return [...groupRows(rows, groupNames)].map(([name, some]) => ({ name, rows: order(some, valuesOf.get(name) ?? []) }));
  }, [rows, sortValues, dir, grouped, groupNames]);

  const canFold = grouped && onToggleGroup !== undefined;
  const groups: RowGroup<Row>[] = ordered.map(group => ({
    ...group,
    folded: canFold && group.name !== null && (props.collapsed?.has(group.name) ?? false),
  }));
  const openRows = groups.filter(group => !group.folded).flatMap(group => group.rows);
  const selectedAt = selectedKey === null ? -1 : openRows.findIndex(row => rowKey(row) === selectedKey);
  const paging = useTablePaging({
    resetKey: props.resetKey,
    sortId: sort ? `${sort.dir} ${sort.key}` : '',
    grouped,
    selectedKey,
    selectedAt,
    pageSize,
    total: openRows.length,
  });

  const onPage = Math.min(paging.size, openRows.length);
  // All rows down to the selected one must be drawn. While a row is being edited, all rows of the page must be drawn.
  const needed = edit ? onPage : selectedAt + 1;
  const { count, blank } = useGradualRows<HTMLDivElement>(onPage, ROW_HEIGHT, needed, UNASKED_ROWS);
  const left = onPage - count;

  const phase = useLoadPhase(loading !== false);
  const lastLoading = useRef<Exclude<TableLoading, false>>({ from: 'computer' });
  if (loading) lastLoading.current = loading;
  const waiting = phase !== 'idle';

  function goTo(page: number) {
    paging.goTo(page);
    scrollToTop();
  }

  const plan = planColumnsHiddenWhenNarrow(columns, actions !== undefined || edit !== undefined);
  const head = useHeadLift(box, fill);
  const heading = classes(
    'border-b px-2 py-1.5 align-bottom text-small font-semibold text-muted',
    plain ? (surface === 'paper' ? 'bg-paper' : 'bg-sheet') : 'bg-ground',
  );

  let shownRows = 0;
  const drawRow = (row: Row) => {
    const key = rowKey(row);
    const stripe = shownRows++ % 2 === 1 && !plain ? 'bg-stripe' : '';
    if (edit && edit.key === key) return <EditRow key={key} edit={edit} row={row} plan={plan} />;
    const name = props.rowLabel?.(row);
    const detail = rowDetail?.(row);
    return (
      <Fragment key={key}>
        <DataRow
          row={row}
          plan={plan}
          id={props.rowId?.(row)}
          label={name}
          selected={selectedKey === null ? undefined : key === selectedKey}
          ground={bandRows ? 'bg-sheet' : stripe}
          actions={actions?.(row)}
          onOpen={onRowOpen}
        />
        {detail !== null && detail !== undefined && detail !== false && (
          <tr aria-label={name && `${name} details`} className={classes('group/row', bandRows ? 'bg-paper' : stripe)}>
            <WholeRowCell spans={plan.spans} className="border-t-0 pt-0">
              {detail}
            </WholeRowCell>
          </tr>
        )}
      </Fragment>
    );
  };
  const drawBand = ({ name, rows: all, folded }: RowGroup<Row>) =>
    name !== null && (
      <tr aria-label={props.groupRowLabel?.(name)} className="group/row">
        <WholeRowCell spans={plan.spans} className={classes('bg-hover text-small font-semibold text-ink', bandRows && 'pt-4')}>
          {canFold ? (
            <button type="button" aria-expanded={!folded} onClick={() => onToggleGroup(name)} className="font-semibold">
              <span aria-hidden="true">{folded ? '▸' : '▾'}</span> {groupLabel(name, all.length)}
            </button>
          ) : (
            groupLabel(name, all.length)
          )}
        </WholeRowCell>
      </tr>
    );
  const newRow = edit?.key === null ? edit : null;
  const headings = 1 + Number(totals !== undefined) + Number(newRow !== null) + (grouped ? groups.length : 0);

  return (
    <div className={classes('@container flex min-w-0 flex-col gap-2', fill && 'h-full min-h-0')}>
      <div
        ref={box}
        className={classes(
          'rounded-sheet border',
          surface === 'paper' ? 'bg-paper' : 'bg-sheet',
          fill ? 'min-h-0 flex-1 overflow-x-hidden overflow-y-auto' : 'overflow-clip',
        )}
      >
        <table
          aria-label={label}
          aria-busy={waiting || undefined}
          // The number of all rows, which is needed only if some rows aren't drawn yet. With `rowDetail` it is unknown (−1),
          // because a row may or may not have a second row with details.
          aria-rowcount={left === 0 ? undefined : rowDetail ? -1 : headings + onPage}
          // If the table fills the box around it, `-mb-px` hides the table's bottom border, because the box has its own.
          className="-mb-px w-full table-fixed border-separate border-spacing-0 border-b text-body"
        >
          <thead {...head} className="sticky top-0 z-1">
            <tr>
              {plan.columns.map(column => (
                <HeadingCell key={column.key} column={column} sort={sort} onSort={sortBy} look={heading} />
              ))}
              {plan.hasActions && (
                <th
                  scope="col"
                  style={props.actionsWidth === undefined ? undefined : { width: props.actionsWidth }}
                  className={classes(heading, 'w-32 text-end @max-[80rem]:w-20')}
                >
                  Actions
                </th>
              )}
            </tr>
          </thead>
          {waiting ? (
            <tbody>
              {phase !== 'quiet' && <LoadingRows plan={plan} />}
              {phase === 'slow' && (
                <tr className="group/row">
                  <WholeRowCell spans={plan.spans}>
                    <LoadSlow {...lastLoading.current} />
                  </WholeRowCell>
                </tr>
              )}
            </tbody>
          ) : (
            <tbody>
              {totals && <TotalsRow totals={totals} plan={plan} />}
              {newRow && <EditRow edit={newRow} row={null} plan={plan} />}
              {rows.length === 0 && !newRow && (
                <tr className="group/row">
                  <WholeRowCell spans={plan.spans} className="py-4 text-muted">
                    {empty}
                  </WholeRowCell>
                </tr>
              )}
              {groupsOnPage(groups, paging.page, paging.lastPage, left > 0 ? count : paging.size).map(({ group, rows: some }) => (
                <Fragment key={group.name}>
                  {drawBand(group)}
                  {some.map(drawRow)}
                </Fragment>
              ))}
            </tbody>
          )}
        </table>
        {left > 0 && <div ref={blank} style={{ height: left * ROW_HEIGHT, overflowAnchor: 'none' }} />}
        {/* An anchor for the scroll position. If the user has scrolled to the end, the browser keeps this element in place
            while new rows change the height above it. */}
        {onPage > UNASKED_ROWS && <div aria-hidden="true" className="-mt-px h-px" />}
        {onEndReached && <EndMark box={fill ? box : null} onReached={onEndReached} />}
      </div>
      {!waiting && paging.lastPage > 0 && <Pager {...paging} goTo={goTo} total={openRows.length} />}
    </div>
  );
}

type PagerProps = { page: number; lastPage: number; total: number; goTo: (page: number) => void };

function Pager({ page, lastPage, total, goTo }: PagerProps) {
  return (
    <div className="flex shrink-0 items-center justify-end gap-2 text-small text-muted tabular-nums">
      <span role="status">
        Page {page + 1} of {lastPage + 1} · {total} {total === 1 ? 'row' : 'rows'}
      </span>
      <Button size="sm" aria-label="Previous page" disabled={page === 0} onClick={() => goTo(page - 1)}>
        <span aria-hidden="true" className="text-title leading-none">
          ‹
        </span>
      </Button>
      <Button size="sm" aria-label="Next page" disabled={page === lastPage} onClick={() => goTo(page + 1)}>
        <span aria-hidden="true" className="text-title leading-none">
          ›
        </span>
      </Button>
    </div>
  );
}

/**
 * The CSS `top` that was last measured for the sticky heading of a table. The next table starts with this value, so that the
 * browser usually needn't calculate the layout twice.
 */
let latestLift = '';

/**
 * Keeps the table's heading at the top edge while the page scrolls. With `top: 0`, the heading would stay below the page's
 * padding, and rows would be visible above it. So `top` is negative. If `fill` is true, the table itself scrolls, and `top` stays
 * 0.
 */
function useHeadLift(box: React.RefObject<HTMLElement | null>, fill: boolean): React.ComponentProps<'thead'> {
  const head = useRef<HTMLTableSectionElement>(null);
  const [lift] = useState(fill ? '' : latestLift);
  useEffect(() => {
    if (!box.current || fill) return;
    // A ResizeObserver runs after the browser's own layout. Reading the padding earlier would force a second layout.
    const observer = new ResizeObserver(() => {
      let holder = box.current?.parentElement ?? null;
      while (holder && !/auto|scroll/.test(getComputedStyle(holder).overflowY)) holder = holder.parentElement;
      latestLift = holder ? `-${getComputedStyle(holder).paddingTop}` : '';
      if (head.current && head.current.style.top !== latestLift) head.current.style.top = latestLift;
    });
    observer.observe(box.current);
    return () => observer.disconnect();
  }, [box, fill]);
  return { ref: head, style: { top: lift } };
}

/** Calls `onReached` when the end of the table is within 200 px of the visible area. */
function EndMark({ box, onReached }: { box: React.RefObject<HTMLElement | null> | null; onReached: () => void }) {
  const mark = useRef<HTMLDivElement>(null);
  const tellReached = useEffectEvent(onReached);
  useEffect(() => {
    if (!mark.current || !('IntersectionObserver' in window)) return;
    const margin = '0px 0px 200px 0px';
    const observer = new IntersectionObserver(entries => entries.at(-1)?.isIntersecting && tellReached(), {
      root: box?.current ?? null,
      rootMargin: margin,
      scrollMargin: margin,
    });
    observer.observe(mark.current);
    return () => observer.disconnect();
  }, [box]);
  return <div ref={mark} aria-hidden="true" className="h-px" />;
}
