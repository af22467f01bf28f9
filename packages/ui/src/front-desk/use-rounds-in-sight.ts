import { useShown } from '@orvane/ui-kit';
import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import type { ShellLink } from '../frame/shell-link.ts';

/**
 * Counts the reasons to read a list again, for a screen that the shell keeps behind others: out of sight it reads nothing, and
 * back in sight it reads at once what was done elsewhere meanwhile. `place` stands around the list.
 */
export function useRoundsInSight(shell: Pick<ShellLink, 'onSynced'>): {
  round: number;
  readAgain: () => void;
  place: RefObject<HTMLDivElement | null>;
} {
  const [round, setRound] = useState(0);
  const readAgain = useCallback(() => setRound(round => round + 1), []);
  const [place, isShown] = useShown<HTMLDivElement>(true);
  const wasHidden = useRef(false);

  useEffect(() => {
    if (!isShown) {
      wasHidden.current = true;
      return;
    }
    if (wasHidden.current) readAgain();
    return shell.onSynced(readAgain);
  }, [shell, isShown, readAgain]);
  return { round, readAgain, place };
}
