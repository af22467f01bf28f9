import {
  type KeyboardEvent as ReactKeyboardEvent,
  type ReactNode,
  type Ref,
  type RefObject,
  useCallback,
  useEffect,
  useImperativeHandle,
  useRef,
} from 'react';
import { flushSync } from 'react-dom';
import { useDrawnRows } from '../waits/drawn-rows.ts';
import { arrange, type MailboxItem } from './arrange.ts';
import { MailboxRow } from './mailbox-row.tsx';
import { focusSearch, SteadyRows } from './steady-rows.ts';
import { useKeptItems } from './use-kept-items.ts';

export type MailboxHandle = {
  /** Puts the focus on the given row, or else on the selected or the first one, or in the search of an empty list. */
  focusList: (id?: string) => void;
};

export type MailboxListProps = {
  label: string;
  items: readonly MailboxItem[];
  selected: string | null;
  /** `how` is "keys" for the arrow, Home and End keys, where the focus stays in the list. */
  onSelect: (id: string, how: 'pointer' | 'keys') => void;
  /** Enter on the row that is open already; without it that is a click as any other. */
  onEnter?: () => void;
  empty?: ReactNode;
  folded?: readonly string[];
  /** Without it the headings are plain text, and nothing is folded. */
  onFold?: ((heading: string) => void) | undefined;
  handle?: Ref<MailboxHandle>;
};

const ROW_HEIGHT = 55;

export function MailboxList({ label, items, selected, onSelect, onEnter, empty, folded = [], onFold, handle }: MailboxListProps) {
  const list = useRef<HTMLUListElement>(null);
  const groups = arrange(useKeptItems(items)).map(group => ({
    ...group,
    folded: onFold !== undefined && group.heading !== undefined && folded.includes(group.heading),
  }));
  const drawn = groups.filter(group => !group.folded).flatMap(group => group.items.map(item => item.id));
  const selectedDrawn = selected !== null && drawn.includes(selected);
  const needed = selectedDrawn ? drawn.indexOf(selected) + 1 : 0;
  const { first, count, drawAll, blank } = useDrawnRows<HTMLLIElement>(drawn.length, ROW_HEIGHT, needed);
  const early = new Set(drawn.slice(0, first));
  const held = new Set(drawn.slice(0, count));
  const tabStop = selectedDrawn ? selected : drawn[0];

  const rowButton = (id: string | undefined) =>
    [...(list.current?.querySelectorAll<HTMLElement>('[data-row]') ?? [])].find(row => row.dataset.row === id);

  function press(id: string, byKey: boolean) {
    if (byKey && id === selected && onEnter) onEnter();
    else onSelect(id, 'pointer');
  }
  const latestPress = useRef(press);
  latestPress.current = press;
  const pressRow = useCallback((id: string, byKey: boolean) => latestPress.current(id, byKey), []);

  // With the next frame, since measuring lays the page out: what the row opened is asked for first.
  useEffect(() => {
    if (!selectedDrawn) return;
    const frame = requestAnimationFrame(() => showInList(rowButton(selected), list.current));
    return () => cancelAnimationFrame(frame);
  }, [selected, selectedDrawn]);

  // A row that took the place of a gone one was not come to by an arrow yet: the next one opens it instead of passing it.
  const standIn = useRef<string | undefined>(undefined);
  const noteStandIn = useCallback((id: string) => {
    standIn.current = id;
  }, []);

  useImperativeHandle(handle, () => ({
    focusList(id) {
      const row = rowButton(id) ?? rowButton(tabStop);
      if (row) row.focus();
      else focusSearch(list.current);
      if (selected !== null && !selectedDrawn) standIn.current = tabStop;
    },
  }));

  /** Answers whether the key is one that moves. */
  function moveFrom(focused: string | undefined, event: Pick<KeyboardEvent, 'key' | 'preventDefault'>): boolean {
    const at = focused === undefined ? -1 : drawn.indexOf(focused);
    const last = drawn.length - 1;
    const isStandIn = focused !== undefined && standIn.current === focused && focused !== selected;
    const to = { ArrowDown: isStandIn ? at : Math.min(at + 1, last), ArrowUp: Math.max(at - 1, 0), Home: 0, End: last }[
      event.key
    ];
    const target = to === undefined ? undefined : drawn[to];
    if (target === undefined) return false;
    event.preventDefault();
    if (target === focused && !isStandIn) return true;
    standIn.current = undefined;
    if (!held.has(target)) flushSync(drawAll);
    onSelect(target, 'keys');
    rowButton(target)?.focus();
    return true;
  }

  function moveSelection(event: ReactKeyboardEvent) {
    if (isHeld(event) || !(event.target instanceof Element)) return;
    const focused = event.target.closest('li')?.querySelector<HTMLElement>('[data-row]')?.dataset.row;
    if (focused !== undefined && list.current?.contains(event.target)) moveFrom(focused, event);
  }

  // Who has just come to the screen by the keyboard stands in none of its controls: the keys lead into the list.
  useArrivalKeys(list, event => {
    if (moveFrom(selectedDrawn ? selected : undefined, event)) {
      if (document.activeElement === event.target) rowButton(tabStop)?.focus();
    } else if (event.key === 'Enter' && selectedDrawn) {
      event.preventDefault();
      rowButton(selected)?.focus();
      press(selected, true);
    }
  });

  return (
    <ul ref={list} aria-label={label} onKeyDown={moveSelection} className="min-h-0 flex-1 overflow-x-hidden overflow-y-auto">
      <SteadyRows list={list} drawn={drawn} onStandIn={noteStandIn}>
        {items.length === 0 && <li className="px-3 py-3 text-small text-muted">{empty}</li>}
        {groups.flatMap(group => [
          group.heading !== undefined && (
            <HeadingLine key={`heading ${group.heading}`} {...group} heading={group.heading} onFold={onFold} />
          ),
          ...(group.folded ? [] : group.items.filter(({ id }) => held.has(id))).map(item => (
            <MailboxRow
              key={item.id}
              item={item}
              selected={item.id === selected}
              tabStop={item.id === tabStop}
              early={early.has(item.id)}
              onPress={pressRow}
            />
          )),
        ])}
        {count < drawn.length && <li ref={blank} aria-hidden="true" style={{ height: (drawn.length - count) * ROW_HEIGHT }} />}
      </SteadyRows>
    </ul>
  );
}

const isHeld = ({ shiftKey, altKey, ctrlKey, metaKey }: Pick<KeyboardEvent, 'shiftKey' | 'altKey' | 'ctrlKey' | 'metaKey'>) =>
  shiftKey || altKey || ctrlKey || metaKey;

/** Hears the keys while the focus is on the area around the list, until a click there: then they scroll, as everywhere. */
function useArrivalKeys(list: RefObject<HTMLElement | null>, hear: (event: KeyboardEvent) => void) {
  const latestHear = useRef(hear);
  latestHear.current = hear;
  useEffect(() => {
    function hearKey(event: KeyboardEvent) {
      const { target } = event;
      if (event.defaultPrevented || isHeld(event) || !(target instanceof Element) || target === document.body) return;
      const isAround = target !== list.current && target.contains(list.current);
      if (isAround && list.current?.checkVisibility()) latestHear.current(event);
    }
    const stop = () => window.removeEventListener('keydown', hearKey);
    window.addEventListener('keydown', hearKey);
    window.addEventListener('pointerdown', stop, { once: true });
    return () => {
      stop();
      window.removeEventListener('pointerdown', stop);
    };
  }, [list]);
}

/** Scrolls the list alone, by the least movement: the engine's own way would move the page around it as well. */
function showInList(row: HTMLElement | undefined, list: HTMLElement | null) {
  if (!row || !list) return;
  const [of, within] = [row.getBoundingClientRect(), list.getBoundingClientRect()];
  if (of.top < within.top) list.scrollTop -= within.top - of.top;
  else if (of.bottom > within.bottom) list.scrollTop += of.bottom - within.bottom;
}

type HeadingLineProps = { heading: string; items: readonly MailboxItem[]; folded: boolean; onFold: MailboxListProps['onFold'] };

function HeadingLine({ heading, items, folded, onFold }: HeadingLineProps) {
  const words = `${heading} · ${items.length}`;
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
