import { Button } from '@orvane/ui-kit';
import { type KeyboardEvent, type ReactNode, useRef } from 'react';

type DoubtfulQuestionProps = {
  value: string;
  /** The question, such as "Is 980 right?" */
  children: ReactNode;
  onConfirm: () => void;
  onCancel: () => void;
};

/** Shown under a value far outside its range. Asks the user whether to keep the value or to change it. */
export function DoubtfulQuestion({ value, children, onConfirm, onCancel }: DoubtfulQuestionProps) {
  const yes = useRef<HTMLButtonElement>(null);

  function hearKey(event: KeyboardEvent) {
    const { key, shiftKey, target } = event;
    // Shift+Enter or Shift+Tab on the first button goes back to the field with the doubtful value.
    const leadsBack = shiftKey && target === yes.current && (key === 'Enter' || key === 'Tab');
    if (key === 'Escape' || leadsBack) {
      event.preventDefault();
      event.stopPropagation();
      onCancel();
    }
    // A held Tab would skip the question.
    if (key === 'Tab' && event.repeat) event.preventDefault();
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
        <Button ref={yes} size="xs" autoFocus onClick={onConfirm}>
          Yes, {value.trim()} is right (Enter)
        </Button>
        <Button size="xs" onClick={onCancel}>
          No, change it (Esc)
        </Button>
      </span>
    </div>
  );
}
