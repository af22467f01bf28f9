import {
  ignoreTypingAfterNothingOpened,
  ignoreTypingUntilNoticeClosed,
  isFocusLost,
  useIgnorePressesWhile,
  useLatest,
} from '@orvane/ui-kit';
import { createContext, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { type SaveScope, savesInterruptedBy, waitForSaves } from './running-saves.ts';

type Rules<Action> = {
  /** What the action leaves: the open record, the screen, or everything. */
  leaves: (action: Action) => SaveScope;
  /**
   * Whether the user must confirm the action, for example because it would discard unsaved text. `isSaving` is true if a save still
   * runs although the user has waited for it.
   */
  mustAsk: (action: Action, isSaving: boolean) => boolean;
  /** Carries out the action. Returns false, or a promise of false, if the user stays. */
  go: (action: Action) => unknown;
  /** Whether text typed next is meant for another record. If the user stays, this text is ignored. */
  isForAnother?: (action: Action) => boolean;
  /** Asks the user to confirm the action. May return a promise of whether the user has left. */
  ask: (action: Action) => unknown;
};

/** Waits for running saves before an action that leaves something, such as opening another record or closing the window. */
export function useLeaveAfterSaves<Action>(rules: Rules<Action>) {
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

  /**
   * Waits for running saves, then carries out the action. Asks the user first if unsaved text would be lost or a save takes too
   * long. If a save is refused, the user stays. Resolves to whether the user has left.
   */
  async function goOn(action: Action): Promise<boolean> {
    const scope = latestRules.current.leaves(action);
    const saves = savesInterruptedBy(scope);
    if (saves.length === 0) return goOrAsk(action, false, ignoreTypingAfterNothingOpened);

    waiting.current = action;
    const focused = document.activeElement;
    setWaiting(true);
    for (const { hurry } of saves) hurry?.();
    await waitForSaves(scope);
    // If the user has chosen something else meanwhile, nothing more happens for the old choice. So this promise never resolves.
    if (waiting.current !== action) return new Promise(() => {});

    // This is checked before the next render. A form that closes in that render counts as saving for a moment, but its save isn't
    // slow.
    const isSaving = savesInterruptedBy(scope).length > 0;
    // Renders the results of the saves. The forms then report whether they still have unsaved text.
    flushSync(() => setWaiting(false));
    // The record's fields were disabled during the wait and may have lost the focus.
    if (isFocusLost() && focused instanceof HTMLElement) focused.focus();
    if (saves.some(({ isRefused }) => isRefused)) {
      ignoreTypingUntilNoticeClosed();
      return false;
    }
    // The next page must appear before the next key press, because that key is meant for the next page.
    return flushSync(() => goOrAsk(action, isSaving, ignoreTypingUntilNoticeClosed));
  }

  async function goOrAsk(action: Action, isSaving: boolean, ignoreTyping: () => void): Promise<boolean> {
    const { mustAsk, go, isForAnother, ask } = latestRules.current;
    if (mustAsk(action, isSaving)) return (await ask(action)) === true;
    const hasLeft = (await go(action)) !== false;
    if (!hasLeft && isForAnother?.(action)) ignoreTyping();
    return hasLeft;
  }

  return { goOn, isWaiting };
}

/** An action that leaves the open record. */
export type LeaveRecord = {
  go: () => unknown;
  /**
   * Called instead of `go` if something may be unsaved. Calls `go`, or shows a warning and returns false. Left out if the
   * record stays open, because the user has chosen it again.
   */
  goOrWarn?: ((go: () => void) => unknown) | undefined;
  /** Whether another record opens. */
  opensAnother?: boolean;
};

export const leaveRecord = ({ go, goOrWarn }: LeaveRecord): unknown => (goOrWarn ? goOrWarn(go) : go());

/** For components inside an open record: `goOn` leaves the record. While it waits for running saves, `isWaiting` is true. */
export const GoOnContext = createContext({
  goOn: async (action: LeaveRecord): Promise<boolean> => (await leaveRecord(action)) !== false,
  isWaiting: false,
});
