import type { ReadyStatus } from '@orvane/requests';
import { createContext } from 'react';

/** What the pages show of this computer and its lab; empty until start-up is ready. */
export type ThisComputer = Partial<Omit<ReadyStatus, 'status'>> & {
  /** Reads it again, as when a sync may have brought a new logo. */
  refresh?: () => void;
};

export const ThisComputerContext = createContext<ThisComputer>({});
