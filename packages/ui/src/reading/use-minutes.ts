import { useEffect, useState } from 'react';

const MINUTE_MS = 60_000;

/** Counts the minutes while `isShown`: how late things are changes with them, also where nothing is read again. */
export function useMinutes(isShown: boolean): number {
  const [minutes, setMinutes] = useState(0);
  useEffect(() => {
    if (!isShown) return;
    const timer = setInterval(() => setMinutes(minutes => minutes + 1), MINUTE_MS);
    return () => clearInterval(timer);
  }, [isShown]);
  return minutes;
}
