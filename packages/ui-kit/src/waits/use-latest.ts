import { useInsertionEffect, useRef } from 'react';

/**
 * Returns a ref to the value of the latest render. Use it in code that outlives a render, such as a timer or a handler that waits
 * for a response. For functions that only effects call, use `useEffectEvent` instead.
 */
export function useLatest<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value);
  // An insertion effect runs before all other effects, so that they read the new value.
  useInsertionEffect(() => {
    latest.current = value;
  });
  return latest;
}
