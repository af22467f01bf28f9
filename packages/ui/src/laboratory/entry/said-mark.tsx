import { isFlaggedMark } from '@orvane/domain';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { EvaluatedEntry } from './entry-model.ts';
import type { Entry } from './use-entry.ts';
import { markWords, shownMark } from './value-marks.ts';

/** The first digit of nearly every value is out of its range, so a mark is said once the value has stood this long, in ms. */
const STANDS_MS = 500;

/** Tells a screen reader when the value typed last is out of its range or marked by hand, but nothing of those worked out
 * from it. */
export function SaidMark({ entry }: { entry: Pick<Entry, 'edits' | 'typing' | 'evaluated'> }) {
  const [said, say] = useState('');
  const sayMark = useEffectEvent((code: string) => say(wordsFor(entry.evaluated.get(code))));
  const last = useRef<{ code: string; timer: ReturnType<typeof setTimeout> }>(undefined);
  const { edits, typing } = entry;
  useEffect(() => {
    if (edits === 0 || typeof typing !== 'string') return;
    // The value before it is still said.
    if (last.current?.code === typing) clearTimeout(last.current.timer);
    const timer = setTimeout(() => sayMark(typing), STANDS_MS);
    last.current = { code: typing, timer };
  }, [edits, typing]);
  return (
    <span role="status" className="sr-only">
      {said}
    </span>
  );
}

function wordsFor(value: EvaluatedEntry | undefined): string {
  if (!value || (!value.markOverride && !isFlaggedMark(shownMark(value)))) return '';
  return `${value.param.name} ${value.value.trim()}: ${markWords(value)}`;
}
