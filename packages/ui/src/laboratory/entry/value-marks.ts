// The letters and words of the Flag column, such as "H" for "High", wherever a test's values are shown.
import type { CopiedParameter, Mark } from '@orvane/contracts';
import { isFlaggedMark, numericValue } from '@orvane/domain';
import { markText } from '../lab-text.ts';
import { type EvaluatedEntry, isBlank } from './entry-model.ts';

export interface FlagLetter {
  letter: 'C' | 'H' | 'L' | 'A';
  word: string;
  critical: boolean;
}

/** The letter and word shown for each mark. The letters are the same as on the printed report. */
export const FLAG_LETTER = {
  high: { letter: 'H', word: 'High' },
  low: { letter: 'L', word: 'Low' },
  abnormal: { letter: 'A', word: 'Abnormal' },
} as const satisfies Partial<Record<Mark, Pick<FlagLetter, 'letter' | 'word'>>>;

const CRITICAL: FlagLetter = { letter: 'C', word: 'Critical', critical: true };

/**
 * Whether a parameter's values can be marked, for example as high. Texts can't, nor can choices without a list of normal options.
 */
export const isJudged = ({ resultType, normalOptions = [] }: CopiedParameter): boolean =>
  resultType === 'choice' ? normalOptions.length > 0 : resultType !== 'text';

type Marked = Pick<EvaluatedEntry, 'implausible' | 'markOverride' | 'mark'>;

/** Whether a value is so far outside its range that the user should check it. This is only shown, not stored or printed. */
export const isCritical = ({ implausible, markOverride, mark }: Marked): boolean =>
  implausible && markOverride === null && (mark === 'high' || mark === 'low');

export function markWords(entry: EvaluatedEntry): string {
  const { markOverride, mark, param } = entry;
  if (markOverride) return `${markText(markOverride) || 'Normal'} (set by hand)`;
  if (!isJudged(param) || isBlank(entry)) return '';
  return isCritical(entry) ? CRITICAL.word : markText(mark);
}

/**
 * The mark shown beside a value, such as "High". If the value is blank or is never marked automatically, only a mark set by hand
 * is shown.
 */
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

/** Shows whether a number rose or fell since the patient's previous result. Empty for texts and for limits such as <0.1. */
export function trendArrow(typed: string, before: string): '↑' | '↓' | '' {
  const [now, then] = [numericValue(typed), numericValue(before)];
  if (now === null || then === null || now === then) return '';
  return now > then ? '↑' : '↓';
}
