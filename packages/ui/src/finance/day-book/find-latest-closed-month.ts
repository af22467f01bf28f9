import type { MoneyMonth } from '@orvane/contracts';
import type { Answered } from '../../reading/use-answer.ts';

/** Returns the latest closed month as `YYYY-MM`, or null. Months are closed in order, so all earlier months are closed too. */
export function findLatestClosedMonth({ answer, refusal }: Answered<MoneyMonth[]>): string | null {
  // If the months couldn't be loaded, forms show no warning about closed months.
  if (!answer || refusal !== null) return null;
  const closed = answer.filter(({ status }) => status === 'closed').map(({ month }) => month);
  return closed.sort().at(-1) ?? null;
}
