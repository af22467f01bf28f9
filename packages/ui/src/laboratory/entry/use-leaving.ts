import { type RefObject, useCallback, useEffect, useRef, useState } from 'react';

/** The leave that was stopped, and the sentences of what is not saved. */
type Unsaved = { key: string; what: string[] };

/** Keys that neither type nor move: "again" is the key or choice that follows them. */
const WAITING_KEYS: ReadonlySet<string> = new Set(['Control', 'Shift', 'Alt', 'Meta', 'Escape']);

/** Leaves typed results: what waits is saved first, and what can't be is named once before it is left behind. */
export function useLeaving(area: RefObject<HTMLElement | null>, leaveAll: () => Promise<string[]>[]) {
  const busy = useRef(false);
  const latest = useRef<Unsaved | null>(null);
  const [unsaved, setUnsaved] = useState<Unsaved | null>(null);

  const show = useCallback((next: Unsaved | null) => {
    latest.current = next;
    setUnsaved(next);
  }, []);

  useEffect(() => {
    const forget = ({ key, target }: KeyboardEvent) => {
      if (!latest.current || WAITING_KEYS.has(key)) return;
      // The keys of a list beside it may be about to make the same choice again.
      const isElsewhere = target !== document.body && target instanceof Node && !area.current?.contains(target);
      if (!isElsewhere) show(null);
    };
    window.addEventListener('keydown', forget, true);
    return () => window.removeEventListener('keydown', forget, true);
  }, [area, show]);

  /** Runs alone: no leave begins meanwhile. */
  async function hold<Result>(work: () => Promise<Result>): Promise<Result> {
    busy.current = true;
    try {
      return await work();
    } finally {
      busy.current = false;
    }
  }

  /** Goes by `go` unless something is left unsaved; the same `key` again goes all the same. Answers whether it went. */
  async function leave(key: string, go: () => unknown): Promise<boolean> {
    if (busy.current) return false;
    return hold(async () => {
      const what = (await Promise.all(leaveAll())).flat();
      const stays = what.length > 0 && latest.current?.key !== key;
      show(stays ? { key, what } : null);
      if (!stays) await go();
      return !stays;
    });
  }

  return { unsaved, leave, hold, isBusy: () => busy.current };
}
