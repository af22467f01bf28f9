import { useRef } from 'react';

/**
 * Returns the previous array if the new one has the same entries. Screens can then create a new array on every render, without
 * making other components compute or render again.
 */
export function useStableList<Entry>(list: readonly Entry[]): readonly Entry[] {
  const last = useRef(list);
  if (!holdSame(last.current, list)) last.current = list;
  return last.current;
}

function holdSame(one: readonly unknown[], other: readonly unknown[]): boolean {
  return one === other || (one.length === other.length && one.every((entry, index) => Object.is(entry, other[index])));
}
