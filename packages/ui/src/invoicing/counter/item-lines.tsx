/*
 * Shows the lines of an invoice as a table with their total below, and keeps no copy of them:
 * lines, prices and details come in as props, and a removal or a change of priority goes out
 * through callbacks. `lineKey` ties each line to its price, its details, its row and the key that
 * the callbacks receive. The table turns prices into text before it hands them to a row, while the
 * row picks its own marks, tubes and dashes for what isn't known. Moving between rows by keyboard
 * uses the DOM, not React state, so it depends on the order of the buttons in a row.
 */
import type { Fasting, Priority } from '@orvane/contracts';
import { classes, IconButton, Pill, Table, Td, Th } from '@orvane/ui-kit';
import { type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react';
import { RemoveIcon } from '../../look/action-icons.tsx';
import { amountsWidth } from '../../look/amounts-width.ts';
import { count } from '../../words/count.ts';
import { formatRupees } from '../../words/money-text.ts';
import { formatReadyAt, formatReadyShort } from '../../words/time-text.ts';
import { type CounterLine, type LineDetails, lineKey } from './counter-lines.ts';

const PRIORITY_NAME: Readonly<Record<Priority, string>> = { routine: 'Routine', urgent: 'Urgent', stat: 'STAT' };
/**
 * The priorities form a ring, so one button reaches them all: from routine, three presses give
 * urgent, stat and routine again.
 */
const NEXT_PRIORITY: Readonly<Record<Priority, Priority>> = { routine: 'urgent', urgent: 'stat', stat: 'routine' };

export type ItemLinesProps = {
  /**
   * No two lines may share a `lineKey`, or their rows would clash. `ItemEntry` refuses an item
   * that is already on the invoice. The order here is the order shown, and the first line gets the
   * tab stop.
   */
  lines: readonly CounterLine[];
  /** The latest price of each invoice line, by `lineKey`. */
  prices: ReadonlyMap<string, number>;
  /**
   * Also by `lineKey`. A line without an entry still appears, with dashes for its tube and time.
   */
  details: ReadonlyMap<string, LineDetails>;
  timeZone: string;
  onRemove: (key: string) => void;
  /**
   * Receives the priority to change to, not the one that was pressed.
   */
  onPriority: (key: string, priority: Priority) => void;
  /** Shown after the number of tests. */
  footNote?: ReactNode;
};

/** The tests and packages on the invoice, with their total. */
export function ItemLines({ lines, prices, details, timeZone, onRemove, onPriority, footNote }: ItemLinesProps) {
  // Without an entry in `prices`, the price found with the item counts. `??` lets a price of 0
  // stand. The column width, the rows and the total all use this function, so they can't disagree.
  const priceOf = ({ item }: CounterLine) => prices.get(lineKey(item)) ?? item.pricePaise;
  // Taken once per render, so that all rows word their times against the same moment.
  const now = new Date();
  // An empty table is only hidden from sight, so screen readers still find it. The total is left
  // out.
  const isEmpty = lines.length === 0;
  return (
    <>
      {isEmpty && <p className="py-2 text-muted">No tests yet</p>}
      <div className={classes('@container min-h-0', isEmpty ? 'sr-only' : 'overflow-y-auto rounded-sheet border bg-paper')}>
        <Table aria-label="Tests and packages on this invoice" className="table-fixed border-separate! border-spacing-0">
          <thead className="sticky top-0 z-1 bg-ground">
            <tr>
              <Th className="w-18">Code</Th>
              <Th>Test</Th>
              <Th className={`w-32 ${WIDE}`}>Tube</Th>
              <Th className={`w-26 ${WIDE}`}>Ready by</Th>
              <Th style={{ width: amountsWidth(lines.map(line => formatRupees(priceOf(line)))) }} className="text-end">
                Price
              </Th>
              <Th className="w-11">
                <span className="sr-only">Actions</span>
              </Th>
            </tr>
          </thead>
          <tbody>
            {lines.map((line, index) => {
              // A key by item, not by position, keeps the other rows mounted when one is removed.
              // `Line` scrolls into view on mount, so only a new line does that.
              const key = lineKey(line.item);
              return (
                <Line
                  key={key}
                  line={line}
                  isTabStop={index === 0}
                  price={formatRupees(priceOf(line))}
                  details={details.get(key)}
                  readyText={instant => ({
                    short: formatReadyShort(instant, now, timeZone),
                    whole: formatReadyAt(instant, now, timeZone),
                  })}
                  onRemove={() => onRemove(key)}
                  onNextPriority={() => onPriority(key, NEXT_PRIORITY[line.priority])}
                />
              );
            })}
          </tbody>
        </Table>
      </div>
      {!isEmpty && (
        <div role="group" aria-label="Tests total" className="flex items-baseline gap-3 px-2 text-small">
          <span className="min-w-0 flex-1 text-muted">
            {count(lines.length, 'test', 'tests')}
            {footNote && <> · {footNote}</>}
          </span>
          <span className="font-mono text-body font-semibold tabular-nums">
            {formatRupees(lines.reduce((sum, line) => sum + priceOf(line), 0))}
          </span>
        </div>
      )}
    </>
  );
}

/** The CSS class of columns that are hidden in a narrow table. The line below the table summarises their content. */
const WIDE = '@max-[30rem]:hidden';

type LineProps = {
  line: CounterLine;
  /**
   * True for the only line that can be reached with Tab, so that the user gets to the payment quickly. The arrow keys move to the
   * other lines.
   */
  isTabStop: boolean;
  price: string;
  details: LineDetails | undefined;
  readyText: (instant: string) => { short: string; whole: string };
  onRemove: () => void;
  onNextPriority: () => void;
};

function Line({ line: { item, priority }, isTabStop, price, details, readyText, onRemove, onNextPriority }: LineProps) {
  const row = useRef<HTMLTableRowElement>(null);
  // A new line is added at the end, which may be out of view in a long list.
  useEffect(() => {
    // With `nearest`, a row that is already fully in view doesn't move the list.
    row.current?.scrollIntoView({ block: 'nearest' });
  }, []);

  const { shortCode, name, kind, fasting, preparation } = item;
  const ready = details?.readyAt ? readyText(details.readyAt) : undefined;
  // The cell shortens these and the tooltip keeps them whole: “Whole blood (EDTA)” and “Serum”
  // show as “EDTA + Serum”.
  const samples = details?.sampleTypes ?? [];
  // Fasting comes before other preparation, whose text is then only in the tooltip. For `none` the
  // lookup gives null, so `??` goes on to the preparation, and blank text there gives no mark.
  const preparationMark = (fasting && FASTING_MARK[fasting]) ?? (preparation.trim() && 'Preparation');
  function act(event: KeyboardEvent) {
    // The handler sits on the row, so Delete works from either of its buttons.
    if (event.key === 'Delete') onRemove();
    else if (event.key === 'ArrowDown') focusLine(row.current?.nextElementSibling);
    else if (event.key === 'ArrowUp') focusLine(row.current?.previousElementSibling);
    else return;
    // Keeps the arrows from also scrolling the list. Other keys have returned by now, so Enter
    // still presses the button.
    event.preventDefault();
  }
  return (
    <tr ref={row} onKeyDown={act} className="group/line">
      <Td className="font-mono font-semibold wrap-anywhere">{shortCode}</Td>
      <Td className="relative wrap-anywhere">
        {name}
        {kind === 'package' && ' (package)'}{' '}
        <button
          type="button"
          tabIndex={isTabStop ? 0 : -1}
          aria-label={`${shortCode} priority: ${PRIORITY_NAME[priority]}`}
          title="Click or Enter changes it; Delete removes the line."
          data-by-heart=""
          onClick={onNextPriority}
          className={classes('rounded-tag border px-1.5 text-tiny font-semibold', PRIORITY_LOOK[priority])}
        >
          {PRIORITY_NAME[priority]}
        </button>{' '}
        {preparationMark && (
          <span title={preparation || undefined}>
            <Pill tone="soon">{preparationMark}</Pill>
          </span>
        )}{' '}
        {details?.includedIn && <Pill tone="soon">In {details.includedIn} already</Pill>}
      </Td>
      <Td title={samples.join(', ') || undefined} className={`text-small wrap-anywhere ${WIDE}`}>
        {samples.map(tubeText).join(' + ') || '—'}
      </Td>
      <Td title={ready?.whole} className={WIDE}>
        {ready?.short ?? '—'}
      </Td>
      <Td end nowrap className="font-mono tabular-nums">
        {price}
      </Td>
      <Td end className="px-1!">
        <IconButton
          icon={<RemoveIcon />}
          label="Remove"
          name={`Remove ${shortCode}`}
          collapse="always"
          variant="text"
          tabIndex={-1}
          onClick={onRemove}
        />
      </Td>
    </tr>
  );
}

/**
 * The first button in a row is the one for the priority; a button placed before it would take the
 * focus instead. Beyond the first or last row there is no sibling, so the focus stays.
 */
const focusLine = (row: Element | null | undefined) => row?.querySelector('button')?.focus();

/**
 * "Routine" only appears while the line is hovered or focused. The label then covers a part of the line, so no space is kept free
 * for it.
 */
const PRIORITY_LOOK: Readonly<Record<Priority, string>> = {
  routine:
    'absolute top-1.5 right-0 bg-paper text-muted opacity-0 group-focus-within/line:opacity-100 group-hover/line:opacity-100',
  urgent: 'border-accent text-accent',
  stat: 'border-accent-fill bg-accent-fill text-on-fill',
};

/**
 * `none` must be null, not an empty string, or `??` in `Line` would stop there and hide the
 * “Preparation” mark.
 */
const FASTING_MARK: Readonly<Record<Fasting, string | null>> = {
  required: 'Fasting',
  preferred: 'Fasting preferred',
  none: null,
};

/** The tube of a sample type: "EDTA" for "Whole blood (EDTA)". */
const tubeText = (sampleType: string) => /\(([^()]+)\)$/.exec(sampleType)?.[1] ?? sampleType;
