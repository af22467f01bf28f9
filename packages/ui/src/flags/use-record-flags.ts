import type { Flag } from '@orvane/application';
import { useContext, useEffect, useState } from 'react';
import { useNewest } from '../access/use-newest.ts';
import { FlagsContext, type FlagsLink } from './flags-link.ts';

const NONE: readonly Flag[] = [];

type RecordFlags = {
  flags: readonly Flag[];
  link: FlagsLink | null;
  /** Shows a flag as just settled, until the next reading leaves it out. */
  settled: (flag: Flag) => void;
};

/**
 * The open flags of one record: `ids` are its own and those of the records stored with it, such as an invoice's payments. A
 * change of `again` reads them anew.
 */
export function useRecordFlags(ids: readonly string[], again = 0): RecordFlags {
  const link = useContext(FlagsContext);
  const key = ids.join();
  const [{ of, flags }, setRead] = useState({ of: '', flags: NONE });

  const begin = useNewest();

  useEffect(() => {
    if (!link || key === '') return;
    const { api, onSynced } = link;
    const wanted = new Set(key.split(','));
    async function read() {
      const isNewest = begin();
      try {
        const all = await api.listFlags();
        if (!isNewest()) return;
        setRead({ of: key, flags: all.filter(flag => wanted.has(flag.aggregateId) && !flag.settled) });
      } catch {
        // The next finished sync reads again; what shows stays true until then.
      }
    }
    read();
    return onSynced(read);
  }, [link, key, again, begin]);

  function settled(flag: Flag) {
    // An answer asked for before would show it open again.
    begin();
    setRead(read => ({ ...read, flags: read.flags.map(shown => (shown.id === flag.id ? flag : shown)) }));
  }

  return { flags: of === key ? flags : NONE, link, settled };
}
