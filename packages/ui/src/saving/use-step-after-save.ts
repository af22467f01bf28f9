import { holdTyping, isFocusLost, useHeldPresses } from '@orvane/ui-kit';
import { useEffect, useEffectEvent, useRef, useState, useSyncExternalStore } from 'react';
import { flushSync } from 'react-dom';
import { LONGEST_WAIT_MS } from './last-saves.ts';
import { awaitedSaves, lateSaves, onRecordSaves, type RecordSave } from './record-saves.ts';

type StepRules<Step> = {
  /** All that the step would lose is being saved. */
  isSaving: (step: Step) => boolean;
  losesTyping: (step: Step) => boolean;
  take: (step: Step) => void;
  /**
   * The person decides, and reads what it is about: no answer has come for as long as people wait, or there is typing that was
   * never sent.
   */
  ask: (step: Step) => void;
};

/** With what was being saved when it was asked for: the typing itself, or in the open record. */
type Asked<Step> = { step: Step; isTypingSent: boolean; saves: readonly RecordSave[] };

/**
 * The one manner of going on: a step asked for while a save runs waits for its answer. After a refusal it comes to nothing, and so
 * does what is typed on: that was meant for what the step would have opened.
 */
export function useStepAfterSave<Step>({ isSaving, losesTyping, take, ask }: StepRules<Step>) {
  const [waiting, setWaiting] = useState<Asked<Step> | null>(null);
  /** Answered, and taken once what was waited for is drawn. */
  const [due, setDue] = useState<Asked<Step> | null>(null);
  const [missed, setMissed] = useState<Asked<Step> | null>(null);
  const from = useRef<Element>(null);
  useHeldPresses(waiting !== null);

  const isRefused = ({ step, isTypingSent, saves }: Asked<Step>) =>
    (isTypingSent && losesTyping(step)) || saves.some(save => save.isRefused);
  const takeOrAsk = (step: Step) => (losesTyping(step) || lateSaves().length > 0 ? ask(step) : take(step));
  const takeDue = useEffectEvent(takeOrAsk);
  const askNow = useEffectEvent(ask);

  // Asked only while a step waits: else each save would draw whoever uses this again.
  const isAwaited = useSyncExternalStore(onRecordSaves, () => waiting !== null && awaitedSaves().length > 0);
  const isAnswered = waiting !== null && !isAwaited && !isSaving(waiting.step);
  // biome-ignore lint/correctness/useExhaustiveDependencies: Refusals count at the moment when the last save is answered.
  useEffect(() => {
    if (waiting === null || !isAnswered) return;
    setWaiting(null);
    if (isRefused(waiting)) {
      setMissed(waiting);
      holdTyping();
    } else setDue(waiting);
  }, [waiting, isAnswered]);
  useEffect(() => {
    if (due === null) return;
    setDue(null);
    takeDue(due.step);
  }, [due]);
  // It is said of what was refused, until that is given up or sent again.
  const isMissed = useSyncExternalStore(onRecordSaves, () => missed !== null && !isSaving(missed.step) && isRefused(missed));
  if (missed !== null && !isMissed) setMissed(null);

  useEffect(() => {
    if (waiting === null) return;
    const timer = setTimeout(() => {
      for (const save of awaitedSaves()) save.isLate = true;
      // First, so that a question finds the keyboard where it was.
      flushSync(() => setWaiting(null));
      askNow(waiting.step);
    }, LONGEST_WAIT_MS);
    return () => clearTimeout(timer);
  }, [waiting]);

  // What makes way takes no typing, and so lost the keyboard.
  useEffect(() => {
    if (waiting === null && isFocusLost() && from.current instanceof HTMLElement) from.current.focus();
  }, [waiting]);

  /** Whether the step has to wait: then it is taken once all is saved. */
  function waits(step: Step): boolean {
    const saves = awaitedSaves();
    const isTypingSent = isSaving(step);
    // About typing that was never sent the person is asked at once.
    if (!isTypingSent && (saves.length === 0 || losesTyping(step))) return false;
    from.current = document.activeElement;
    for (const { hurry } of saves) hurry?.();
    setWaiting({ step, isTypingSent, saves });
    return true;
  }

  return {
    waiting: waiting?.step ?? null,
    /** What the last refusal kept from opening. */
    missed: missed?.step ?? null,
    waits,
    /** Takes the step now, once all is saved, or when the person says so. */
    goOn: (step: Step) => waits(step) || takeOrAsk(step),
  };
}
