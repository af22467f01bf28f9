import {
  ignoreTypingAfterNothingOpened,
  ignoreTypingUntilNoticeClosed,
  isFocusLost,
  useIgnorePressesWhile,
  useLatest,
} from '@orvane/ui-kit';
import { createContext, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { flushSync } from 'react-dom';
import {
  listLateSaveMessages,
  type SaveDetails,
  type SaveScope,
  savesToWaitFor,
  subscribeToSaves,
  waitForSaves,
} from './running-saves.ts';

type Rules<Action> = {
  /** What the action leaves: the open record, the screen, or everything. */
  leaves: (action: Action) => SaveScope;
  /** Whether the action would discard unsaved text. Text that is being saved counts too. */
  losesTyping: (action: Action) => boolean;
  /** Carries out the action. Returns false, or a promise of false, if the user stays. */
  go: (action: Action) => unknown;
  /** Asks the user to confirm the action. Called if a save takes too long, or if the action would discard unsaved text. */
  ask?: (action: Action) => void;
};

const isAnyRefused = (saves: readonly SaveDetails[]) => saves.some(({ isRefused }) => isRefused);

/**
 * Waits for running saves before an action that leaves something, such as opening another record or closing the window. `name` is
 * the name of what the action opens.
 */
export function useLeaveAfterSaves<Action extends { name?: string | undefined }>(rules: Rules<Action>) {
  // The rules may change while an action waits for saves.
  const latestRules = useLatest(rules);
  const [isWaiting, setWaiting] = useState(false);
  useIgnorePressesWhile(isWaiting);
  /** The action that waits for saves. If the user chooses several records meanwhile, only the last one opens. */
  const waiting = useRef<Action>(null);
  // If this component closes, the waiting action is dropped.
  useEffect(
    () => () => {
      waiting.current = null;
    },
    [],
  );

  /** The action that was cancelled because a save was refused. Kept until this save is discarded or sent again. */
  const [cancelled, setCancelled] = useState<{ action: Action; saves: readonly SaveDetails[] } | null>(null);
  const isStillRefused = useSyncExternalStore(subscribeToSaves, () => cancelled !== null && isAnyRefused(cancelled.saves));
  if (cancelled && !isStillRefused) setCancelled(null);

  /**
   * Waits for running saves, then carries out the action. Asks the user first if unsaved text would be lost or a save takes too
   * long. If a save is refused, the user stays. Resolves to whether the user has left.
   */
  async function goOn(action: Action): Promise<boolean> {
    const { leaves, losesTyping } = latestRules.current;
    const saves = savesToWaitFor(leaves(action));
    // If the user has typed more during the saves, the new text isn't saved by them. So the user is asked at once, without waiting.
    const isInVain = losesTyping(action) && saves.every(({ isTypedOn }) => isTypedOn);
    if (saves.length === 0 || isInVain) return goOrAsk(action, ignoreTypingAfterNothingOpened);

    waiting.current = action;
    const focused = document.activeElement;
    setWaiting(true);
    for (const { hurry } of saves) hurry?.();
    await waitForSaves(leaves(action));
    // If the user has chosen something else meanwhile, nothing more happens for the old choice. So this promise never resolves.
    if (waiting.current !== action) return new Promise(() => {});

    // Slow saves must be marked before the next render. A form that closes in that render counts as saving for a moment, but its
    // save isn't slow.
    for (const save of savesToWaitFor(leaves(action))) save.isLate = true;
    // Renders the results of the saves. The forms then report whether they still have unsaved text.
    flushSync(() => setWaiting(false));
    // The record's fields were disabled during the wait and may have lost the focus.
    if (isFocusLost() && focused instanceof HTMLElement) focused.focus();
    if (isAnyRefused(saves)) {
      setCancelled({ action, saves });
      ignoreTypingUntilNoticeClosed();
      return false;
    }
    // The next page must appear before the next key press, because that key is meant for the next page.
    return flushSync(() => goOrAsk(action, ignoreTypingUntilNoticeClosed));
  }

  /** Calls `ignoreTyping` if nothing opened, because the user may already be typing for the next record. */
  async function goOrAsk(action: Action, ignoreTyping: () => void): Promise<boolean> {
    const { leaves, losesTyping, go, ask } = latestRules.current;
    if (ask && (losesTyping(action) || listLateSaveMessages(leaves(action)).length > 0)) {
      ask(action);
      return false;
    }
    const hasLeft = (await go(action)) !== false;
    if (!hasLeft && action.name !== undefined) ignoreTyping();
    return hasLeft;
  }

  return {
    goOn,
    isWaiting,
    /** The name of what wasn't opened because a save was refused. Null if there is nothing. */
    unopened: cancelled?.action.name ?? null,
  };
}

/** Leaves the open record. `go` returns false if the user stays. `name` is the name of the record to open next, if any. */
type LeaveRecord = { go: () => unknown; name?: string | undefined };

/** Waits for running saves before the user leaves the open record. */
export const useLeaveRecordAfterSaves = () =>
  useLeaveAfterSaves<LeaveRecord>({ leaves: () => 'record', losesTyping: () => false, go: ({ go }) => go() });

/** For components inside an open record: `goOn` leaves the record. While it waits for running saves, `isWaiting` is true. */
export const GoOnContext = createContext<Pick<ReturnType<typeof useLeaveRecordAfterSaves>, 'goOn' | 'isWaiting'>>({
  goOn: async ({ go }) => (await go()) !== false,
  isWaiting: false,
});
