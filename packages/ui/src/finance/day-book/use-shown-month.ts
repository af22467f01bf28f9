import type { MoneyMonth } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { type Answered, useAnswer } from '../../reading/use-answer.ts';

/**
 * Returns the status of the shown month as `row`. If this month is closed, its final numbers are returned as `closed`. Each value
 * is null if it isn't available.
 */
export function useShownMonth(api: Pick<Bridge, 'closedMonth'>, months: Answered<MoneyMonth[]>, month: string | null) {
  const row = (months.refusal === null && months.answer?.find(one => one.month === month)) || null;
  const closedMonth = row?.status === 'closed' ? row.month : null;
  const figures = useAnswer(closedMonth, () => api.closedMonth(closedMonth ?? ''), months.answer);
  return {
    row,
    closed: figures.refusal === null ? figures.answer : null,
    /**
     * Immediately shows that the month is closed. Otherwise the page would offer to close it again until the new data has loaded.
     */
    markClosed: (row: MoneyMonth) => months.amend(all => all.map(one => (one.month === row.month ? row : one))),
  };
}
