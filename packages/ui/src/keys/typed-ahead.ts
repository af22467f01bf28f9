// Hands know by heart the way to what they work on, and type on at once: keys that come before it is there wait for it.
import { typesText } from '@orvane/ui-kit';
import { useCallback, useLayoutEffect, useRef } from 'react';

const WAITING_KEYS: ReadonlySet<string> = new Set(['Enter', 'Tab', 'Backspace', 'Delete', 'ArrowDown', 'ArrowUp']);

export const takesTyping = (element: EventTarget | null): boolean =>
  (element instanceof HTMLInputElement || element instanceof HTMLTextAreaElement) && !element.readOnly;

/** Keeps the keys while something opens, unless the person types elsewhere. What it answers presses them where the cursor is. */
export function useTypedAhead(isOpening: boolean): () => void {
  const kept = useRef<KeyboardEvent[]>([]);
  useLayoutEffect(() => {
    if (!isOpening) return;
    const from = document.activeElement;
    kept.current = [];
    function keep(event: KeyboardEvent) {
      const isElsewhere = event.target !== from && takesTyping(event.target);
      if (isElsewhere || event.altKey || event.metaKey || !(typesText(event) || WAITING_KEYS.has(event.key))) return;
      event.preventDefault();
      event.stopPropagation();
      kept.current.push(event);
    }
    window.addEventListener('keydown', keep, true);
    return () => window.removeEventListener('keydown', keep, true);
  }, [isOpening]);
  return useCallback(() => void pressAgain(kept.current.splice(0)), []);
}

async function pressAgain(keys: readonly KeyboardEvent[]): Promise<void> {
  for (const { key, code, shiftKey, ctrlKey } of keys) {
    // Each is heard by what the one before has changed.
    await null;
    const again = new KeyboardEvent('keydown', { key, code, shiftKey, ctrlKey, bubbles: true, cancelable: true });
    const control = document.activeElement;
    if (!control?.dispatchEvent(again)) continue;
    if (key === 'Enter' && control instanceof HTMLButtonElement) control.click();
    else if (typesText(again)) document.execCommand('insertText', false, key);
    else if (key === 'Backspace') document.execCommand('delete');
    else if (key === 'Delete') document.execCommand('forwardDelete');
  }
}
