import { useLatest } from '@orvane/ui-kit';
import { useCallback, useEffect, useRef, useState } from 'react';

type Polled<Value> = {
  /** The newest response, or undefined before the first one. */
  value: Value | undefined;
  /** Reloads the data now. Resolves once the read has succeeded or failed. */
  refresh: () => Promise<void>;
};

/**
 * Loads data at once, and again every `everyMs` while the component is mounted. A failed read keeps the old data, and outdated
 * responses are ignored. `about` identifies what the data belongs to, such as the lab. When `about` changes, the old data is
 * removed.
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
