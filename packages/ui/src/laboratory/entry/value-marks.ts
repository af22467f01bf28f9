// The Flag column of every place that shows a test's values: whether a value is judged, its mark in words, and its letter.
import type { CopiedParameter, Mark } from '@orvane/contracts';
import { isFlaggedMark, numericValue } from '@orvane/domain';
import { markText } from '../lab-text.ts';
import { type EvaluatedEntry, isBlank } from './entry-model.ts';

export interface FlagLetter {
  letter: 'C' | 'H' | 'L' | 'A';
  word: string;
  critical: boolean;
}

/** As the boards and the printed report read them. */
export const FLAG_LETTER = {
  high: { letter: 'H', word: 'High' },
  low: { letter: 'L', word: 'Low' },
  abnormal: { letter: 'A', word: 'Abnormal' },
} as const satisfies Partial<Record<Mark, Pick<FlagLetter, 'letter' | 'word'>>>;

const CRITICAL: FlagLetter = { letter: 'C', word: 'Critical', critical: true };

/** A text, or a choice without normal answers, is never marked. */
export const isJudged = ({ resultType, normalOptions = [] }: CopiedParameter): boolean =>
  resultType === 'choice' ? normalOptions.length > 0 : resultType !== 'text';

type Marked = Pick<EvaluatedEntry, 'implausible' | 'markOverride' | 'mark'>;

/** Far outside the range: shown so that the person looks twice, and neither stored nor printed. */
export const isCritical = ({ implausible, markOverride, mark }: Marked): boolean =>
  implausible && markOverride === null && (mark === 'high' || mark === 'low');

export function markWords(entry: EvaluatedEntry): string {
  const { markOverride, mark, param } = entry;
  if (markOverride) return `${markText(markOverride) || 'Normal'} (set by hand)`;
  if (!isJudged(param) || isBlank(entry)) return '';
  return isCritical(entry) ? CRITICAL.word : markText(mark);
}

/** The mark that a row shows; blank values and those that are never judged have none. */
export function shownMark(entry: EvaluatedEntry): Mark | null {
  if (entry.markOverride) return entry.markOverride;
  return isJudged(entry.param) && !isBlank(entry) ? entry.mark : null;
}

export function flagOf(entry: Marked & { shown: Mark | null }): FlagLetter | null {
  const { shown } = entry;
  if (!isFlaggedMark(shown)) return null;
  if (isCritical(entry)) return CRITICAL;
  return { ...FLAG_LETTER[shown], critical: false };
}

/** Whether a number went up or down since the patient's result before; nothing for texts and limits. */
export function trendArrow(typed: string, before: string): '↑' | '↓' | '' {
  const [now, then] = [numericValue(typed), numericValue(before)];
  if (now === null || then === null || now === then) return '';
  return now > then ? '↑' : '↓';
}
