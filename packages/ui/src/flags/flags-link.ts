import type { Bridge } from '@orvane/requests';
import { createContext } from 'react';

/** What pages need to load flags and to mark them as settled. A flag is the server's note that a record broke a rule. */
export type FlagsLink = {
  api: Pick<Bridge, 'listFlags' | 'settleFlag'>;
  permissions: readonly string[];
  /** Calls the listener after each sync. Returns a function that removes the listener. */
  onSynced: (listener: () => void) => () => void;
};

/**
 * Gives all pages access to the flags, which are the server's warnings that a record broke a rule. Null when nobody is logged in.
 */
export const FlagsContext = createContext<FlagsLink | null>(null);
export const FlagsProvider = FlagsContext;
