import type { Flag } from '@orvane/application';
import { useContext, useEffect, useSyncExternalStore } from 'react';
import { FlagsContext, type FlagsLink } from './flags-link.ts';
import { sharedFlags } from './shared-flags.ts';

const NONE: readonly Flag[] = [];
const none = () => NONE;
const toNothing = () => () => {};

type OpenFlags = {
  flags: readonly Flag[];
  link: FlagsLink | null;
  /**
   * Call this when the user has dealt with a flag (a warning about a record). The flag is then shown as settled until the flags
   * are loaded again.
   */
  settled: (flag: Flag) => void;
};

/**
 * Returns the open flags (the server's warnings about records) that the user may see. If `wanted` is false, nothing is loaded.
 */
export function useOpenFlags(wanted: boolean): OpenFlags {
  const link = useContext(FlagsContext);
  const shared = link && wanted ? sharedFlags(link) : null;
  const flags = useSyncExternalStore(shared?.listen ?? toNothing, shared?.flags ?? none);
  return { flags, link, settled: flag => shared?.settled(flag) };
}

/**
 * Returns the open flags of the records with these `ids`. A flag is a note from the server that a record broke a rule. The flags
 * reload when `again` increases.
 */
export function useRecordFlags(ids: readonly string[], again = 0): OpenFlags {
  const { flags, link, ...rest } = useOpenFlags(ids.length > 0);
  useEffect(() => {
    if (link && again > 0) sharedFlags(link).read();
  }, [link, again]);
  const wanted = new Set(ids);
  return { flags: flags.filter(({ aggregateId }) => wanted.has(aggregateId)), link, ...rest };
}
