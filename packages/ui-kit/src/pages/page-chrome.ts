import { createContext } from 'react';

/**
 * Tells a page how to show its title, and into which element of the surrounding layout to put its header. If `titleShown` is
 * false, only screen readers get the title, because the layout already shows it.
 */
export type PageChromeValue = {
  titleShown: boolean;
  headerSlot?: HTMLElement | null;
  backSlot?: HTMLElement | null;
  /**
   * Tells the surrounding component whether the page has a back button. If not, that component hides `backSlot`, the place for
   * the button.
   */
  setBackShown?: (shown: boolean) => void;
  /**
   * Whether the page's toolbar is drawn in the header of the surrounding layout (`headerSlot`). If false, the toolbar gets its
   * own row above the page's content. The default is true.
   */
  toolbarInSlot?: boolean;
};

export const PageChrome = createContext<PageChromeValue>({ titleShown: true });
