import { Component, type ReactNode, type RefObject } from 'react';

type SteadyRowsProps = {
  list: RefObject<HTMLElement | null>;
  /** The ids of the rows that show, in their order. */
  drawn: readonly string[];
  children: ReactNode;
};

type Place = { row: Element; top: number };

/** The row under the hand, which is the pointer or else the keyboard, stays where it is when others come and go above it. */
export class SteadyRows extends Component<SteadyRowsProps> {
  override getSnapshotBeforeUpdate({ drawn: before }: SteadyRowsProps): Place | null {
    const { drawn, list } = this.props;
    if (before.length === drawn.length && before.every((id, index) => id === drawn[index])) return null;
    const row = list.current?.querySelector(':scope > li:hover') ?? list.current?.querySelector(':scope > li:focus-within');
    return row ? { row, top: row.getBoundingClientRect().top } : null;
  }

  override componentDidUpdate(_: SteadyRowsProps, __: unknown, place: Place | null) {
    const { current } = this.props.list;
    if (current && place?.row.isConnected) current.scrollTop += place.row.getBoundingClientRect().top - place.top;
  }

  override render() {
    return this.props.children;
  }
}
