import type { Bridge } from '@orvane/requests';
import { createContext } from 'react';

/** What every record's flags are read and settled through. */
export type FlagsLink = {
  api: Pick<Bridge, 'listFlags' | 'settleFlag'>;
  permissions: readonly string[];
  /** Hears each finished sync; gives back the way to stop hearing. */
  onSynced: (listener: () => void) => () => void;
};

/** Given around the shell while someone is logged in, so that screens never hand flags to their parts. */
export const FlagsContext = createContext<FlagsLink | null>(null);
export const FlagsProvider = FlagsContext;
