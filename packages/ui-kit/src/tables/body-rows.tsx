import type { KeyboardEvent, MouseEvent, ReactNode } from 'react';
import { isLongFigure } from '../marks/fit-number-font-size.ts';
import { classes } from '../theme/classes.ts';
import { PlaceholderBar } from '../waits/record-placeholder.tsx';
import type { ColumnPlan, TableColumn, TableEditRow, TableTotals } from './columns.ts';
import { ALIGN, TINTS } from './heading-cell.tsx';

// Cells are aligned at the top, so that in a row of several lines each value is on the same line as its label.
const CELL = 'border-t px-2 py-1.5 align-top group-first/row:border-t-0';
const ACTIONS = 'border-t px-2 py-0.5 text-end align-top whitespace-nowrap group-first/row:border-t-0';

/** A cell that spans the whole row. It is drawn once for each possible number of visible columns, and CSS shows the right one. */
export function WholeRowCell({
  spans,
  className,
  children,
}: Pick<ColumnPlan<never>, 'spans'> & { className?: string; children: ReactNode }) {
  return spans.map(({ span, shows }) => (
    <td key={span} colSpan={span} className={classes(CELL, shows, className)}>
      {children}
    </td>
  ));
}

function tintOf<Row>(column: TableColumn<Row>, row: Row): string | undefined {
  const tint = typeof column.tint === 'function' ? column.tint(row) : column.tint;
  return tint ? TINTS[tint] : undefined;
}

function titleOf<Row>(column: TableColumn<Row>, row: Row, content: ReactNode): string | undefined {
  if (column.noTitle) return undefined;
  if (column.text) return column.text(row);
  return typeof content === 'string' || typeof content === 'number' ? String(content) : undefined;
}

type DataRowProps<Row> = {
  row: Row;
  plan: ColumnPlan<Row>;
  id: string | undefined;
  label: string | undefined;
  /**
   * Whether this row is selected. Undefined if no row of the table is selected, so that screen readers don't call every row "not
   * selected".
   */
  selected: boolean | undefined;
  ground: string;
  actions: ReactNode;
  onOpen: ((row: Row) => void) | undefined;
};

export function DataRow<Row>({ row, plan, id, label, selected, ground, actions, onOpen }: DataRowProps<Row>) {
  const opening = onOpen && {
    tabIndex: 0,
    onClick(event: MouseEvent<HTMLTableRowElement>) {
      if (!isClickOnRow(event)) return;
      onOpen(row);
    },
    onKeyDown(event: KeyboardEvent<HTMLTableRowElement>) {
      if (event.key !== 'Enter' || event.target !== event.currentTarget) return;
      // Without this, Enter would also press the button that gets the focus in the opened record.
      event.preventDefault();
      onOpen(row);
    },
  };
  return (
    <tr
      {...opening}
      id={id}
      aria-label={label}
      aria-selected={selected}
      className={classes(
        'group/row',
        selected ? 'bg-accent-tint' : ground,
        onOpen && 'cursor-pointer focus-visible:-outline-offset-2',
        onOpen && !selected && 'hover:bg-hover',
      )}
    >
      {plan.columns.map((column, index) => {
        const content = column.cell(row);
        const title = titleOf(column, row, content);
        const end = column.align === 'end';
        return (
          <td
            key={column.key}
            title={title}
            className={classes(
              CELL,
              column.hides,
              ALIGN[column.align ?? 'start'],
              column.wrap ? 'wrap-anywhere' : end ? 'whitespace-nowrap' : 'truncate',
              !selected && tintOf(column, row),
              selected && index === 0 && 'shadow-[inset_3px_0_0_var(--color-accent)]',
            )}
          >
            {end && !column.wrap ? (
              <Uncut text={title} isTight={column.isTight}>
                {content}
              </Uncut>
            ) : (
              content
            )}
          </td>
        );
      })}
      {plan.hasActions && <td className={ACTIONS}>{actions}</td>}
    </tr>
  );
}

/**
 * A number that is too wide for its column extends to the left. If it were cut off on the right, it would look like a smaller
 * number. In a narrow table or a tight column, a long number also gets a smaller font.
 */
function Uncut({ text, isTight, children }: { text: string | undefined; isTight: boolean | undefined; children: ReactNode }) {
  const containerClass = isTight ? '@container' : '@max-[56rem]:@container';
  return (
    <span className={classes('flex justify-end', (!text || isLongFigure(text)) && containerClass)}>
      <span>{children}</span>
    </span>
  );
}

const CONTROLS = 'button, a, input, select, textarea, label, [role="button"], dialog, [popover]';

/** Whether a click was meant for the row itself, and not for a control in it or for selecting text. */
function isClickOnRow({ target, currentTarget: row }: MouseEvent<HTMLTableRowElement>): boolean {
  // React also reports clicks in a dialog that was opened from the row, though the dialog is elsewhere in the page.
  if (!(target instanceof Element) || !row.contains(target)) return false;
  const control = target.closest(CONTROLS);
  if (control && row.contains(control)) return false;
  return window.getSelection()?.isCollapsed ?? true;
}

export function EditRow<Row>({ edit, row, plan }: { edit: TableEditRow; row: Row | null; plan: ColumnPlan<Row> }) {
  function handleKey(event: KeyboardEvent<HTMLTableRowElement>) {
    const { target } = event;
    if (!(target instanceof Element) || !event.currentTarget.contains(target)) return;
    if (event.nativeEvent.isComposing || event.defaultPrevented) return;
    if (event.key === 'Escape') {
      event.preventDefault();
      event.stopPropagation();
      edit.onCancel();
    }
    if (event.key === 'Enter' && !target.closest('button, textarea, a')) {
      event.preventDefault();
      edit.onSave();
    }
  }
  return (
    <tr aria-label={edit.label} onKeyDown={handleKey} className="group/row bg-accent-tint">
      {plan.columns.map((column, index) => (
        <td
          key={column.key}
          // Extra padding aligns plain text with the text inside the input fields beside it.
          className={classes(CELL, !(column.key in edit.cells) && 'pt-3', column.hides, ALIGN[column.align ?? 'start'])}
        >
          {edit.cells[column.key] ?? (row === null ? null : column.cell(row))}
          {index === 0 && edit.problem && (
            <p role="alert" className="mt-1 text-start text-small font-semibold wrap-anywhere whitespace-normal text-warn">
              {edit.problem}
            </p>
          )}
        </td>
      ))}
      <td className={classes(ACTIONS, 'pt-2')}>{edit.actions}</td>
    </tr>
  );
}

export function TotalsRow<Row>({ totals, plan }: { totals: TableTotals; plan: ColumnPlan<Row> }) {
  return (
    <tr aria-label={totals.label} className="group/row font-bold">
      {plan.columns.map((column, index) => {
        const content = totals.cells[column.key] ?? (index === 0 ? totals.label : null);
        return (
          <td
            key={column.key}
            className={classes(
              CELL,
              'border-b whitespace-nowrap',
              column.hides,
              ALIGN[column.align ?? 'start'],
              typeof column.tint === 'string' && TINTS[column.tint],
            )}
          >
            {column.align === 'end' ? (
              // Totals are often too long for their cell. With `@container`, CSS can measure the cell and shrink the number. This
              // would be slow in every row, but there is only one row with totals.
              <span className="@container flex justify-end">
                <span>{content}</span>
              </span>
            ) : (
              content
            )}
          </td>
        );
      })}
      {plan.hasActions && <td className={classes(ACTIONS, 'border-b')} />}
    </tr>
  );
}

const WAITING_ROWS = 5;
const BAR_WIDTHS = ['62%', '48%', '70%', '54%', '66%'];

/** Grey bars in place of the rows that are still being loaded. */
export function LoadingRows<Row>({ plan }: { plan: ColumnPlan<Row> }) {
  return Array.from({ length: WAITING_ROWS }, (_, row) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: These rows are all alike, and their number never changes.
    <tr key={row} className="group/row animate-pulse motion-reduce:animate-none">
      {plan.columns.map((column, index) => (
        <td key={column.key} className={classes(CELL, column.hides)}>
          <span className={classes('flex h-5 items-center', column.align === 'end' && 'justify-end')}>
            <PlaceholderBar width={BAR_WIDTHS[(row + index) % BAR_WIDTHS.length] ?? ''} />
          </span>
        </td>
      ))}
      {plan.hasActions && <td className={ACTIONS} />}
    </tr>
  ));
}
