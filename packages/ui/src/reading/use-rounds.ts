import { useShown } from '@orvane/ui-kit';
import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import type { ShellLink } from '../frame/shell-link.ts';
import { localToday } from '../words/lab-time-zone.ts';

/** So that late times do not go stale. */
export const REREAD_MS = 60_000;

type Rounds = {
  round: number;
  readAgain: () => void;
  /** Stands around a screen that is kept behind others. Out of sight it reads nothing; back in sight it reads at once. */
  place: RefObject<HTMLDivElement | null>;
  isShown: boolean;
};

/**
 * Counts the reasons to read again, as the round of `useAnswer`: each finished sync, each new day, and each change that the
 * screen tells of. A list that shows how late things are has one more each minute, and whenever the window comes back to the front.
 */
export function useRounds({ onSynced }: Pick<ShellLink, 'onSynced'>, rereadMs?: number): Rounds {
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
    return onSynced(readAgain);
  }, [onSynced, isShown, readAgain]);

  // Without a connection no sync tells of a new day.
  useEffect(() => {
    if (!isShown) return;
    let day = localToday();
    const timer = setInterval(() => {
      const today = localToday();
      if (today !== day) readAgain();
      day = today;
    }, REREAD_MS);
    return () => clearInterval(timer);
  }, [isShown, readAgain]);

  useEffect(() => {
    if (rereadMs === undefined) return;
    const timer = setInterval(readAgain, rereadMs);
    window.addEventListener('focus', readAgain);
    return () => {
      clearInterval(timer);
      window.removeEventListener('focus', readAgain);
    };
  }, [readAgain, rereadMs]);

  return { round, readAgain, place, isShown };
}
