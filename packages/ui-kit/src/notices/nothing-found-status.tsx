import { useEffect, useState } from 'react';
import { useOnDialogOpened } from '../dialogs/dialog-opening.ts';

/** How long the user must pause typing, in ms, before screen readers announce the outcome of a search. */
export const TYPING_PAUSE_MS = 500;

/**
 * How long the announced text stays on the page, in ms. By then, screen readers have read it. If it stayed, users who move through
 * the page would hear it twice, because the search shows the same text.
 */
const STAYS_MS = 3000;

type NothingFoundStatusProps = {
  /** The text in the search box. */
  query: string;
  /** The text that the search shows because it has found nothing. Empty while it is running or if it has found something. */
  text: string;
};

/**
 * Announces to screen readers that a search has found nothing, once the user pauses typing. Render it before the user searches:
 * the first text of a new element isn't announced.
 */
export function NothingFoundStatus({ query, text }: NothingFoundStatusProps) {
  const [said, say] = useState('');
  useEffect(() => {
    // Screen readers announce the same text again only if the element was empty in between.
    say('');
    if (query.trim() === '') return;
    const timers = [setTimeout(() => say(text), TYPING_PAUSE_MS), setTimeout(() => say(''), TYPING_PAUSE_MS + STAYS_MS)];
    return () => timers.forEach(clearTimeout);
  }, [query, text]);
  // Clears the text when a dialog opens, because screen readers would announce it again when the dialog closes.
  useOnDialogOpened(() => say(''));
  return (
    <span aria-live="polite" className="sr-only">
      {said}
    </span>
  );
}
