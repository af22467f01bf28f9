import { isFlaggedMark } from '@orvane/domain';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { EvaluatedEntry } from './entry-model.ts';
import type { Entry } from './use-entry.ts';
import { markWords, shownMark } from './value-marks.ts';

/**
 * How long, in ms, a value must stay unchanged before a screen reader announces that it is out of range. While the user is still
 * typing, the first digit alone is nearly always out of range.
 */
const STANDS_MS = 500;

/**
 * Makes a screen reader announce the last changed value if it is out of range or was marked by hand, for example as "high". Other
 * values that are recalculated meanwhile aren't announced.
 */
export function MarkAnnouncement({ entry }: { entry: Pick<Entry, 'edits' | 'typing' | 'evaluated'> }) {
  const [said, say] = useState('');
  const sayMark = useEffectEvent((code: string) => say(wordsFor(entry.evaluated.get(code))));
  const last = useRef<{ code: string; timer: ReturnType<typeof setTimeout> }>(undefined);
  const { edits, typing } = entry;
  useEffect(() => {
    if (edits === 0 || typeof typing !== 'string') return;
    // If the user is still typing in the same field, its planned announcement is cancelled. If the user has moved to another
    // field, the mark of the previous field, such as "high", is still announced.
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
