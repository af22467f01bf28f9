import type { KeyboardEvent } from 'react';

/**
 * For the form of a dialog. Enter that ends the composing of a word is no submission; in a choice and on a day's arrow it is one,
 * though the engine has none there, and so it is with Ctrl, which hands bring along from the screens that it saves.
 */
export function sendByEnter(event: KeyboardEvent<HTMLFormElement>): void {
  if (event.key !== 'Enter' || event.defaultPrevented) return;
  const { target, ctrlKey, nativeEvent } = event;
  const isChoice = target instanceof Element && target.matches('select, [data-day-arrow]');
  const isLeftOut = isChoice || (ctrlKey && !(target instanceof HTMLButtonElement));
  if (nativeEvent.isComposing) event.preventDefault();
  else if (isLeftOut) {
    event.preventDefault();
    event.currentTarget.requestSubmit();
  }
}
