import { useCallback, useEffect, useRef } from 'react';
import type { ShellLink } from '../../frame/shell-link.ts';

/**
 * After a record is saved, each of the next two syncs reloads the data. The first sync may have started too early to send the
 * record; the second one sends it.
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
