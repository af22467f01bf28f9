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
  /** Shows a flag as just settled, until the next reading leaves it out. */
  settled: (flag: Flag) => void;
};

/** All open flags that this person may see, for a screen of several records; `wanted` is false while there is none. */
export function useOpenFlags(wanted: boolean): OpenFlags {
  const link = useContext(FlagsContext);
  const shared = link && wanted ? sharedFlags(link) : null;
  const flags = useSyncExternalStore(shared?.listen ?? toNothing, shared?.flags ?? none);
  return { flags, link, settled: flag => shared?.settled(flag) };
}

/**
 * The open flags of one record: `ids` are its own and those of the records stored with it, such as an invoice's payments. A
 * change of `again` reads them anew.
 */
export function useRecordFlags(ids: readonly string[], again = 0): OpenFlags {
  const { flags, link, ...rest } = useOpenFlags(ids.length > 0);
  useEffect(() => {
    if (link && again > 0) sharedFlags(link).read();
  }, [link, again]);
  const wanted = new Set(ids);
  return { flags: flags.filter(({ aggregateId }) => wanted.has(aggregateId)), link, ...rest };
}
