import { useSyncExternalStore } from 'react';

/** Matches windows that are wide enough for a third column beside the list and the open record. */
const WIDE = matchMedia('(min-width: 80rem)');

function onChange(listener: () => void) {
  WIDE.addEventListener('change', listener);
  return () => WIDE.removeEventListener('change', listener);
}

export const useIsWide = (): boolean => useSyncExternalStore(onChange, () => WIDE.matches);
