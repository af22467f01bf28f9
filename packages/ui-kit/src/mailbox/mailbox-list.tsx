import {
  type KeyboardEvent as ReactKeyboardEvent,
  type ReactNode,
  type Ref,
  type RefObject,
  useCallback,
  useContext,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useRef,
} from 'react';
import { flushSync } from 'react-dom';
import { topDialog } from '../dialogs/top-dialog.ts';
import { controlOf, isTypingField } from '../presses/boxes.ts';
import { isFocusLost } from '../presses/focus-lost.ts';
import { isPartOfPress, leadsAlong, letterOf } from '../presses/which-key.ts';
import { classes } from '../theme/classes.ts';
import { useGradualRows } from '../waits/drawn-rows.ts';
import { useLatest } from '../waits/use-latest.ts';
import { arrange, type MailboxItem } from './arrange.ts';
import { MailboxRow } from './mailbox-row.tsx';
import { KeptRow } from './own-row.ts';
import { useIgnoreClicksOnMovedRows } from './refused-presses.ts';
import { SteadyRows, showInList } from './steady-rows.ts';
import { useNearRows } from './use-near-rows.ts';
import { useStableRowOrder } from './use-stable-row-order.ts';

export type MailboxHandle = {
  /**
   * Puts the focus on the row that is open or was last, else on the first, or in the search where no row is left. A given row alone
   * takes it from what has it, so that nobody goes on with another one in its place.
   */
  focusList: (id?: string) => void;
};

export type MailboxListProps = {
  label: string;
  items: readonly MailboxItem[];
  /**
   * What `items` are searched, filtered and ordered by, as any value that differs with it. Until it changes, rows keep their places
   * while people work.
   */
  view?: unknown;
  selected: string | null;
  /** `how` is "keys" for the arrow, Home and End keys, where the focus stays in the list; `label` is the row's. */
  onSelect: (id: string, how: 'pointer' | 'keys', label: string) => void;
  /** Enter on the row that is open already; without it that is a click as any other. */
  onEnter?: () => void;
  empty?: ReactNode;
  folded?: readonly string[];
  /** Without it the headings are plain text, and nothing is folded. */
  onFold?: ((heading: string) => void) | undefined;
  handle?: Ref<MailboxHandle>;
};

const ROW_HEIGHT = 55;
const NONE: readonly never[] = [];

export function MailboxList(props: MailboxListProps) {
  const { label, items, view, selected, onSelect, onEnter, empty, onFold, handle } = props;
  const list = useRef<HTMLUListElement>(null);
  const folded = onFold ? (props.folded ?? NONE) : NONE;
  const { rows, gone, moved, heldAt } = useStableRowOrder({ list, items, view, selected, folded });
  const groups = arrange(rows).map(group => ({
    ...group,
    folded: group.heading !== undefined && folded.includes(group.heading),
  }));
  const counted = Map.groupBy(items, ({ heading }) => heading);
  const drawnRows = groups.filter(group => !group.folded).flatMap(group => group.items);
  const drawn = drawnRows.map(({ id }) => id);
  const selectedDrawn = selected !== null && drawn.includes(selected);
  const { last } = useContext(KeptRow);
  const ownId = selectedDrawn ? selected : last();
  const ownAt = drawn.indexOf(ownId ?? '');
  /** The open one, or the one that was open last: people type on for it, and any other is somebody else's. */
  const ownRow = drawn[ownAt];
  const { count, drawAll, blank } = useGradualRows<HTMLLIElement>(drawn.length, ROW_HEIGHT, ownAt + 1);
  const { from, to } = useNearRows(list, ROW_HEIGHT);
  const near = new Set(drawn.slice(from, to));
  const held = new Set(drawn.slice(0, count));
  const takes = (id: string) => id === selected || !gone.has(id);
  const first = drawn.find(takes);
  // Where all are done, whoever comes next is searched for.
  const tabStop = first && (ownRow ?? first);

  const rowButton = (id: string | undefined) =>
    [...(list.current?.querySelectorAll<HTMLElement>('[data-row]') ?? [])].find(row => row.dataset.row === id);

  const select = (id: string, how: 'pointer' | 'keys') => onSelect(id, how, rows.find(row => row.id === id)?.label ?? '');

  function press(id: string, byKey: boolean) {
    if (byKey && id === selected && onEnter) onEnter();
    else select(id, 'pointer');
  }
  const latestPress = useLatest(press);
  const pressRow = useCallback((id: string, byKey: boolean) => latestPress.current(id, byKey), [latestPress]);

  // With the next frame, since measuring lays the page out: what the row opened is asked for first.
  useEffect(() => {
    if (!selectedDrawn) return;
    const frame = requestAnimationFrame(() => showInList(rowButton(selected), list.current));
    return () => cancelAnimationFrame(frame);
  }, [selected, selectedDrawn]);

  // A row that has the keyboard in place of the open one, which has none here: the next arrow opens it instead of passing it.
  const standIn = useRef<string | undefined>(undefined);

  useImperativeHandle(handle, () => ({
    focusList(id) {
      const search = searchOver(list.current);
      // Whoever types there looks for the next one by now.
      if (search && search === document.activeElement && search.value.trim() !== '' && !isEntered.current) return;
      if (id !== undefined && !rowButton(id) && !isFocusLost()) return;
      const row = rowButton(id) ?? rowButton(tabStop);
      if (row) {
        row.focus({ preventScroll: true });
        showInList(row, list.current);
      } else focusSearch(list.current);
      if (selected !== null && !selectedDrawn) standIn.current = tabStop;
    },
  }));

  /** Answers whether the key is one that moves. */
  function moveFrom(focused: string | undefined, event: Pick<KeyboardEvent, 'key' | 'preventDefault'>): boolean {
    const at = focused === undefined ? -1 : drawn.indexOf(focused);
    const isStandIn = focused !== undefined && standIn.current === focused && focused !== selected;
    const steps: Partial<Record<string, () => string | undefined>> = {
      ArrowDown: () => (isStandIn ? focused : drawn.slice(at + 1).find(takes)),
      ArrowUp: () => drawn.slice(0, Math.max(at, 1)).findLast(takes),
      Home: () => drawn.find(takes),
      End: () => drawn.findLast(takes),
    };
    const step = steps[event.key];
    if (drawn.length === 0 || !step) return false;
    event.preventDefault();
    const target = step();
    if (target === undefined || (target === focused && !isStandIn)) return true;
    standIn.current = undefined;
    if (!held.has(target)) flushSync(drawAll);
    // First, as by a click: what is saved on leaving it belongs to the record before.
    rowButton(target)?.focus();
    select(target, 'keys');
    return true;
  }

  function moveSelection(event: ReactKeyboardEvent) {
    if (isHeld(event) || !(event.target instanceof Element)) return;
    const focused = event.target.closest('li')?.querySelector<HTMLElement>('[data-row]')?.dataset.row;
    if (focused !== undefined && list.current?.contains(event.target)) moveFrom(focused, event);
  }

  /** Only from one's own row, and past no question. */
  function moveFromSearch(event: KeyboardEvent) {
    if (ownRow !== undefined && !showsIn(list.current?.closest('[data-mailbox]'), '[data-question]')) moveFrom(ownRow, event);
  }

  // Who has just come to the screen by the keyboard, or has clicked a row, stands in none of its controls: the keys go on in the list.
  const isEntered = useKeysBeside(list, (event, place) => {
    if (place === 'search') moveFromSearch(event);
    else if (moveFrom(ownRow, event)) {
      if (document.activeElement === event.target) rowButton(tabStop)?.focus();
    } else if (event.key === 'Enter' && selectedDrawn && place === 'around') {
      event.preventDefault();
      rowButton(selected)?.focus();
      press(selected, true);
    }
  });

  const refused = useIgnoreClicksOnMovedRows(
    moved,
    [...gone].filter(id => !takes(id)),
  );
  return (
    <ul
      ref={list}
      aria-label={label}
      {...refused}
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
              onFold={onFold}
              isBlank={group.items.every(({ id, leavesBlank }) => leavesBlank && gone.has(id))}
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
        {items.length === 0 && <li className="px-3 py-3 text-small text-muted">{empty}</li>}
      </SteadyRows>
    </ul>
  );
}

const isHeld = ({ shiftKey, altKey, ctrlKey, metaKey }: Pick<KeyboardEvent, 'shiftKey' | 'altKey' | 'ctrlKey' | 'metaKey'>) =>
  shiftKey || altKey || ctrlKey || metaKey;

/** Where a key was pressed beside the rows: in the emptied search over them, in the open item, or on the area around it all. */
type Place = 'search' | 'item' | 'around';

/**
 * Hears the keys that lead along the list wherever in the mailbox nothing has a use for them, and on the area around it. After a click
 * beside all controls they scroll, as everywhere, until a control has the keyboard. Tells whether Enter or Ctrl+S has ended the typing
 * in a box, and nothing else was typed since, wherever it has led the keyboard.
 */
function useKeysBeside(
  list: RefObject<HTMLElement | null>,
  hear: (event: KeyboardEvent, place: Place) => void,
): RefObject<boolean> {
  const tellKey = useEffectEvent(hear);
  const isEntered = useRef(false);
  useEffect(() => {
    let scrolls = false;
    /**
     * The keyboard is here, or in a dialog over it; what had it may have turned off or gone with its work, also as the list came back
     * beside a record that had taken its place.
     */
    let isHere = isFocusLost();
    const mailbox = () => list.current?.closest('[data-mailbox]');
    // The window's foot, which Tab leads to from the open item, has no use for them.
    const isInMailbox = (target: Element) => mailbox()?.contains(target) === true || target.closest('[data-foot]') !== null;
    function hearKey(event: KeyboardEvent) {
      const { target } = event;
      // A key that has led elsewhere has done its work.
      if (scrolls || event.defaultPrevented || isHeld(event) || target !== document.activeElement || topDialog()) return;
      if (!(target instanceof Element) || !list.current?.checkVisibility()) return;
      const search = searchOver(list.current);
      // What it still holds may have its answer on the way.
      if (target === search && search.value.trim() === '') {
        if (leadsAlong(event)) tellKey(event, 'search');
        return;
      }
      const isLost = target === document.body;
      const isAround = !isLost && target !== list.current && target.contains(list.current);
      const isFree =
        (isEntered.current && target instanceof HTMLInputElement && !target.closest('[data-question]')) || !usesArrows(target);
      const isInItem = isLost ? isHere : !isAround && isInMailbox(target) && isFree;
      if (isAround || (isInItem && !isKept(target, mailbox()))) tellKey(event, isAround ? 'around' : 'item');
    }
    function noteKey(event: KeyboardEvent) {
      if (leadsAlong(event) || event.key === 'Escape' || isPartOfPress(event)) return;
      const endsTyping = event.key === 'Enter' || (event.ctrlKey && letterOf(event) === 's');
      isEntered.current = endsTyping && event.target instanceof HTMLInputElement;
    }
    function noteFocus({ target }: FocusEvent) {
      if (!(target instanceof Element) || target.closest('dialog')) return;
      isHere = isInMailbox(target);
      if (controlOf(target)) scrolls = false;
    }
    function noteClick({ target }: PointerEvent) {
      isEntered.current = false;
      scrolls = !controlOf(target) && !(target instanceof Element && list.current?.contains(target));
    }
    const end = new AbortController();
    const first = { signal: end.signal, capture: true };
    window.addEventListener('keydown', hearKey, { signal: end.signal });
    window.addEventListener('keydown', noteKey, first);
    window.addEventListener('pointerdown', noteClick, first);
    window.addEventListener('focusin', noteFocus, first);
    return () => end.abort();
  }, [list]);
  return isEntered;
}

/**
 * What is being made in the open item would be left by them, also from beside it. From the window's foot so would a question, and what
 * has opened there lies over the list; a question that lost the keyboard is being answered.
 */
function isKept(target: Element, mailbox: Element | null | undefined): boolean {
  if (mailbox?.contains(target)) return target.closest('[data-keeps-arrows]') !== null;
  const foot = target.closest('[data-foot]');
  if (foot?.querySelector('[aria-expanded=true]')) return true;
  const kept = foot ? '[data-keeps-arrows], [data-question]' : '[data-keeps-arrows]';
  return showsIn(mailbox, kept);
}

const showsIn = (mailbox: Element | null | undefined, selector: string): boolean =>
  [...(mailbox?.querySelectorAll(selector) ?? [])].some(item => item.checkVisibility());

/** What somebody types in or chooses with the keys, and what they scroll; all else that has its own use for one takes it itself. */
const usesArrows = (target: Element): boolean =>
  (isTypingField(target) && !target.matches('[readonly]')) ||
  target.matches('[type=radio], [type=range], [role=menu]') ||
  isScrolled(target);

/** Browsers give the keyboard to a part that scrolls and holds nothing to press. */
const isScrolled = (target: Element): boolean => !target.matches('[tabindex]') && !controlOf(target);

const searchOver = (list: Element | null) => list?.parentElement?.querySelector<HTMLInputElement>('input[type=search]');

/** Where the keyboard goes from a list without rows: whoever comes next is searched for. */
function focusSearch(list: Element | null) {
  const search = searchOver(list);
  search?.focus();
  search?.select();
}

type HeadingLineProps = {
  heading: string;
  count: number;
  folded: boolean;
  onFold: MailboxListProps['onFold'];
  /** As all that stood under it. */
  isBlank: boolean;
};

function HeadingLine({ heading, count, folded, onFold, isBlank }: HeadingLineProps) {
  const words = `${heading} · ${count}`;
  const look = 'block w-full border-b bg-hover px-3 py-1 text-start text-tiny font-semibold text-muted';
  return (
    <li className={classes(isBlank && 'invisible')}>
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
