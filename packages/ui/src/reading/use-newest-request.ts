import { useCallback, useEffect, useRef } from 'react';

/**
 * For requests that can overlap. Call the returned function when a request starts. It returns another function that tells whether
 * this request is still the newest, and the component still mounted. If not, ignore the response.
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
