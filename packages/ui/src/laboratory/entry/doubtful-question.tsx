import { Button } from '@orvane/ui-kit';
import type { KeyboardEvent, ReactNode } from 'react';
import { useSeenAnswer } from './blind-typing.ts';

type DoubtfulQuestionProps = {
  value: string;
  /** Asks whether the value is right. */
  children: ReactNode;
  onConfirm: () => void;
  onCancel: () => void;
};

/** Stands under a value far outside its range until the person says whether it is right. */
export function DoubtfulQuestion({ value, children, onConfirm, onCancel }: DoubtfulQuestionProps) {
  const hearAnswer = useSeenAnswer();

  function goBack(event: KeyboardEvent) {
    if (event.key !== 'Escape') return;
    event.preventDefault();
    event.stopPropagation();
    onCancel();
  }

  return (
    <div role="alert" onKeyDown={goBack} className="flex flex-wrap items-center gap-x-3 gap-y-1.5 pb-1.5 font-semibold text-warn">
      <span>{children}</span>
      <span className="flex flex-wrap gap-2">
        <Button size="xs" autoFocus onKeyDown={hearAnswer} onClick={onConfirm}>
          Yes, {value.trim()} is right (Enter)
        </Button>
        <Button size="xs" onClick={onCancel}>
          No, change it (Esc)
        </Button>
      </span>
    </div>
  );
}
