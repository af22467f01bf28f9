import { Button } from '@orvane/ui-kit';
import { type KeyboardEvent, type ReactNode, useRef } from 'react';
import { dropsBlind, leaveToChange, lookedUp } from './blind-typing.ts';

type DoubtfulQuestionProps = {
  value: string;
  /** Asks whether the value is right. */
  children: ReactNode;
  onConfirm: () => void;
  onCancel: () => void;
};

/** Stands under a value far outside its range until the person says whether it is right. */
export function DoubtfulQuestion({ value, children, onConfirm, onCancel }: DoubtfulQuestionProps) {
  const yes = useRef<HTMLButtonElement>(null);

  function answer(goOn: () => void) {
    lookedUp();
    goOn();
  }
  function change() {
    answer(onCancel);
    leaveToChange();
  }

  function hearKey(event: KeyboardEvent) {
    const { key, shiftKey, target, nativeEvent } = event;
    // Back from here leads to the value, as it would from the next one.
    const leadsBack = shiftKey && target === yes.current && (key === 'Enter' || key === 'Tab');
    if (key !== 'Escape' && !leadsBack) return dropsBlind(nativeEvent);
    event.preventDefault();
    event.stopPropagation();
    change();
  }

  return (
    <div
      role="alert"
      data-question=""
      onKeyDown={hearKey}
      className="flex flex-wrap items-center gap-x-3 gap-y-1.5 pb-1.5 font-semibold text-warn"
    >
      <span>{children}</span>
      <span className="flex flex-wrap gap-2">
        <Button ref={yes} size="xs" autoFocus onClick={() => answer(onConfirm)}>
          Yes, {value.trim()} is right (Enter)
        </Button>
        <Button size="xs" onClick={change}>
          No, change it (Esc)
        </Button>
      </span>
    </div>
  );
}
