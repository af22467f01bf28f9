import { useCallback, useEffect, useRef } from 'react';

/**
 * For readings that may overlap: each begins with a ticket, which tells whether it is still the newest one. An answer that
 * was overtaken, or whose screen has gone, is dropped.
 */
export function useNewest(): () => () => boolean {
  const last = useRef(0);
  useEffect(
    () => () => {
      last.current++;
    },
    [],
  );
  return useCallback(() => {
    const mine = ++last.current;
    return () => mine === last.current;
  }, []);
}
