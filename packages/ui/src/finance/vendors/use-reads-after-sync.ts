import { useCallback, useEffect, useRef } from 'react';
import type { ShellLink } from '../../frame/shell-link.ts';

/** How many `onSynced` events trigger a reload. The first event may come before the server has the new record. */
const CALLS = 2;

/**
 * Reloads after a sync, because a new record shows in the server's response only once it was sent. Call the returned function
 * after saving a record: `read` then runs after each of the next two events.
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
