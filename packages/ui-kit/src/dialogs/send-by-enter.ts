import type { KeyboardEvent } from 'react';

/**
 * For the form of a dialog. Enter that ends the composing of a word is no submission; in a choice it is one, though the engine
 * has none there, and so it is with Ctrl, which hands bring along from the screens that it saves.
 */
export function sendByEnter(event: KeyboardEvent<HTMLFormElement>): void {
  if (event.key !== 'Enter' || event.defaultPrevented) return;
  const { target, ctrlKey, repeat, nativeEvent } = event;
  const isLeftOut = target instanceof HTMLSelectElement || (ctrlKey && !(target instanceof HTMLButtonElement));
  if (nativeEvent.isComposing) event.preventDefault();
  else if (isLeftOut && !repeat) {
    event.preventDefault();
    event.currentTarget.requestSubmit();
  }
}
