import type { MoneyMonth } from '@orvane/contracts';
import type { Answered } from '../../reading/use-answer.ts';

/** The latest closed month, `YYYY-MM`. Months close in order, so every day up to its end lies in a closed one. */
export function closedThrough({ answer, refusal }: Answered<MoneyMonth[]>): string | null {
  // Without the months there is no warning.
  if (!answer || refusal !== null) return null;
  const closed = answer.filter(({ status }) => status === 'closed').map(({ month }) => month);
  return closed.sort().at(-1) ?? null;
}
