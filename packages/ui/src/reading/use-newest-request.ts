import { useCallback, useEffect, useRef } from 'react';

/**
 * For requests that can overlap. Call the returned function when a request starts: `const isNewest = begin()`. When the response
 * arrives, `isNewest()` returns false if a newer request has started or the component was removed.
 */
export function useNewestRequest(): () => () => boolean {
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
