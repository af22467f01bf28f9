import { Button } from '@orvane/ui-kit';
import { type KeyboardEvent, type ReactNode, useRef } from 'react';
import { typesText } from './blind-typing.ts';

export type DoubtfulQuestionProps = {
  value: string;
  /** Asks whether the value is right. */
  children: ReactNode;
  onConfirm: () => void;
  onCancel: () => void;
};

/** Stands under a value far outside its range until the person says whether it is right. */
export function DoubtfulQuestion({ value, children, onConfirm, onCancel }: DoubtfulQuestionProps) {
  /** The person types on without having seen the question: the Enter that ends that value is no answer to it. */
  const typesOn = useRef(false);

  function hear(event: KeyboardEvent) {
    const presses = event.key === 'Enter' || event.key === ' ';
    if (event.key === 'Escape') {
      event.preventDefault();
      event.stopPropagation();
      onCancel();
    } else if (presses && typesOn.current) {
      event.preventDefault();
      if (event.key === 'Enter') typesOn.current = false;
    } else if (!presses && typesText(event)) {
      typesOn.current = true;
    }
  }

  const shown = value.trim();
  return (
    <div role="alert" onKeyDown={hear} className="flex flex-wrap items-center gap-x-3 gap-y-1.5 font-semibold text-warn">
      <span>{children}</span>
      <span className="flex flex-wrap gap-2">
        <Button size="xs" autoFocus onClick={onConfirm}>
          Yes, {shown} is right (Enter)
        </Button>
        <Button size="xs" onClick={onCancel}>
          No, change it (Esc)
        </Button>
      </span>
    </div>
  );
}
