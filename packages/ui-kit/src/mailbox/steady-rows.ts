import { Component, type ReactNode, type RefObject } from 'react';
import { isFocusLost } from '../presses/focus-lost.ts';

type SteadyRowsProps = {
  list: RefObject<HTMLElement | null>;
  /** The ids of the rows that show, in their order. */
  drawn: readonly string[];
  /** The focused row has gone, and this one has the focus in its place. */
  onStandIn: (id: string) => void;
  children: ReactNode;
};

type Place = {
  /** The row under the pointer or with the focus, and how far down it stood. */
  row: Element | null;
  top: number;
  focused: string | undefined;
};

/** Where the keyboard goes from a list without rows: whoever comes next is searched for. */
export function focusSearch(list: Element | null): void {
  const search = list?.closest('[data-mailbox]')?.querySelector<HTMLInputElement>('input[type=search]');
  search?.focus();
  search?.select();
}

/**
 * Lists are read again while people work in them. The row under the hand stays where it is when others come and go above it,
 * and the focus of a row that goes, or of its own buttons, passes to the next one, so that the arrow keys go on, or after the last
 * one to the search.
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
      focused: current.querySelector<HTMLElement>(':scope > li:focus-within > [data-row]')?.dataset.row,
    };
  }

  override componentDidUpdate({ drawn: before }: SteadyRowsProps, _: unknown, place: Place | null) {
    const { drawn, list, onStandIn } = this.props;
    const { current } = list;
    if (!current || !place) return;
    if (place.row?.isConnected) current.scrollTop += place.row.getBoundingClientRect().top - place.top;
    if (place.focused === undefined || !isFocusLost()) return;
    const at = before.indexOf(place.focused);
    const isLeft = (id: string) => drawn.includes(id);
    const next = before.slice(at + 1).find(isLeft) ?? before.slice(0, at).findLast(isLeft);
    const row = [...current.querySelectorAll<HTMLElement>('[data-row]')].find(row => row.dataset.row === next);
    if (!row || next === undefined) {
      focusSearch(current);
      return;
    }
    row.focus({ preventScroll: true });
    onStandIn(next);
  }

  override render() {
    return this.props.children;
  }
}
