import { type Answered, useAnswer } from '../reading/use-answer.ts';
import type { DayRange } from './report-days.ts';

export const NO_DAYS: DayRange = { from: '', to: '' };

/** Reads for the chosen days; while these can't be read, nothing. `of` names what else the answer depends on. */
export const useDaysAnswer = <Answer>(
  range: DayRange | null,
  of: string,
  read: (days: DayRange) => Promise<Answer>,
  round?: unknown,
): Answered<Answer> => useAnswer(range && [range.from, range.to, of].join(' '), () => read(range ?? NO_DAYS), round);
