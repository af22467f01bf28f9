import { Component, type ReactNode, type RefObject } from 'react';

type SteadyRowsProps = {
  list: RefObject<HTMLElement | null>;
  /** The ids of the rows that show, in their order. */
  drawn: readonly string[];
  /** How far the list was scrolled from its top for the row under the hand. */
  heldAt: RefObject<number>;
  children: ReactNode;
};

type Place = { row: Element; top: number; scrolled: number };

/** The row under the hand, which is the pointer or else the keyboard, stays where it is when others come and go above it. */
export class SteadyRows extends Component<SteadyRowsProps> {
  override getSnapshotBeforeUpdate({ drawn: before }: SteadyRowsProps): Place | null {
    const { drawn, list } = this.props;
    const { current } = list;
    if (!current || (before.length === drawn.length && before.every((id, index) => id === drawn[index]))) return null;
    const row = current.querySelector(':scope > li:hover') ?? current.querySelector(':scope > li:focus-within');
    return row && { row, top: row.getBoundingClientRect().top, scrolled: current.scrollTop };
  }

  override componentDidUpdate(_: SteadyRowsProps, __: unknown, place: Place | null) {
    const { list, heldAt } = this.props;
    const { current } = list;
    if (!current || !place?.row.isConnected) return;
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
export function backToTop(list: HTMLElement | null, heldAt: RefObject<number>): boolean {
  const isHeld = heldAt.current > 0 && list?.scrollTop === heldAt.current;
  heldAt.current = 0;
  if (!list) return false;
  list.style.paddingBottom = '';
  if (isHeld) list.scrollTop = 0;
  return isHeld;
}
