import { holdTyping, isFocusLost, useHeldPresses } from '@orvane/ui-kit';
import { useEffect, useRef, useState } from 'react';

type StepRules<Step> = {
  /** All that the step would lose is being saved. */
  isSaving: (step: Step) => boolean;
  losesTyping: (step: Step) => boolean;
  take: (step: Step) => void;
};

/**
 * A step asked for while a save runs waits for its answer. After a refusal it comes to nothing, and so does what is typed on: that
 * was meant for what the step would have opened.
 */
export function useStepAfterSave<Step>({ isSaving, losesTyping, take }: StepRules<Step>) {
  const [waiting, setWaiting] = useState<Step | null>(null);
  const [missed, setMissed] = useState<Step | null>(null);
  const from = useRef<Element>(null);
  useHeldPresses(waiting !== null);

  const isAnswered = waiting !== null && !isSaving(waiting);
  useEffect(() => {
    if (waiting === null || !isAnswered) return;
    setWaiting(null);
    if (!losesTyping(waiting)) return take(waiting);
    setMissed(waiting);
    holdTyping();
  }, [waiting, isAnswered]);
  // It is said of what was refused, until that is given up or sent again.
  if (missed !== null && (isSaving(missed) || !losesTyping(missed))) setMissed(null);

  // What makes way takes no typing, and so lost the keyboard.
  useEffect(() => {
    if (waiting === null && isFocusLost() && from.current instanceof HTMLElement) from.current.focus();
  }, [waiting]);

  return {
    waiting,
    /** What the last refusal kept from opening. */
    missed,
    wait(step: Step) {
      from.current = document.activeElement;
      setWaiting(step);
    },
    /** The step is no longer waited for. */
    endWait: () => setWaiting(null),
  };
}
