import { ignoreTypingUntilNoticeClosed, isFocusLost, useIgnorePressesWhile } from '@orvane/ui-kit';
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { flushSync } from 'react-dom';
import { listLateSaveMessages, type RecordSave, savesToWaitFor, subscribeToSaveStatus } from './record-saves.ts';
import { LONGEST_WAIT_MS } from './wait-briefly-for-running-saves.ts';

type StepRules<Step> = {
  /** Whether all unsaved text is being saved at the moment. Only text that the action `step` would discard counts. */
  isSaving: (step: Step) => boolean;
  losesTyping: (step: Step) => boolean;
  take: (step: Step) => void;
  /** Asks the user to confirm the action. Called if a save takes too long, or if the action would discard unsaved text. */
  ask: (step: Step) => void;
};

/**
 * An action that waits for running saves. `saves` are the saves that were running when the user requested the action.
 * `isTypingSent` is true if typed text was being saved at that time.
 */
type Asked<Step> = { step: Step; isTypingSent: boolean; saves: readonly RecordSave[] };

/**
 * Delays an action, such as opening another page, until running saves have ended. If a save is refused, the action is cancelled.
 */
export function useStepAfterSave<Step>({ isSaving, losesTyping, take, ask }: StepRules<Step>) {
  const [waiting, setWaiting] = useState<Asked<Step> | null>(null);
  /** An action that has waited until all running saves ended. The action runs after the next render. */
  const [due, setDue] = useState<Asked<Step> | null>(null);
  const [missed, setMissed] = useState<Asked<Step> | null>(null);
  const from = useRef<Element>(null);
  useIgnorePressesWhile(waiting !== null);

  const isRefused = ({ step, isTypingSent, saves }: Asked<Step>) =>
    (isTypingSent && losesTyping(step)) || saves.some(save => save.isRefused);
  const takeOrAsk = (step: Step) => (losesTyping(step) || listLateSaveMessages().length > 0 ? ask(step) : take(step));
  const takeDue = useEffectEvent(takeOrAsk);
  const askNow = useEffectEvent(ask);

  // Watches the saves only while an action waits for them to end. Otherwise every save would re-render the components that use
  // this hook.
  const isAwaited = useSyncExternalStore(subscribeToSaveStatus, () => waiting !== null && savesToWaitFor().length > 0);
  const isAnswered = waiting !== null && !isAwaited && !isSaving(waiting.step);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Refusals are checked only when the last save has ended.
  useEffect(() => {
    if (waiting === null || !isAnswered) return;
    setWaiting(null);
    if (isRefused(waiting)) {
      setMissed(waiting);
      ignoreTypingUntilNoticeClosed();
    } else setDue(waiting);
  }, [waiting, isAnswered]);
  useEffect(() => {
    if (due === null) return;
    setDue(null);
    takeDue(due.step);
  }, [due]);
  // `missed` is the action that was cancelled because a save was refused. It is kept until that save is discarded or sent again.
  const isMissed = useSyncExternalStore(
    subscribeToSaveStatus,
    () => missed !== null && !isSaving(missed.step) && isRefused(missed),
  );
  if (missed !== null && !isMissed) setMissed(null);

  useEffect(() => {
    if (waiting === null) return;
    const timer = setTimeout(() => {
      for (const save of savesToWaitFor()) save.isLate = true;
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
    const saves = savesToWaitFor();
    const isTypingSent = isSaving(step);
    // If the action would discard text that isn't being saved, waiting for running saves doesn't help. So this returns false, and
    // the caller asks the user whether to discard the text.
    if (!isTypingSent && (saves.length === 0 || losesTyping(step))) return false;
    from.current = document.activeElement;
    for (const { hurry } of saves) hurry?.();
    setWaiting({ step, isTypingSent, saves });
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
