import { useSyncExternalStore } from 'react';

/** From here on a mailbox has room for its third column beside the open item. */
const WIDE = matchMedia('(min-width: 80rem)');

function onChange(listener: () => void) {
  WIDE.addEventListener('change', listener);
  return () => WIDE.removeEventListener('change', listener);
}

export const useIsWide = (): boolean => useSyncExternalStore(onChange, () => WIDE.matches);
