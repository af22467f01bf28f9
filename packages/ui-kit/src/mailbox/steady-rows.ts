import { Component, type ReactNode, type RefObject } from 'react';

type SteadyRowsProps = {
  list: RefObject<HTMLElement | null>;
  /** The ids of the rows that show, in their order. */
  drawn: readonly string[];
  children: ReactNode;
};

type Place = {
  /** The row under the pointer or with the focus, and how far down it stood. */
  row: Element | null;
  top: number;
  /** Which of the rows had the focus, or -1. */
  focused: number;
};

const rowsOf = (list: HTMLElement) => [...list.querySelectorAll<HTMLElement>('[data-row]')];

/**
 * Lists are read again while people work in them. The row under the hand stays where it is when others come and go above it,
 * and the focus of a row that goes passes to the one in its place, so that the arrow keys go on.
 */
export class SteadyRows extends Component<SteadyRowsProps> {
  override getSnapshotBeforeUpdate({ drawn: before }: SteadyRowsProps): Place | null {
    const { drawn, list } = this.props;
    const { current } = list;
    if (!current || (before.length === drawn.length && before.every((id, index) => id === drawn[index]))) return null;
    const row = current.querySelector(':scope > li:hover') ?? current.querySelector(':scope > li:focus-within');
    return {
      row,
      top: row?.getBoundingClientRect().top ?? 0,
      focused: rowsOf(current).findIndex(row => row.matches(':focus')),
    };
  }

  override componentDidUpdate(_: SteadyRowsProps, __: unknown, place: Place | null) {
    const list = this.props.list.current;
    if (!list || !place) return;
    if (place.row?.isConnected) list.scrollTop += place.row.getBoundingClientRect().top - place.top;
    if (place.focused === -1 || document.activeElement !== document.body) return;
    const rows = rowsOf(list);
    (rows[place.focused] ?? rows.at(-1))?.focus({ preventScroll: true });
  }

  override render() {
    return this.props.children;
  }
}
