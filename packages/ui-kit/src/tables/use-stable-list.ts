import { useRef } from 'react';

/** Returns the previous array if the new one has the same entries, so that hooks that depend on the array don't run again. */
export function useStableList<Entry>(list: readonly Entry[]): readonly Entry[] {
  const last = useRef(list);
  if (!holdSame(last.current, list)) last.current = list;
  return last.current;
}

function holdSame(one: readonly unknown[], other: readonly unknown[]): boolean {
  return one === other || (one.length === other.length && one.every((entry, index) => Object.is(entry, other[index])));
}
