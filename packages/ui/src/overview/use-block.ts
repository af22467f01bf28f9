import { useEffect } from 'react';
import type { ShellLink } from '../menu/shell-link.ts';
import { useAnswer } from '../reading/use-answer.ts';
import { codeOf } from '../words/refusal.ts';
import { OFFLINE_CODES } from './waiting-items.ts';

export const REFRESH_MS = 60_000;

/** Why the last read failed. At most one of the three is set. */
type Trouble = { problem: string | null; offline: boolean; needsLogin: boolean };

/** The state of one card on the Home page. A failed reload keeps the data that was loaded before. */
export type BlockState<Data> = Trouble & {
  /** The loaded data, or null until the first response. */
  data: Data | null;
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
  /**
   * Whether to reload after each sync. False for data that isn't stored on this computer, but requested from the server each
   * time.
   */
  onSync?: boolean;
};

/**
 * Loads the data for a part of the Home page when it is shown, then every minute and after each sync. With `onSync: false`, syncs
 * are ignored.
 */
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
