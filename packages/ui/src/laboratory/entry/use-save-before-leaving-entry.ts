import { isIncompletePress, UNSEEN_MS, useMsSinceUnexpectedChange } from '@orvane/ui-kit';
import { type RefObject, useCallback, useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { listLateSaveMessages, useLateSaves } from '../../saving/running-saves.ts';
import { GoOnContext } from '../../saving/use-leave-after-saves.ts';

/**
 * Describes why the user couldn't leave result entry. `key` identifies the user's action, so that a second attempt is recognised.
 * `what` names the unsaved values, and `underWay` names running saves.
 */
type Unsaved = { key: string; what: string[]; underWay: string };

/**
 * Saves the typed results, then leaves the result entry. If something can't be saved, the first attempt only shows a warning. A
 * second attempt leaves without saving it.
 */
export function useSaveBeforeLeavingEntry(area: RefObject<HTMLElement | null>, leaveAll: () => Promise<string[]>[]) {
  const { goOn } = useContext(GoOnContext);
  const latest = useRef<Unsaved | null>(null);
  const [unsaved, setUnsaved] = useState<Unsaved | null>(null);
  const toldFor = useMsSinceUnexpectedChange(unsaved);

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
      // Most keys remove the warning about unsaved values. Esc doesn't, because a second Esc leaves without saving. Keys such as
      // Ctrl and Num Lock don't either, because they do nothing by themselves.
      if (!latest.current || key === 'Escape' || isIncompletePress(event)) return;
      // Keys pressed outside result entry don't remove the warning about unsaved values. The user may have chosen another invoice
      // in the list, and can choose it again to leave without saving.
      const isElsewhere = target !== document.body && target instanceof Node && !area.current?.contains(target);
      if (!isElsewhere) show(null);
    };
    window.addEventListener('keydown', forget, true);
    return () => window.removeEventListener('keydown', forget, true);
  }, [area, show]);

  /**
   * Leaves result entry by calling `go`. If values are unsaved, the first call of `leave` only shows a warning. A second call of
   * `leave` with the same `key` calls `go`. Resolves to whether `go` was called.
   */
  async function leave(key: string, go: () => unknown): Promise<boolean> {
    // A second attempt to leave discards what can't be saved. But a quick double press counts as one attempt, because the user
    // can't have read the warning yet.
    const isAgain = latest.current?.key === key && toldFor() >= UNSEEN_MS;
    const leaveNow = async () => {
      const late = listLateSaveMessages();
      const what = late.length > 0 ? late : (await Promise.all(leaveAll())).flat();
      const named = isAgain && latest.current ? latest.current.what : [];
      const stays = what.some(sentence => !named.includes(sentence));
      // The same warning isn't shown again. After a warning appears, Esc is ignored for a moment, and showing the warning again
      // would restart this moment. A user who keeps pressing Esc could then never leave.
      const isTold = latest.current?.key === key && latest.current.what.join() === what.join();
      if (!stays || !isTold) show(stays ? { key, what, underWay: late.join(' ') } : null);
      if (!stays) await go();
      return !stays;
    };
    return goOn({ go: leaveNow });
  }

  /**
   * Leaves result entry after the last test was submitted. If values are unsaved, this always shows a warning instead of leaving.
   * Only the user may decide to leave without saving.
   */
  function leaveByItself(go: () => unknown): Promise<boolean> {
    show(null);
    return leave('Escape', go);
  }

  return { unsaved, leave, leaveByItself };
}
