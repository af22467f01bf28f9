import { useCallback, useEffect, useRef } from 'react';
import type { ShellLink } from '../../frame/shell-link.ts';

/** The first call may come from the pending count alone, before the server has the record. */
const CALLS = 2;

/**
 * What is recorded here reaches the server with a sync, and only then shows in what the server answers. The function given back
 * marks a record as made; `read` runs on the next calls after it.
 */
export function useReadsAfterSync(shell: Pick<ShellLink, 'onSynced'>, read: () => void): () => void {
  const left = useRef(0);
  useEffect(
    () =>
      shell.onSynced(() => {
        if (left.current === 0) return;
        left.current--;
        read();
      }),
    [shell, read],
  );
  return useCallback(() => {
    left.current = CALLS;
  }, []);
}
