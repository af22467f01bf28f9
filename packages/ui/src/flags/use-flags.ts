import type { Flag, FlaggedRecord } from '@orvane/application';
import { useCallback, useEffect, useState } from 'react';
import type { Bridge } from '../../../../src/shared/index.ts';
import type { ShellLink } from '../frame/shell-link.ts';
import { useNewest } from '../reading/use-newest.ts';
import { problemOf } from '../words/problems.ts';

type FlagsRead = { flags: readonly Flag[]; records: Readonly<Record<string, FlaggedRecord>> };

/** Every flag that the person may see, with the records they sit on; null until they are read. Read again after each sync. */
export function useFlags(
  api: Pick<Bridge, 'listFlags' | 'flagRecords'>,
  { onSynced, reportReadProblem }: Pick<ShellLink, 'onSynced' | 'reportReadProblem'>,
) {
  const [read, setRead] = useState<FlagsRead | null>(null);
  const [problem, setProblem] = useState<string | null>(null);
  const begin = useNewest();
  const readAgain = useCallback(async () => {
    const isNewest = begin();
    try {
      // Without the records the flags are still worth seeing.
      const [flags, records] = await Promise.all([api.listFlags(), api.flagRecords().catch(() => ({}))]);
      if (!isNewest()) return;
      setRead({ flags, records });
      setProblem(null);
      reportReadProblem(false);
    } catch (error) {
      if (!isNewest()) return;
      setProblem(problemOf(error));
      reportReadProblem(true);
    }
  }, [api, begin, reportReadProblem]);
  useEffect(() => {
    readAgain();
    return onSynced(readAgain);
  }, [readAgain, onSynced]);

  /** Shows a flag as just settled. */
  function settled(flag: Flag) {
    // An answer asked for before would show it open again.
    begin();
    setRead(before => before && { ...before, flags: before.flags.map(one => (one.id === flag.id ? flag : one)) });
  }
  return { read, problem, readAgain, settled };
}
