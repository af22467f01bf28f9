import { isPartOfPress, UNSEEN_MS, useSeen } from '@orvane/ui-kit';
import { type RefObject, useCallback, useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { lateSaves, useLateSaves } from '../../saving/record-saves.ts';
import { GoOnContext } from '../../saving/use-go-on.ts';

/** The leave that was stopped, the sentences of what is not saved, and what was under way. */
type Unsaved = { key: string; what: string[]; underWay: string };

/** Leaves typed results: what waits is saved first, and what can't be is named once before it is left behind. */
export function useLeaving(area: RefObject<HTMLElement | null>, leaveAll: () => Promise<string[]>[]) {
  const { goOn } = useContext(GoOnContext);
  const latest = useRef<Unsaved | null>(null);
  const [unsaved, setUnsaved] = useState<Unsaved | null>(null);
  const toldFor = useSeen(unsaved);

  const show = useCallback((next: Unsaved | null) => {
    latest.current = next;
    setUnsaved(next);
  }, []);

  const underWay = useLateSaves();
  useLayoutEffect(() => {
    if (latest.current && latest.current.underWay !== underWay) show(null);
  }, [underWay, show]);

  useEffect(() => {
    const forget = (event: KeyboardEvent) => {
      const { key, target } = event;
      // "Again" is the key or choice that follows these.
      if (!latest.current || key === 'Escape' || isPartOfPress(event)) return;
      // The keys of a list beside it may be about to make the same choice again.
      const isElsewhere = target !== document.body && target instanceof Node && !area.current?.contains(target);
      if (!isElsewhere) show(null);
    };
    window.addEventListener('keydown', forget, true);
    return () => window.removeEventListener('keydown', forget, true);
  }, [area, show]);

  /** Goes by `go` unless something is left unsaved; the same `key` again leaves what was named. Answers whether it went. */
  async function leave(key: string, go: () => unknown): Promise<boolean> {
    // The second of a double press was made before anything was told.
    const isAgain = latest.current?.key === key && toldFor() >= UNSEEN_MS;
    return goOn(async () => {
      const late = lateSaves();
      const what = late.length > 0 ? late : (await Promise.all(leaveAll())).flat();
      const named = isAgain && latest.current ? latest.current.what : [];
      const stays = what.some(sentence => !named.includes(sentence));
      // What is told already stays told: asked too early again and again, it would never be left.
      const isTold = latest.current?.key === key && latest.current.what.join() === what.join();
      if (!stays || !isTold) show(stays ? { key, what, underWay: late.join(' ') } : null);
      if (!stays) await go();
      return !stays;
    });
  }

  /** Without being asked to, so whatever was named before is named again. */
  function leaveByItself(go: () => unknown): Promise<boolean> {
    show(null);
    return leave('Escape', go);
  }

  return { unsaved, leave, leaveByItself };
}
