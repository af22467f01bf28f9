import type { KeyboardEvent } from 'react';

/**
 * Submits a dialog's form by Enter where the browser wouldn't: in a select, on the arrows of a date field, and with Ctrl held.
 * Enter that finishes IME input doesn't submit.
 */
export function submitOnEnter(event: KeyboardEvent<HTMLFormElement>): void {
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
