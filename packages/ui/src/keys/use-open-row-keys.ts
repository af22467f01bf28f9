import type { RefObject } from 'react';
import { useScreenKeys } from './use-screen-keys.ts';

/** Hears for an open item what is pressed on its own row of the list, but for Esc: the strip names its keys there too. */
export function useOpenRowKeys(part: RefObject<HTMLElement | null>, hear: (event: KeyboardEvent) => void): void {
  useScreenKeys(part, event => {
    const isOnRow = event.target instanceof Element && event.target.matches('[data-row][aria-current]');
    if (isOnRow && event.key !== 'Escape') hear(event);
  });
}
