// People type a column from a printout without looking up. When the cursor was kept on a value, what they type next was meant
// for the value after it, and must not end up in this one.
import { type KeyboardEvent, useRef } from 'react';

type Key = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'altKey' | 'metaKey'>;

export const typesText = ({ key, ctrlKey, altKey, metaKey }: Key): boolean => key.length === 1 && !ctrlKey && !altKey && !metaKey;

const GOES_ON: ReadonlySet<string> = new Set(['Enter', 'Tab', 'ArrowDown', 'Shift']);

export interface BlindTyping {
  /** The person meant to go on, and the cursor stayed. */
  kept(field: EventTarget): void;
  /** Whether this key types on unseen. Any key or click that corrects the value ends that. */
  isBlind(event: KeyboardEvent): boolean;
  corrects(): void;
}

export function useBlindTyping(): BlindTyping {
  const keptOn = useRef<EventTarget | null>(null);
  return {
    kept(field) {
      keptOn.current = field;
    },
    isBlind(event) {
      if (typesText(event) && event.target === keptOn.current) return true;
      if (!GOES_ON.has(event.key)) keptOn.current = null;
      return false;
    },
    corrects() {
      keptOn.current = null;
    },
  };
}
