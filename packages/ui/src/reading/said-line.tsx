import { type Ref, useCallback, useEffect, useEffectEvent, useImperativeHandle, useRef } from 'react';
import { useDone } from './use-done.ts';
import type { Matches } from './use-matches.ts';

export type Say = (text: string) => void;

/** Tells a screen reader what others see change. It stands there from the start, or its first words would go unheard. */
export function SaidLine({ sayRef }: { sayRef: Ref<Say> }) {
  const [said, say] = useDone();
  useImperativeHandle(sayRef, () => say, [say]);
  return (
    <span role="status" className="sr-only">
      {said}
    </span>
  );
}

/** The same words are heard again only after they were gone for so long. */
const AGAIN_MS = 100;

/** For a form that goes away once it is saved, and takes along the save bar that would say so. */
export function useSaidSaved() {
  const sayRef = useRef<Say>(null);
  const saySaved = useCallback(() => {
    sayRef.current?.('');
    setTimeout(() => sayRef.current?.('Saved.'), AGAIN_MS);
  }, []);
  return { saidLine: <SaidLine sayRef={sayRef} />, saySaved };
}

/** Nobody hears a row out that changes with the next letter. */
const TYPED_ON_MS = 500;

type SaidMatchInput<Row> = {
  query: string;
  matches: Matches<Row>;
  nameOf: (row: Row) => string;
  /** Whether Enter would take the row now. */
  hasFocus: boolean;
  say: Say;
  /** What stands there when nothing matches. */
  none?: string;
};

/** Says whom or what Enter takes, or that there is none: at once after ↓ or ↑, but while typing only after the last letter. */
export function useSaidMatch<Row>({ query, matches, nameOf, hasFocus, say, none = '' }: SaidMatchInput<Row>): void {
  const { rows, highlighted, isMoved } = matches;
  const sayRow = useEffectEvent((row: Row | undefined, place: string) => {
    if (hasFocus) say(row ? `${nameOf(row)}, ${place}` : none);
  });
  const typedAt = useRef(0);
  useEffect(() => {
    typedAt.current = performance.now();
    // Found once more, it is said once more.
    if (query) say('');
  }, [query, say]);
  useEffect(() => {
    if (!rows) return;
    const waitMs = isMoved ? 0 : typedAt.current + TYPED_ON_MS - performance.now();
    const timer = setTimeout(() => sayRow(rows[highlighted], `${highlighted + 1} of ${rows.length}`), waitMs);
    return () => clearTimeout(timer);
  }, [rows, highlighted, isMoved]);
}
