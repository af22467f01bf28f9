import { useCallback, useEffect, useRef } from 'react';
import type { ShellLink } from '../../frame/shell-link.ts';

/**
 * The number of reloads after a save. `onSynced` also calls its listeners when the number of unsent records changes. So the first
 * call may come before the server has the record.
 */
const CALLS = 2;

/**
 * Call the returned function after saving a record. `read` then runs after each of the next two syncs, because the first sync may
 * have started too early to send the record.
 */
export function useReloadWhenSaveSynced(shell: Pick<ShellLink, 'onSynced'>, read: () => void): () => void {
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
