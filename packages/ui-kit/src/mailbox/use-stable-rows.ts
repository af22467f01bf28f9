import { type RefObject, useReducer, useRef } from 'react';
import type { MailboxItem } from './arrange.ts';
import { drawsSame } from './draws-same.ts';
import { adoptNewOrderExcept, haveSameOrderAndHeadings, keepRowsAndOrder } from './places.ts';
import { undoAutomaticScroll } from './steady-rows.ts';
import { useOnPauseOrHidden } from './use-on-pause-or-hidden.ts';
import { useStableItems } from './use-stable-items.ts';

type PlacesInput = {
  list: RefObject<HTMLElement | null>;
  items: readonly MailboxItem[];
  view?: unknown;
  selected: string | null;
  /** The headings of the folded groups, whose rows are hidden. */
  folded: readonly string[];
};

/** The last time that rows of the list moved on the screen by themselves, for example because a finished row was removed. */
export type Moved = {
  at: number;
  /** The row under the pointer before the rows moved. Null if the pointer was on no row or has moved since. */
  pointed: Element | null;
};

const NONE: ReadonlySet<string> = new Set();

/**
 * Keeps all rows in their places while the user works, even rows whose work is done. Finished rows disappear only when the user
 * pauses or leaves the list, or when `view` changes.
 */
export function useStableRows({ list, items, view, selected, folded }: PlacesInput) {
  const listed = useStableItems(items);
  const places = useRef<{ view: unknown; rows: readonly MailboxItem[] }>({ view, rows: [] });
  const heldAt = useRef(0);
  const moved = useRef<Moved>({ at: Number.NEGATIVE_INFINITY, pointed: null });
  const [, drawAgain] = useReducer((times: number) => times + 1, 0);

  const openGone = listed.some(({ id }) => id === selected) ? null : selected;
  function holdsKeyboard(): (id: string) => boolean {
    const focused = list.current?.querySelector<HTMLElement>(':scope > li:focus-within > [data-row]')?.dataset.row;
    const isInSight = listed.some(({ id, heading }) => id === focused && !(heading !== undefined && folded.includes(heading)));
    return id => id === focused && !isInSight;
  }
  function noteMoved() {
    const pointed = moved.current.pointed ?? list.current?.querySelector(':scope > li:hover') ?? null;
    moved.current = { at: performance.now(), pointed };
  }
  function close(stood: readonly MailboxItem[]): readonly MailboxItem[] {
    const holds = holdsKeyboard();
    const closed = adoptNewOrderExcept(stood, listed, id => holds(id) || id === openGone);
    if (!haveSameOrderAndHeadings(closed, stood)) noteMoved();
    return closed;
  }

  const isLeft = useOnPauseOrHidden(list, () => {
    if (undoAutomaticScroll(list.current, heldAt)) noteMoved();
    const closed = close(rows);
    if (haveSameOrderAndHeadings(closed, rows)) return;
    places.current = { view, rows: closed };
    drawAgain();
  });

  function place(): readonly MailboxItem[] {
    const { view: before, rows: stood } = places.current;
    if (!drawsSame(before, view)) return adoptNewOrderExcept(stood, listed, holdsKeyboard());
    return isLeft.current ? close(stood) : keepRowsAndOrder(stood, listed);
  }
  const rows = place();
  places.current = { view, rows };
  const gone = rows === listed ? NONE : idsOnlyIn(rows, listed);

  return {
    rows,
    /** The ids of the rows whose work is done. These rows are disabled, except for the one whose record is open. */
    gone,
    moved,
    heldAt,
  };
}

function idsOnlyIn(rows: readonly MailboxItem[], others: readonly MailboxItem[]): ReadonlySet<string> {
  const known = new Set(others.map(({ id }) => id));
  return new Set(rows.map(({ id }) => id).filter(id => !known.has(id)));
}
