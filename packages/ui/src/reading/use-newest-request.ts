import { useCallback, useEffect, useRef } from 'react';

/**
 * For requests that can overlap. Call the returned function when a request starts. It returns a function that tells whether the
 * response is still needed.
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
