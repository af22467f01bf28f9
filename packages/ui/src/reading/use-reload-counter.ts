import { useShown } from '@orvane/ui-kit';
import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';
import type { ShellLink } from '../menu/shell-link.ts';
import { currentLabDay } from './lab-time-zone.ts';

/** How often lists reload to update texts such as "5 min late", and how often pages check for a new day, in ms. */
export const REREAD_MS = 60_000;

type Rounds = {
  round: number;
  readAgain: () => void;
  /**
   * A ref for the element around the page, to find out whether the page is hidden. A hidden page reloads only when it is shown
   * again.
   */
  place: RefObject<HTMLDivElement | null>;
  isShown: boolean;
};

/**
 * `round` increases when the page should load its data again, for example after a sync or at midnight. If `rereadMs` is given,
 * this also happens every `rereadMs` milliseconds and when the window gets the focus.
 */
export function useReloadCounter({ onSynced }: Pick<ShellLink, 'onSynced'>, rereadMs?: number): Rounds {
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

  // Reloads the data when a new day begins. A sync would reload it too, but there are no syncs without a connection.
  useEffect(() => {
    if (!isShown) return;
    let day = currentLabDay();
    const timer = setInterval(() => {
      const today = currentLabDay();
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
