import type { Mark } from '@orvane/contracts';

/** Does this mark call for a look? Values that nothing can judge yet have no mark. */
export function isFlaggedMark(mark: Mark | null): boolean {
  return mark === 'high' || mark === 'low' || mark === 'abnormal';
}
