import type { ReadyStatus } from '@orvane/requests';
import { createContext } from 'react';

/** What the pages show about this computer and its lab. Empty until the application has started. */
export type ThisComputer = Partial<Omit<ReadyStatus, 'status'>> & {
  /** Reloads the data about this computer and its lab, for example after a sync, because the lab's logo may have changed. */
  refresh?: () => void;
};

export const ThisComputerContext = createContext<ThisComputer>({});
