import { useRef } from 'react';

/** Gives back the last list while the new one holds the same entries, so that screens may make theirs on every draw. */
export function useSameList<Entry>(list: readonly Entry[]): readonly Entry[] {
  const last = useRef(list);
  if (!holdSame(last.current, list)) last.current = list;
  return last.current;
}

function holdSame(one: readonly unknown[], other: readonly unknown[]): boolean {
  return one === other || (one.length === other.length && one.every((entry, index) => Object.is(entry, other[index])));
}
