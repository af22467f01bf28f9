import { Component, type ReactNode, type RefObject } from 'react';
import type { MailboxItem } from './arrange.ts';
import { haveSameRowOrder } from './places.ts';

type SteadyRowsProps = {
  list: RefObject<HTMLElement | null>;
  /** The rows that show, in their order. */
  drawn: readonly MailboxItem[];
  /** How far the list was scrolled from its top for the row under the hand. */
  heldAt: RefObject<number>;
  children: ReactNode;
};

type Place = { row: Element; top: number; scrolled: number; changesGroup: boolean };

/**
 * The row under the hand, which is the pointer or else the keyboard, stays where it is when others come and go above it. One that
 * goes to another group itself takes the keyboard along, and holds nothing in its place.
 */
export class SteadyRows extends Component<SteadyRowsProps> {
  override getSnapshotBeforeUpdate({ drawn: before }: SteadyRowsProps): Place | null {
    const { drawn, list } = this.props;
    const { current } = list;
    if (!current || haveSameRowOrder(before, drawn)) return null;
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
    // A short list has nothing to scroll.
    if (isFromTop && moved > 0) current.style.paddingBottom = `${current.clientHeight}px`;
    current.scrollTop += moved;
    if (isFromTop) heldAt.current = current.scrollTop;
  }

  override render() {
    return this.props.children;
  }
}

/** New rows may have come in out of sight above the top. Tells whether that moved any, unless the person has scrolled since. */
export function undoScrollForNewRows(list: HTMLElement | null, heldAt: RefObject<number>): boolean {
  const isHeld = heldAt.current > 0 && list?.scrollTop === heldAt.current;
  heldAt.current = 0;
  if (!list) return false;
  list.style.paddingBottom = '';
  if (isHeld) list.scrollTop = 0;
  return isHeld;
}

/**
 * Scrolls the list alone, by the least movement: the engine's own way would move the page around it as well. Never from under a
 * pointer that rests on another row: the next click is for that one.
 */
export function showInList(row: Element | undefined, list: HTMLElement | null) {
  if (!row || !list) return;
  const pointed = list.querySelector(':scope > li:hover');
  if (pointed && !pointed.contains(row)) return;
  const [of, within] = [row.getBoundingClientRect(), list.getBoundingClientRect()];
  if (of.top < within.top) list.scrollTop -= within.top - of.top;
  else if (of.bottom > within.bottom) list.scrollTop += of.bottom - within.bottom;
}
