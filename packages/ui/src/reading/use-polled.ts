import { useLatest } from '@orvane/ui-kit';
import { useCallback, useEffect, useRef, useState } from 'react';

type Polled<Value> = {
  /** The newest answer; undefined until there is one. */
  value: Value | undefined;
  /** Reads at once, and settles when the answer is in. */
  refresh: () => Promise<void>;
};

/**
 * Reads at once and then again and again while the caller is shown. A failed read keeps the answer before it, and an answer
 * that comes after one asked for later is dropped. `about` names what is read where that may change: nothing read of the one
 * is taken for the other.
 */
export function usePolled<Value>(read: () => Promise<Value>, everyMs: number, about = ''): Polled<Value> {
  const [value, setValue] = useState<Value>();
  const latestRead = useLatest(read);
  const asked = useRef(0);
  const taken = useRef(0);
  const readAbout = useRef(about);

  const refresh = useCallback(async () => {
    const ticket = ++asked.current;
    try {
      const answer = await latestRead.current();
      if (ticket < taken.current) return;
      taken.current = ticket;
      setValue(answer);
    } catch {}
  }, [latestRead]);

  useEffect(() => {
    if (readAbout.current !== about) {
      readAbout.current = about;
      taken.current = asked.current + 1;
      setValue(undefined);
    }
    refresh();
    const timer = setInterval(refresh, everyMs);
    return () => clearInterval(timer);
  }, [refresh, everyMs, about]);

  return { value, refresh };
}
