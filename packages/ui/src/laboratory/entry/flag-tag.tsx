/*
 * Draws a flag as a coloured letter, while a screen reader gets the whole word instead of the
 * letter.
 */
import { Pill } from '@orvane/ui-kit';
import type { FlagLetter } from './value-marks.ts';

export function FlagTag({ flag: { letter, word, critical } }: { flag: FlagLetter }) {
  return (
    <span title={word}>
      <Pill tone={critical ? 'critical' : 'late'}>
        <span aria-hidden="true">{letter}</span>
        <span className="sr-only">{word}</span>
      </Pill>
    </span>
  );
}
