// People type a column from a printout without looking up. Where the cursor was kept or a question has opened, what they type
// next was meant for the value after it: it must neither end up in this one nor answer the question.
import { type KeyboardEvent, useRef } from 'react';

type Key = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'altKey' | 'metaKey'>;

export const typesText = ({ key, ctrlKey, altKey, metaKey }: Key): boolean => key.length === 1 && !ctrlKey && !altKey && !metaKey;

const GOES_ON: ReadonlySet<string> = new Set(['Enter', 'Tab', 'ArrowDown', 'Shift']);

export interface KeptValue {
  /** The person meant to go on, and the cursor stayed. */
  keep(field: EventTarget): void;
  /**
   * Whether this key was not meant for this value: typed on unseen, or an Enter or Tab held so long that it would skip one.
   * Any key that could correct the value ends that.
   */
  isBlind(event: KeyboardEvent): boolean;
  /** A click into the value ends it too. */
  onPointerDown(): void;
}

export function useKeptValue(): KeptValue {
  const kept = useRef<EventTarget | null>(null);
  return {
    keep(field) {
      kept.current = field;
    },
    isBlind(event) {
      if (event.repeat && (event.key === 'Enter' || event.key === 'Tab')) return true;
      if (typesText(event) && event.target === kept.current) return true;
      if (!GOES_ON.has(event.key)) kept.current = null;
      return false;
    },
    onPointerDown() {
      kept.current = null;
    },
  };
}

/** Hears the keys around a question's buttons: the Enter that ends a value typed on unseen answers nothing. */
export function useSeenAnswer(): (event: KeyboardEvent) => void {
  const typesOn = useRef(false);
  return event => {
    if (event.key !== 'Enter' && event.key !== ' ') {
      typesOn.current ||= typesText(event);
      return;
    }
    // With Ctrl held it is the key that asked.
    if (typesOn.current || event.ctrlKey || event.metaKey) event.preventDefault();
    if (event.key === 'Enter') typesOn.current = false;
  };
}
