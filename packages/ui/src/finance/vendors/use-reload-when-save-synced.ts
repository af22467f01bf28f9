import { useCallback, useEffect, useRef } from 'react';
import type { ShellLink } from '../../frame/shell-link.ts';

/**
 * After a save, the data is reloaded the next two times that `onSynced` calls its listener. The first time may only mean that
 * there is a new unsent record, which the server doesn't have yet.
 */
const CALLS = 2;

/** Call the returned function after saving a record. `read` then runs the next two times that `onSynced` calls its listener. */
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
