import type { RefObject } from 'react';
import { useScreenKeys } from './use-screen-keys.ts';

/**
 * Passes keys pressed on the open record's row in the list to the record, except for Esc. Its shortcut keys thus also work while
 * the row has the focus.
 */
export function useKeysFromFocusedRow(part: RefObject<HTMLElement | null>, hear: (event: KeyboardEvent) => void): void {
  useScreenKeys(part, event => {
    const isOnRow = event.target instanceof Element && event.target.matches('[data-row][aria-current]');
    if (isOnRow && event.key !== 'Escape') hear(event);
  });
}
