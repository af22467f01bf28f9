import { createContext } from 'react';

/** What a frame tells the pages inside it: whether it names them already, and where it has room for their header line. */
export type PageChromeValue = {
  titleShown: boolean;
  headerSlot?: HTMLElement | null;
  backSlot?: HTMLElement | null;
  /** The page says whether it has a back button, so that the frame shows that slot only then. */
  setBackShown?: (shown: boolean) => void;
  /** Whether the toolbar goes into the header slot too; otherwise it keeps a row of its own in the page. */
  toolbarInSlot?: boolean;
};

export const PageChrome = createContext<PageChromeValue>({ titleShown: true });
