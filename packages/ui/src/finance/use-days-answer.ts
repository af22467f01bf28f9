import { type Answered, useAnswer } from '../reading/use-answer.ts';
import type { DayRange } from './report-days.ts';

export const NO_DAYS: DayRange = { from: '', to: '' };

/**
 * Loads data for the selected days, or nothing if `range` is null. If the response also depends on something else, such as a
 * vendor's id, pass that as `of`. The data is loaded again when the days or `of` change. To reload it at another time, change
 * `round`.
 */
export const useDaysAnswer = <Answer>(
  range: DayRange | null,
  of: string,
  read: (days: DayRange) => Promise<Answer>,
  round?: unknown,
): Answered<Answer> => useAnswer(range && [range.from, range.to, of].join(' '), () => read(range ?? NO_DAYS), round);
