import type { KeyboardEvent } from 'react';

/**
 * For the form of a dialog. Enter that ends the composing of a word is no submission; in a choice it is one, though the engine
 * has none there, and so it is with Ctrl, which hands bring along from the screens that it saves.
 */
export function sendByEnter(event: KeyboardEvent<HTMLFormElement>): void {
  if (event.key !== 'Enter' || event.defaultPrevented) return;
  if (event.nativeEvent.isComposing) return event.preventDefault();
  const isLeftOut = event.target instanceof HTMLSelectElement || (event.ctrlKey && !(event.target instanceof HTMLButtonElement));
  if (!isLeftOut || event.repeat) return;
  event.preventDefault();
  event.currentTarget.requestSubmit();
}
