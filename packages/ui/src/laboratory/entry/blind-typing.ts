// People type a column from a printout without looking up. Where the cursor was kept or a question has opened, what they type
// next was meant for the value after it: it must neither end up in this one nor answer the question.
import { type KeyboardEvent, useRef } from 'react';

type Key = Pick<KeyboardEvent, 'key' | 'ctrlKey' | 'altKey' | 'metaKey'>;

export const typesText = ({ key, ctrlKey, altKey, metaKey }: Key): boolean => key.length === 1 && !ctrlKey && !altKey && !metaKey;

/** Whoever pauses this long, in ms, has looked up: between two values of a list nobody does. */
export const LOOKS_UP_MS = 2000;

/** Keys that lead on from a value, or are held with one that does. */
const GOES_ON: ReadonlySet<string> = new Set(['Enter', 'Tab', 'ArrowDown', 'Shift', 'Control', 'Meta']);

interface KeptValue {
  /** The person meant to go on, and the cursor stayed. */
  keep(event: KeyboardEvent): void;
  /** Whether a key was not meant for this value: typed on unseen, or held so long that it would skip one. */
  isBlind(event: KeyboardEvent): boolean;
  /** A click, another field, or a key that could correct the value ends it. */
  forgets: { onPointerDown: () => void; onBlur: () => void };
}

export function useKeptValue(): KeptValue {
  const kept = useRef<{ field: EventTarget; at: number } | null>(null);
  const forget = () => {
    kept.current = null;
  };
  return {
    keep({ target, timeStamp }) {
      kept.current = { field: target, at: timeStamp };
    },
    isBlind(event) {
      const { key, repeat, target, timeStamp } = event;
      if (repeat && (key === 'Tab' || (key === 'Enter' && target instanceof HTMLInputElement))) return true;
      if (!GOES_ON.has(key) && !typesText(event)) forget();
      if (!kept.current || !typesText(event)) return false;
      const isUnseen = target === kept.current.field && timeStamp - kept.current.at < LOOKS_UP_MS;
      kept.current = isUnseen ? { field: target, at: timeStamp } : null;
      return isUnseen;
    },
    forgets: { onPointerDown: forget, onBlur: forget },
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
