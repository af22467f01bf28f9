import { createContext } from 'react';

/**
 * What a surrounding frame provides for its pages: whether it already shows their title, and where it has room for their header.
 */
export type PageChromeValue = {
  titleShown: boolean;
  headerSlot?: HTMLElement | null;
  backSlot?: HTMLElement | null;
  /** Called by a page with a back button, so that the frame shows `backSlot` only while there is one. */
  setBackShown?: (shown: boolean) => void;
  /** Whether the toolbar moves into the header slot too. Otherwise it stays in a row of the page. */
  toolbarInSlot?: boolean;
};

export const PageChrome = createContext<PageChromeValue>({ titleShown: true });
