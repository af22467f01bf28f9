import { useInsertionEffect, useRef } from 'react';

/**
 * A value as drawn last, for what outlives a drawing: a handler that waits for an answer, a timer, a callback that never changes.
 * What only effects call is a `useEffectEvent` instead.
 */
export function useLatest<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value);
  // Before any other effect may read it.
  useInsertionEffect(() => {
    latest.current = value;
  });
  return latest;
}
