import { ignoreTypingUntilNoticeClosed, isFocusLost, useIgnorePressesWhile } from '@orvane/ui-kit';
import { startTransition, useEffect, useEffectEvent, useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react';
import { flushSync } from 'react-dom';
import {
  LONGEST_WAIT_MS,
  listLateSaveMessages,
  type SaveDetails,
  type SaveScope,
  savesToWaitFor,
  subscribeToSaves,
} from './running-saves.ts';

type StepRules<Step> = {
  /** What the action leaves. By default, it only leaves the open record. */
  leaves?: (step: Step) => SaveScope;
  /** Whether the action would discard unsaved text. Text that is being saved counts too. */
  losesTyping: (step: Step) => boolean;
  take: (step: Step) => void;
  /** Asks the user to confirm the action. Called if a save takes too long, or if the action would discard unsaved text. */
  ask: (step: Step) => void;
};

/** An action that waits for running saves. `saves` are the saves that were running when the user requested the action. */
type Asked<Step> = { step: Step; left: SaveScope; saves: readonly SaveDetails[] };

const leavesRecord = () => 'record' as const;

/**
 * Delays an action, such as opening another page, until running saves have ended. If a save is refused, the action is cancelled.
 */
export function useStepAfterSave<Step>({ leaves = leavesRecord, losesTyping, take, ask }: StepRules<Step>) {
  const [waiting, setWaiting] = useState<Asked<Step> | null>(null);
  /** An action that has waited until all running saves ended. The action runs once their results are rendered. */
  const [due, setDue] = useState<Asked<Step> | null>(null);
  const [missed, setMissed] = useState<Asked<Step> | null>(null);
  const from = useRef<Element>(null);
  useIgnorePressesWhile(waiting !== null);

  const isRefused = ({ saves }: Asked<Step>) => saves.some(save => save.isRefused);
  const takeOrAsk = (step: Step) => (losesTyping(step) || listLateSaveMessages(leaves(step)).length > 0 ? ask(step) : take(step));
  const takeDue = useEffectEvent(takeOrAsk);
  const askNow = useEffectEvent(ask);

  // Watches the saves only while an action waits for them to end. Otherwise every save would re-render the components that use
  // this hook.
  const isAwaited = useSyncExternalStore(subscribeToSaves, () => waiting !== null && savesToWaitFor(waiting.left).length > 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Refusals are checked only when the last save has ended.
  useEffect(() => {
    if (waiting === null || isAwaited) return;
    if (isRefused(waiting)) {
      setWaiting(null);
      setMissed(waiting);
      ignoreTypingUntilNoticeClosed();
      return;
    }
    // A transition is rendered after all other changes. By then, the forms have reported whether they still have unsaved text.
    startTransition(() => {
      setWaiting(null);
      setDue(waiting);
    });
  }, [waiting, isAwaited]);
  // A layout effect, because the action must run before the next key press. That key is meant for the next page, not for this one.
  useLayoutEffect(() => {
    if (due === null) return;
    setDue(null);
    takeDue(due.step);
  }, [due]);
  // `missed` is the action that was cancelled because a save was refused. It is kept until that save is discarded or sent again.
  const isMissed = useSyncExternalStore(subscribeToSaves, () => missed !== null && isRefused(missed));
  if (missed !== null && !isMissed) setMissed(null);

  useEffect(() => {
    if (waiting === null) return;
    const timer = setTimeout(() => {
      for (const save of savesToWaitFor(waiting.left)) save.isLate = true;
      // First enables the record's fields again and restores the focus. The dialog that opens next can then return the focus to
      // the same field when it closes.
      flushSync(() => setWaiting(null));
      askNow(waiting.step);
    }, LONGEST_WAIT_MS);
    return () => clearTimeout(timer);
  }, [waiting]);

  // While an action waits for saves, the record's fields are disabled and can lose the focus. This effect restores the focus.
  useEffect(() => {
    if (waiting === null && isFocusLost() && from.current instanceof HTMLElement) from.current.focus();
  }, [waiting]);

  /** Returns whether the action has to wait. If so, it runs once everything is saved. */
  function waits(step: Step): boolean {
    const left = leaves(step);
    const saves = savesToWaitFor(left);
    // If the user has typed more during the saves, waiting for them doesn't help. So this returns false, and the caller asks the
    // user at once whether to discard the text.
    if (saves.length === 0 || (losesTyping(step) && saves.every(({ isTypedOn }) => isTypedOn))) return false;
    from.current = document.activeElement;
    for (const { hurry } of saves) hurry?.();
    setWaiting({ step, left, saves });
    return true;
  }

  return {
    waiting: waiting?.step ?? null,
    /** The action, such as opening another record, that was cancelled because a save was refused. */
    missed: missed?.step ?? null,
    waits,
    /**
     * Runs the action, but first waits for running saves. If unsaved text would be lost or a save takes too long, the user is
     * asked first.
     */
    goOn: (step: Step) => waits(step) || takeOrAsk(step),
  };
}
