import { type RefObject, useReducer, useRef } from 'react';
import type { MailboxItem } from './arrange.ts';
import { drawsSame } from './draws-same.ts';
import { closeUp, keepPlaces, standSame } from './places.ts';
import { useKeptItems } from './use-kept-items.ts';
import { useRests } from './use-rests.ts';

type PlacesInput = {
  list: RefObject<HTMLElement | null>;
  items: readonly MailboxItem[];
  view?: unknown;
  selected: string | null;
};

const NONE: ReadonlySet<string> = new Set();

/**
 * No row moves while the hand works: one whose work is done, here or by a colleague, keeps its place. The list closes up once the
 * hands rest, and at once with another `view`. The row with the keyboard stays even then, and that of the open record while its
 * view does.
 */
export function usePlaces({ list, items, view, selected }: PlacesInput) {
  const listed = useKeptItems(items);
  const [, drawAgain] = useReducer((times: number) => times + 1, 0);
  const movedAt = useRef(Number.NEGATIVE_INFINITY);
  const places = useRef<{ view: unknown; rows: readonly MailboxItem[] }>({ view, rows: [] });

  const stood = places.current.rows;
  const isSameView = drawsSame(places.current.view, view);
  const rows = isSameView ? keepPlaces(stood, listed) : closeUp(stood, listed, hasKeyboard(list.current));
  places.current = { view, rows };
  const gone = rows === listed ? NONE : idsOnlyIn(rows, listed);

  useRests(() => {
    const isFocused = hasKeyboard(list.current);
    const closed = closeUp(rows, listed, id => isFocused(id) || (id === selected && gone.has(id)));
    if (standSame(closed, rows)) return;
    places.current = { view, rows: closed };
    movedAt.current = performance.now();
    drawAgain();
  });

  return {
    rows,
    /** Takes nothing any more. The open record does, whatever became of it. */
    isDone: (id: string) => id !== selected && gone.has(id),
    /** When rows last moved by themselves. */
    movedAt,
  };
}

function idsOnlyIn(rows: readonly MailboxItem[], others: readonly MailboxItem[]): ReadonlySet<string> {
  const known = new Set(others.map(({ id }) => id));
  return new Set(rows.map(({ id }) => id).filter(id => !known.has(id)));
}

function hasKeyboard(list: HTMLElement | null): (id: string) => boolean {
  const focused = list?.querySelector<HTMLElement>(':scope > li:focus-within > [data-row]')?.dataset.row;
  return id => id === focused;
}
