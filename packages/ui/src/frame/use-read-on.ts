import { useEffect, useRef, useState } from 'react';
import { useNewest } from '../reading/use-newest.ts';

/**
 * Reads whenever the mark moves, and keeps the answer to the newest read. Null asks for nothing; then, and after a read
 * that failed, there is `none`.
 */
export function useReadOn<Value>(mark: string | null, read: () => Promise<Value>, none: Value): Value {
  const [value, setValue] = useState(none);
  const latest = useRef({ read, none });
  latest.current = { read, none };
  const begin = useNewest();
  useEffect(() => {
    const isNewest = begin();
    async function readAgain() {
      const { read, none } = latest.current;
      const answer = mark === null ? none : await read().catch(() => none);
      if (isNewest()) setValue(answer);
    }
    readAgain();
  }, [mark, begin]);
  return value;
}
