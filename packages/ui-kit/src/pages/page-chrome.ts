import { createContext } from 'react';

/**
 * Tells a page what the layout around it provides: whether it already shows the page's title, and where it has room for the
 * page's header.
 */
export type PageChromeValue = {
  titleShown: boolean;
  headerSlot?: HTMLElement | null;
  backSlot?: HTMLElement | null;
  /** Tells the surrounding component whether the page has a back button. `backSlot` is shown only if it has one. */
  setBackShown?: (shown: boolean) => void;
  /**
   * Whether the page's toolbar is drawn in `headerSlot`, together with the page's buttons. If false, the toolbar is a row of the
   * page. The default is true.
   */
  toolbarInSlot?: boolean;
};

export const PageChrome = createContext<PageChromeValue>({ titleShown: true });
