import type { KeyboardEvent } from 'react';

/** A held Enter presses again and again: what it opened it would answer, and what it closed it would open anew. */
export function pressOnce(event: KeyboardEvent): void {
  if (event.key === 'Enter' && event.repeat) event.preventDefault();
}
