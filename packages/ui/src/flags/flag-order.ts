import type { Flag } from '@orvane/application';

export const SORTS = [
  { value: 'open', label: 'As raised' },
  { value: 'newest', label: 'Newest first' },
  { value: 'record', label: 'Record' },
] as const;

export type FlagOrder = (typeof SORTS)[number]['value'];

export const isOpen = ({ settled }: Flag): boolean => settled === null;

/**
 * Sorts the flags. Open flags always come before flags that a user has marked as settled. Flags that compare as equal keep their
 * order.
 */
export function sortFlagsOpenFirst(flags: readonly Flag[], order: FlagOrder, nameOf: (flag: Flag) => string): Flag[] {
  const compare: Record<FlagOrder, (one: Flag, other: Flag) => number> = {
    open: () => 0,
    newest: (one, other) => Date.parse(other.raisedAt) - Date.parse(one.raisedAt),
    record: (one, other) => nameOf(one).localeCompare(nameOf(other)),
  };
  return flags.toSorted((one, other) => Number(isOpen(other)) - Number(isOpen(one)) || compare[order](one, other));
}
