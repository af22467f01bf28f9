import { useEffect } from 'react';
import type { ShellLink } from '../frame/shell-link.ts';
import { useAnswer } from '../reading/use-answer.ts';
import { codeOf } from '../words/refusal.ts';
import { OFFLINE_CODES } from './waiting-items.ts';

export const REFRESH_MS = 60_000;

/** Why the last reading brought nothing; at most one of the three. */
type Trouble = { problem: string | null; offline: boolean; needsLogin: boolean };

/** What one block of Home shows. A reading that fails leaves what was read before. */
export type BlockState<Data> = Trouble & {
  /** Null until there is a first answer. */
  data: Data | null;
  /** Reads again now. */
  reload: () => void;
};

const NONE: Trouble = { problem: null, offline: false, needsLogin: false };

function troubleOf(error: unknown): Trouble {
  const code = codeOf(error);
  if (OFFLINE_CODES.includes(code)) return { ...NONE, offline: true };
  if (code === 'NEEDS_ONLINE_LOGIN') return { ...NONE, needsLogin: true };
  return { ...NONE, problem: 'This could not be read. Try again soon.' };
}

type BlockOptions = {
  /** False for what no sync changes, as the answers of the lab's server. */
  onSync?: boolean;
};

/** Reads one block for itself while it is shown: at once, every minute, and after each sync. */
export function useBlock<Data>(
  read: () => Promise<Data>,
  shell: Pick<ShellLink, 'onSynced'>,
  { onSync = true }: BlockOptions = {},
): BlockState<Data> {
  const { answer: data, refusal, readAgain: reload } = useAnswer('block', read);

  const { onSynced } = shell;
  useEffect(() => {
    const timer = setInterval(reload, REFRESH_MS);
    const stopHearing = onSync ? onSynced(reload) : undefined;
    return () => {
      clearInterval(timer);
      stopHearing?.();
    };
  }, [reload, onSync, onSynced]);

  return { data, ...(refusal === null ? NONE : troubleOf(refusal)), reload };
}
