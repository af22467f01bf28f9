import { useCallback, useEffect, useRef } from 'react';
import type { ShellLink } from '../../menu/shell-link.ts';

/**
 * How many times the data is reloaded after a save. `onSynced` usually calls its listener twice: when there is a new unsent
 * record, and when the server has received it.
 */
const CALLS = 2;

/**
 * Call the returned function after saving a record. `read` then runs the next two times that `onSynced` calls its listener,
 * because the first call may come before the record is sent.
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
