import { Component, type ReactNode, type RefObject } from 'react';
import type { MailboxItem } from './arrange.ts';
import { haveSameOrderAndHeadings } from './places.ts';

type SteadyRowsProps = {
  list: RefObject<HTMLElement | null>;
  /** The rows that aren't in a folded group, in their order. */
  drawn: readonly MailboxItem[];
  /** How far the program has scrolled the list from its top, in px, to keep a row at the same place on the screen. */
  heldAt: RefObject<number>;
  children: ReactNode;
};

type Place = { row: Element; top: number; scrolled: number; changesGroup: boolean };

/**
 * Keeps the row under the pointer, or else the focused row, at the same place on the screen when rows above it change. A row that
 * moves to another group doesn't stay in place. If it has the focus, the list scrolls just far enough to show it.
 */
export class SteadyRows extends Component<SteadyRowsProps> {
  override getSnapshotBeforeUpdate({ drawn: before }: SteadyRowsProps): Place | null {
    const { drawn, list } = this.props;
    const { current } = list;
    if (!current || haveSameOrderAndHeadings(before, drawn)) return null;
    const row = current.querySelector(':scope > li:hover') ?? current.querySelector(':scope > li:focus-within');
    const id = row?.querySelector<HTMLElement>('[data-row]')?.dataset.row;
    const [from, to] = [before, drawn].map(rows => rows.find(row => row.id === id)?.heading);
    const changesGroup = from !== undefined && to !== undefined && from !== to;
    return row && { row, top: row.getBoundingClientRect().top, scrolled: current.scrollTop, changesGroup };
  }

  override componentDidUpdate(_: SteadyRowsProps, __: unknown, place: Place | null) {
    const { list, heldAt } = this.props;
    const { current } = list;
    if (!current || !place?.row.isConnected) return;
    if (place.changesGroup) {
      if (place.row.contains(document.activeElement)) showInList(place.row, current);
      return;
    }
    const moved = place.row.getBoundingClientRect().top - place.top;
    const isFromTop = place.scrolled === heldAt.current;
    // If rows above have changed, the row under the pointer, or the focused row, has moved. The list scrolls by the same
    // distance, so that this row stays at its place on the screen. A short list can scroll only with empty space at its end.
    if (isFromTop && moved > 0) current.style.paddingBottom = `${current.clientHeight}px`;
    current.scrollTop += moved;
    if (isFromTop) heldAt.current = current.scrollTop;
  }

  override render() {
    return this.props.children;
  }
}

/**
 * After `SteadyRows` has scrolled the list to keep a row in place, new rows at the top may be out of view. This function scrolls
 * back to the top, unless the user has scrolled since. Returns true if it has scrolled the list.
 */
export function undoAutomaticScroll(list: HTMLElement | null, heldAt: RefObject<number>): boolean {
  const isHeld = heldAt.current > 0 && list?.scrollTop === heldAt.current;
  heldAt.current = 0;
  if (!list) return false;
  list.style.paddingBottom = '';
  if (isHeld) list.scrollTop = 0;
  return isHeld;
}

/**
 * Scrolls the list just far enough to show the row. `scrollIntoView` would also scroll the page around the list. If the pointer
 * rests on another row, the list doesn't scroll, because the next click is meant for that row.
 */
export function showInList(row: Element | undefined, list: HTMLElement | null) {
  if (!row || !list) return;
  const pointed = list.querySelector(':scope > li:hover');
  if (pointed && !pointed.contains(row)) return;
  const [of, within] = [row.getBoundingClientRect(), list.getBoundingClientRect()];
  if (of.top < within.top) list.scrollTop -= within.top - of.top;
  else if (of.bottom > within.bottom) list.scrollTop += of.bottom - within.bottom;
}
