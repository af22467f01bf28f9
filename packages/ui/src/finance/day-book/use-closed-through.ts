import type { Bridge } from '../../../../../src/shared/index.ts';
import { useAnswer } from '../../reading/use-answer.ts';

/** The latest closed month, `YYYY-MM`. Months close in order, so every day up to its end lies in a closed one. */
export function useClosedThrough(api: Pick<Bridge, 'moneyMonths'>, enabled: boolean, round: number): string | null {
  const { answer, refusal } = useAnswer(enabled ? 'months' : null, () => api.moneyMonths(), round);
  // Without the months there is no warning.
  if (!answer || refusal !== null) return null;
  const closed = answer.filter(({ status }) => status === 'closed').map(({ month }) => month);
  return closed.sort().at(-1) ?? null;
}
