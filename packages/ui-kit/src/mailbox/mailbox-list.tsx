import {
  type KeyboardEvent as ReactKeyboardEvent,
  type ReactNode,
  type Ref,
  useCallback,
  useContext,
  useEffect,
  useImperativeHandle,
  useRef,
} from 'react';
import { flushSync } from 'react-dom';
import { isFieldChangedByTyping } from '../presses/boxes.ts';
import { isFocusLost } from '../presses/focus-lost.ts';
import { LOOKS_UP_MS, REACTS_MS, UNSEEN_MS } from '../presses/notice.ts';
import { allowTypingOnceSeen, ignoreTypingAfterNothingOpened } from '../presses/openings.ts';
import { useMsSinceUnexpectedChange } from '../presses/use-ms-since-unexpected-change.ts';
import { leadsAlong } from '../presses/which-key.ts';
import { useGradualRows } from '../waits/drawn-rows.ts';
import { useLatest } from '../waits/use-latest.ts';
import { arrange, type MailboxItem } from './arrange.ts';
import { MailboxRow } from './mailbox-row.tsx';
import { KeptRow } from './own-row.ts';
import { ignoreMistakenRowInput } from './refused-presses.ts';
import { SteadyRows, showInList } from './steady-rows.ts';
import { MailboxSearch } from './use-hidden-record.ts';
import { findSearchBox, focusSearch, hasModifier, useKeysOutsideList } from './use-keys-outside-list.ts';
import { useNearRows } from './use-near-rows.ts';
import { useStableRows } from './use-stable-rows.ts';

export type MailboxHandle = {
  /**
   * Focuses the row `id`, or the open row if no `id` is given. If that row is missing, another row or the search box may get the
   * focus. But if the row `id` is missing and a control has the focus, the control keeps it.
   */
  focusList: (id?: string) => void;
};

export type MailboxListProps = {
  label: string;
  items: readonly MailboxItem[];
  /**
   * Change this value when the search, the filter or the sort order changes. If the value stays the same, the rows keep their old
   * places while the user works.
   */
  view?: unknown;
  selected: string | null;
  /** If `how` is "keys" (an arrow key, Home or End), leave the focus in the list. Enter counts as "pointer". */
  onSelect: (id: string, how: 'pointer' | 'keys') => void;
  /** Called for Enter on the row that is already open. Without this function, Enter selects the row again, like a click. */
  onEnter?: () => void;
  /** Shown if there are no rows, except those of new records. */
  empty?: ReactNode;
  folded?: readonly string[];
  /** Called when the user folds or unfolds a group. Without this function, headings are plain text and no group is folded. */
  onFold?: ((heading: string) => void) | undefined;
  handle?: Ref<MailboxHandle>;
};

const ROW_HEIGHT = 55;
const NONE: readonly never[] = [];

export function MailboxList(props: MailboxListProps) {
  const { label, items, view, selected, onSelect, onEnter, empty, onFold, handle } = props;
  const list = useRef<HTMLUListElement>(null);
  const folded = onFold ? (props.folded ?? NONE) : NONE;
  const { rows, gone, moved, heldAt } = useStableRows({ list, items, view, selected, folded });
  const groups = arrange(rows).map(group => ({
    ...group,
    folded: group.heading !== undefined && folded.includes(group.heading),
  }));
  const counted = Map.groupBy(items, ({ heading }) => heading);
  const drawnRows = groups.filter(group => !group.folded).flatMap(group => group.items);
  const drawn = drawnRows.map(({ id }) => id);
  const selectedDrawn = selected !== null && drawn.includes(selected);
  const { last } = useContext(KeptRow);
  const { noteOutcome, hasOpenedNobody } = useContext(MailboxSearch);
  // After Enter in the search box has opened nobody, arrow keys start from the first row.
  const ownId = selectedDrawn || hasOpenedNobody ? selected : last();
  const ownAt = drawn.indexOf(ownId ?? '');
  /** The row that is open or was open last. Arrow keys pressed outside the list start from this row. */
  const ownRow = drawn[ownAt];
  const { count, drawAll, blank } = useGradualRows<HTMLLIElement>(drawn.length, ROW_HEIGHT, ownAt + 1);
  const { from, to } = useNearRows(list, ROW_HEIGHT);
  const near = new Set(drawn.slice(from, to));
  const held = new Set(drawn.slice(0, count));
  const takes = (id: string) => id === selected || !gone.has(id);
  const first = drawn.find(takes);
  // Tab reaches only this row of the list. Undefined if no row is enabled.
  const tabStop = first && (ownRow ?? first);

  const rowButton = (id: string | undefined) =>
    [...(list.current?.querySelectorAll<HTMLElement>('[data-row]') ?? [])].find(row => row.dataset.row === id);

  function press(id: string, byKey: boolean) {
    if (byKey && id === selected && onEnter) onEnter();
    else onSelect(id, 'pointer');
  }
  const latestPress = useLatest(press);
  const pressRow = useCallback((id: string, byKey: boolean) => latestPress.current(id, byKey), [latestPress]);

  // Scrolls to the selected row only in the next frame. Scrolling forces the browser to lay out the page, which would delay the
  // request for the opened record.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `rowButton` does the same in every render.
  useEffect(() => {
    if (!selectedDrawn) return;
    const frame = requestAnimationFrame(() => showInList(rowButton(selected), list.current));
    return () => cancelAnimationFrame(frame);
  }, [selected, selectedDrawn]);

  // If the open record isn't in the list, another row gets the focus. This is the id of that row. The row isn't open yet, so the
  // next ↓ opens it, and not the row below.
  const standIn = useRef<string | undefined>(undefined);
  /** Maps the id of a row to the heading that its group had when the user last folded or unfolded the group. */
  const headingsWhenFolded = useRef(new Map<string, string>());
  /**
   * Whether the open record has no row because the user has folded its group. False if the record has moved to a folded group, for
   * example because its report was handed over.
   */
  function isOwnRowFoldedByUser(): boolean {
    const own = rows.find(({ id }) => id === (selected ?? ownId));
    return ownRow === undefined && own !== undefined && headingsWhenFolded.current.get(own.id) === own.heading;
  }

  /** The rows that the user has opened since the list appeared. The user knows which of these rows are finished. */
  const openedRows = useRef(new Set<string>());
  useEffect(() => {
    if (selected !== null) openedRows.current.add(selected);
  }, [selected]);
  /** When ↑ or ↓ last failed to open the row that the user expected, or may have failed, in ms since the page was loaded. */
  const arrowFailedAt = useRef(Number.NEGATIVE_INFINITY);
  function ignoreTypingAfterFailedArrow() {
    arrowFailedAt.current = performance.now();
    ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
  }

  useImperativeHandle(handle, () => ({
    focusList(id) {
      const search = findSearchBox(list.current);
      const isInSearch = search != null && search === document.activeElement;
      // If the user is already typing the next search, the focus stays in the search box.
      if (isInSearch && search.value.trim() !== '' && !isEntered.current) return;
      if (id !== undefined && !rowButton(id) && !isFocusLost()) return;
      const row = rowButton(id) ?? rowButton(tabStop);
      if (row) {
        const isInList = id === undefined && list.current?.contains(document.activeElement) === true;
        row.focus({ preventScroll: true });
        showInList(row, list.current);
        // After a search, or if Esc was pressed in the list itself, the user probably wants to go on with the record that was
        // open. The same is true if the user has folded its group. Its row is missing then, and Enter would open another record.
        // A new search or filter can hide the row too.
        const isFiltered = selected !== null && !rows.some(({ id }) => id === selected);
        const expectsOwnRow = isInSearch || isInList || isFiltered || isOwnRowFoldedByUser();
        const lacksOwnRow = expectsOwnRow && ownId !== null && ownRow === undefined;
        // If an arrow key has just failed to open the expected row, a user who then presses Esc probably hasn't noticed this.
        const hasArrowJustFailed = performance.now() - arrowFailedAt.current < LOOKS_UP_MS;
        if (lacksOwnRow || hasArrowJustFailed) ignoreTypingAfterNothingOpened(LOOKS_UP_MS);
      } else focusSearch(list.current);
      if (selected !== null && !selectedDrawn) standIn.current = tabStop;
    },
  }));

  /**
   * Selects another one of `ids` if the pressed key is ↑, ↓, Home or End. ↑ and ↓ start from the row `focused`. Returns false for
   * other keys, and if there are no rows.
   */
  function moveFrom(
    focused: string | undefined,
    event: Pick<KeyboardEvent, 'key' | 'preventDefault'>,
    ids: readonly string[] = drawn,
  ): boolean {
    const at = focused === undefined ? -1 : ids.indexOf(focused);
    const isStandIn = focused !== undefined && standIn.current === focused && focused !== selected;
    const steps: Partial<Record<string, (isTarget: typeof takes) => string | undefined>> = {
      ArrowDown: isTarget => (isStandIn ? focused : ids.slice(at + 1).find(isTarget)),
      ArrowUp: isTarget => ids.slice(0, Math.max(at, 1)).findLast(isTarget),
      Home: isTarget => ids.find(isTarget),
      End: isTarget => ids.findLast(isTarget),
    };
    const step = steps[event.key];
    const target = step?.(takes);
    // ↑ and ↓ skip finished rows. If a colleague has finished the next row, the user may not know this, and may type a value that
    // is meant for the skipped row.
    const expected = step?.(id => takes(id) || !openedRows.current.has(id));
    const isAtEnd = target === undefined || (target === focused && !isStandIn);
    // If a search has found only the record that was opened last, the user may still expect the next row of the whole list.
    const isOnlyFound = isAtEnd && ids.length === 1 && ownRow !== undefined && hasLeftSearch(list.current);
    if (leadsAlong(event) && (ids.length === 0 || target !== expected || isOnlyFound)) ignoreTypingAfterFailedArrow();
    if (ids.length === 0 || !step) return false;
    event.preventDefault();
    if (isAtEnd) return true;
    standIn.current = undefined;
    if (!held.has(target)) flushSync(drawAll);
    // Moves the focus before the next record opens. Otherwise, a text box that saves when it loses the focus could save in the
    // wrong record.
    rowButton(target)?.focus();
    onSelect(target, 'keys');
    return true;
  }

  const msSinceFirstFound = useMsSinceUnexpectedChange(drawnRows.find(({ isUnsaved }) => !isUnsaved)?.id);
  /**
   * Handles ↑ and ↓ in a search box with text. They lead to the first row found. After Enter has opened a record, they lead to
   * the rows above and below it.
   */
  function moveFromSearch(event: KeyboardEvent) {
    const isSeen = event.timeStamp - typedAt.current >= UNSEEN_MS && msSinceFirstFound(event) >= REACTS_MS;
    const found = drawnRows.flatMap(({ id, isUnsaved }) => (isUnsaved ? [] : id));
    if (isEntered.current || isSeen) allowTypingOnceSeen(event);
    else {
      // The user can't know yet whose row is the first one.
      ignoreTypingAfterFailedArrow();
      noteOutcome('unseen');
    }
    if (found.length === 0 && findSearchBox(list.current)?.matches('[data-opens-rows]')) noteOutcome('nobody');
    moveFrom(isEntered.current ? ownRow : undefined, event, found);
  }

  function moveSelection(event: ReactKeyboardEvent) {
    if (hasModifier(event) || !(event.target instanceof Element)) return;
    const focused = event.target.closest('li')?.querySelector<HTMLElement>('[data-row]')?.dataset.row;
    if (focused !== undefined && list.current?.contains(event.target)) moveFrom(focused, event);
  }

  // The arrow keys also open another row if no row has the focus, for example right after the screen was opened.
  const { isEntered, typedAt } = useKeysOutsideList(list, (event, place) => {
    if (place === 'search') return moveFromSearch(event);
    // In the open record, Home and End may be meant for the record itself, so they don't open another one. If the user expected
    // that, the text typed next isn't meant for this record, so it is ignored. But in a text box, these keys move the cursor.
    if (place === 'item' && (event.key === 'Home' || event.key === 'End')) {
      if (!isFieldChangedByTyping(event.target)) ignoreTypingAfterFailedArrow();
      return;
    }
    const needsRow = place === 'empty-search' || (place === 'heading' && selected !== null && leadsAlong(event));
    // The open record may have no row, for example because its group is folded. ↑ and ↓ would then open the first row, which
    // the user didn't mean.
    if (needsRow && ownRow === undefined) return;
    // If the user has folded the group of the open record, ↑ and ↓ open nothing. But if the record has only moved to a folded
    // group, they lead into the list.
    if (selected !== null && leadsAlong(event) && isOwnRowFoldedByUser()) return ignoreTypingAfterFailedArrow();
    if (place === 'empty-search') moveFrom(ownRow, event);
    else if (moveFrom(ownRow, event)) {
      if (document.activeElement === event.target) rowButton(tabStop)?.focus();
    } else if (event.key === 'Enter' && selectedDrawn && place === 'around') {
      event.preventDefault();
      rowButton(selected)?.focus();
      press(selected, true);
    }
  });

  return (
    <ul
      ref={list}
      aria-label={label}
      {...ignoreMistakenRowInput(moved)}
      onKeyDown={moveSelection}
      className="min-h-0 flex-1 overflow-x-hidden overflow-y-auto"
    >
      <SteadyRows list={list} drawn={drawnRows} heldAt={heldAt}>
        {groups.flatMap(group => [
          group.heading !== undefined && (
            <HeadingLine
              key={`heading ${group.heading}`}
              heading={group.heading}
              count={counted.get(group.heading)?.length ?? 0}
              folded={group.folded}
              onFold={
                onFold &&
                (heading => {
                  for (const { id } of group.items) headingsWhenFolded.current.set(id, heading);
                  onFold(heading);
                })
              }
            />
          ),
          ...(group.folded ? [] : group.items.filter(({ id }) => held.has(id))).map(item => (
            <MailboxRow
              key={item.id}
              item={item}
              selected={item.id === selected}
              tabStop={item.id === tabStop}
              gone={gone.has(item.id)}
              near={item.id === selected || near.has(item.id)}
              onPress={pressRow}
            />
          )),
        ])}
        {count < drawn.length && <li ref={blank} aria-hidden="true" style={{ height: (drawn.length - count) * ROW_HEIGHT }} />}
        {items.every(({ isUnsaved }) => isUnsaved) && (
          <li data-empty="" className="px-3 py-3 text-small text-muted">
            {empty}
          </li>
        )}
      </SteadyRows>
    </ul>
  );
}

/** Whether the search box contains text, but no longer has the focus. In the box, ↓ is pressed only to reach a found row. */
function hasLeftSearch(list: HTMLElement | null): boolean {
  const search = findSearchBox(list);
  return search != null && search.value.trim() !== '' && search !== document.activeElement;
}

type HeadingLineProps = {
  heading: string;
  count: number;
  folded: boolean;
  onFold: MailboxListProps['onFold'];
};

function HeadingLine({ heading, count, folded, onFold }: HeadingLineProps) {
  const words = `${heading} · ${count}`;
  const look = 'block w-full border-b bg-hover px-3 py-1 text-start text-tiny font-semibold text-muted';
  return (
    <li>
      {onFold ? (
        <button
          type="button"
          aria-expanded={!folded}
          onClick={() => onFold(heading)}
          className={`${look} hover:text-ink focus-visible:-outline-offset-2`}
        >
          <span aria-hidden="true">{folded ? '▸' : '▾'}</span> {words}
        </button>
      ) : (
        <span className={look}>{words}</span>
      )}
    </li>
  );
}
