import { useEffect, useRef } from 'react';

/** Prints what is open, once, as soon as that is wanted and possible. */
export function usePrintOnOpen(isWanted: boolean, print: () => void): void {
  const printed = useRef(false);
  useEffect(() => {
    if (!isWanted || printed.current) return;
    printed.current = true;
    print();
  }, [isWanted, print]);
}
