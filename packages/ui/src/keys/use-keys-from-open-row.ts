import type { RefObject } from 'react';
import { useScreenKeys } from './use-screen-keys.ts';

/**
 * Makes a record's shortcut keys work while its row in the list has the focus. `hear` gets every key pressed there except Esc.
 */
export function useKeysFromOpenRow(part: RefObject<HTMLElement | null>, hear: (event: KeyboardEvent) => void): void {
  useScreenKeys(part, event => {
    const isOnRow = event.target instanceof Element && event.target.matches('[data-row][aria-current]');
    if (isOnRow && event.key !== 'Escape') hear(event);
  });
}
