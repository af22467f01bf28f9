import { TYPING_PAUSE_MS } from '@orvane/ui-kit';
import { type Ref, useCallback, useEffect, useEffectEvent, useImperativeHandle, useRef } from 'react';
import { useDoneMessage } from './use-done-message.ts';
import type { Matches } from './use-search-with-highlight.ts';

export type Say = (text: string) => void;

/** A line that only screen readers read. It must be on the page before its first text, or that text isn't announced. */
export function ScreenReaderStatus({ sayRef }: { sayRef: Ref<Say> }) {
  const [said, say] = useDoneMessage();
  useImperativeHandle(sayRef, () => say, [say]);
  return (
    <span role="status" className="sr-only">
      {said}
    </span>
  );
}

/** Screen readers announce the same text again only if the status element was empty for this long, in ms. */
const AGAIN_MS = 100;

/**
 * Announces "Saved." to screen readers. Needed for forms that close after saving, because the save bar that shows this message
 * closes with them.
 */
export function useAnnounceSaved() {
  const sayRef = useRef<Say>(null);
  const saySaved = useCallback(() => {
    sayRef.current?.('');
    setTimeout(() => sayRef.current?.('Saved.'), AGAIN_MS);
  }, []);
  return { saidLine: <ScreenReaderStatus sayRef={sayRef} />, saySaved };
}

type SaidMatchInput<Row> = {
  query: string;
  matches: Matches<Row>;
  nameOf: (row: Row) => string;
  /** Whether the search box has the focus. If not, screen readers announce nothing, because Enter wouldn't choose a match. */
  hasFocus: boolean;
  say: Say;
  /** What screen readers announce if Enter would choose no match. */
  none?: string;
};

/**
 * Announces the highlighted match to screen readers. After ↓ or ↑, this happens immediately. After typing, it happens only once
 * the user has paused.
 */
export function useAnnounceMatch<Row>({ query, matches, nameOf, hasFocus, say, none = '' }: SaidMatchInput<Row>): void {
  const { rows, chosenByEnter, isMoved } = matches;
  const sayRow = useEffectEvent((row: Row | undefined, place: string) => {
    if (hasFocus) say(row ? `${nameOf(row)}, ${place}` : none);
  });
  const typedAt = useRef(0);
  useEffect(() => {
    typedAt.current = performance.now();
    // Empties the announcement. Otherwise screen readers wouldn't announce the same match again.
    if (query) say('');
  }, [query, say]);
  useEffect(() => {
    if (!rows) return;
    const waitMs = isMoved ? 0 : typedAt.current + TYPING_PAUSE_MS - performance.now();
    const timer = setTimeout(() => sayRow(rows[chosenByEnter], `${chosenByEnter + 1} of ${rows.length}`), waitMs);
    return () => clearTimeout(timer);
  }, [rows, chosenByEnter, isMoved]);
}
