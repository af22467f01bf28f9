import type { KeyboardEvent } from 'react';

/**
 * For the form of a dialog. Enter that ends the composing of a word is no submission; in a choice it is one, though the engine
 * has none there.
 */
export function sendByEnter(event: KeyboardEvent<HTMLFormElement>): void {
  if (event.key !== 'Enter' || event.defaultPrevented) return;
  if (event.nativeEvent.isComposing) event.preventDefault();
  if (!(event.target instanceof HTMLSelectElement) || event.repeat) return;
  event.preventDefault();
  event.currentTarget.requestSubmit();
}
