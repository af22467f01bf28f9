import { useCallback, useEffect, useState } from 'react';
import type { ShellLink } from '../../frame/shell-link.ts';

/** So that late times do not go stale. */
export const REREAD_MS = 60_000;

/**
 * Counts the reasons to read a list again: each finished sync, and each change that its screen tells of. A list that shows how
 * late things are has one more each minute, and whenever the window comes back to the front.
 */
export function useRounds(shell: Pick<ShellLink, 'onSynced'>, rereadMs?: number): [round: number, readAgain: () => void] {
  const [round, setRound] = useState(0);
  const readAgain = useCallback(() => setRound(round => round + 1), []);

  useEffect(() => shell.onSynced(readAgain), [shell, readAgain]);
  useEffect(() => {
    if (rereadMs === undefined) return;
    const timer = setInterval(readAgain, rereadMs);
    window.addEventListener('focus', readAgain);
    return () => {
      clearInterval(timer);
      window.removeEventListener('focus', readAgain);
    };
  }, [readAgain, rereadMs]);

  return [round, readAgain];
}
