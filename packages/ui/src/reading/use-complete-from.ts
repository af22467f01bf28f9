import type { Bridge } from '@orvane/requests';
import { useAnswer } from './use-answer.ts';

/**
 * Loads the day since which this computer has all finished work. Null if no work is missing, or until the day is known. If
 * `isNeeded` is false, nothing is loaded.
 */
export const useCompleteFrom = (api: Pick<Bridge, 'completeFrom'>, isNeeded = true): string | null =>
  useAnswer(isNeeded ? 'own' : null, () => api.completeFrom()).answer;
