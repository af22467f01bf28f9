import { useEffect, useState } from 'react';

const MINUTE_MS = 60_000;

/**
 * Returns a number that increases every minute while `isShown` is true. This updates texts such as "5 min late" without loading
 * data.
 */
export function useMinuteCounter(isShown: boolean): number {
  const [minutes, setMinutes] = useState(0);
  useEffect(() => {
    if (!isShown) return;
    const timer = setInterval(() => setMinutes(minutes => minutes + 1), MINUTE_MS);
    return () => clearInterval(timer);
  }, [isShown]);
  return minutes;
}
