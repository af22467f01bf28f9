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

type StepRules<Step> = {
  /** What the step leaves. By default, it only leaves the open record. */
  leaves?: (step: Step) => SaveScope;
  /** Whether the step would discard unsaved text. Text that is being saved counts too. */
  losesTyping?: (step: Step) => boolean;
  /** Takes the step. Returns false, or a promise of false, if the user stays. */
  go: (step: Step) => unknown;
  /** Asks the user to confirm the step. Called if a save takes too long, or if the step would discard unsaved text. */
  ask?: (step: Step) => void;
};

const leavesRecord = () => 'record' as const;
const losesNothing = () => false;
const isAnyRefused = (saves: readonly SaveDetails[]) => saves.some(({ isRefused }) => isRefused);

/**
 * Waits for running saves before a step that leaves something, such as opening another record or closing the window. `name` is the
 * name of what the step opens.
 */
export function useLeaveAfterSaves<Step extends { name?: string | undefined }>(rules: StepRules<Step>) {
  const { leaves = leavesRecord, losesTyping = losesNothing } = rules;
  const latestRules = useLatest(rules);
  const [isWaiting, setWaiting] = useState(false);
  useIgnorePressesWhile(isWaiting);
  /** The step that waits for saves. If the user chooses several records meanwhile, only the last one opens. */
  const waiting = useRef<Step>(null);
  useEffect(
    () => () => {
      waiting.current = null;
    },
    [],
  );

  /** The step that was cancelled because a save was refused. Kept until this save is discarded or sent again. */
  const [cancelled, setCancelled] = useState<{ step: Step; saves: readonly SaveDetails[] } | null>(null);
  const isStillRefused = useSyncExternalStore(subscribeToSaves, () => cancelled !== null && isAnyRefused(cancelled.saves));
  if (cancelled && !isStillRefused) setCancelled(null);

  /**
   * Waits for running saves, then takes the step. First asks the user if unsaved text would be lost or a save takes too long. If a
   * save is refused, the user stays. Resolves to whether the user has left.
   */
  async function goOn(step: Step): Promise<boolean> {
    const saves = savesToWaitFor(leaves(step));
    // If the user has typed more during the saves, waiting for them doesn't help. The user is then asked at once.
    const isInVain = losesTyping(step) && saves.every(({ isTypedOn }) => isTypedOn);
    if (saves.length === 0 || isInVain) return goOrAsk(step, ignoreTypingAfterNothingOpened);

    waiting.current = step;
    const focused = document.activeElement;
    setWaiting(true);
    for (const { hurry } of saves) hurry?.();
    await waitForSaves(leaves(step));
    // If the user has chosen something else meanwhile, nothing more happens for the old choice.
    if (waiting.current !== step) return new Promise(() => {});

    for (const save of savesToWaitFor(leaves(step))) save.isLate = true;
    // Renders the results of the saves. The forms then know whether they still have unsaved text.
    flushSync(() => setWaiting(false));
    // The record's fields were disabled during the wait and may have lost the focus.
    if (isFocusLost() && focused instanceof HTMLElement) focused.focus();
    if (isAnyRefused(saves)) {
      setCancelled({ step, saves });
      ignoreTypingUntilNoticeClosed();
      return false;
    }
    // The next page must appear before the next key press, because that key is meant for the next page.
    return flushSync(() => goOrAsk(step, ignoreTypingUntilNoticeClosed));
  }

  /** `ignoreTyping` is called if the user stays, because they may already be typing for the record that didn't open. */
  async function goOrAsk(step: Step, ignoreTyping: () => void): Promise<boolean> {
    const { leaves = leavesRecord, losesTyping = losesNothing, go, ask } = latestRules.current;
    if (ask && (losesTyping(step) || listLateSaveMessages(leaves(step)).length > 0)) {
      ask(step);
      return false;
    }
    const hasLeft = (await go(step)) !== false;
    if (!hasLeft && step.name !== undefined) ignoreTyping();
    return hasLeft;
  }

  return {
    goOn,
    isWaiting,
    /** The name of what wasn't opened because a save was refused. Null if there is nothing. */
    unopened: cancelled?.step.name ?? null,
  };
}

/** A step that leaves the open record. `go` returns false if the user stays. `name` is the name of the record to open next. */
type RecordStep = { go: () => unknown; name?: string | undefined };

/** Waits for running saves before the user leaves the open record. */
export const useLeaveRecordAfterSaves = () => useLeaveAfterSaves<RecordStep>({ go: ({ go }) => go() });

/** For components inside an open record: `goOn` leaves the record. While it waits for running saves, `isWaiting` is true. */
export const GoOnContext = createContext<Pick<ReturnType<typeof useLeaveRecordAfterSaves>, 'goOn' | 'isWaiting'>>({
  goOn: async ({ go }) => (await go()) !== false,
  isWaiting: false,
});
