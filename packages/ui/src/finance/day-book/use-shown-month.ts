import type { MoneyMonth } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { type Answered, useAnswer } from '../../reading/use-answer.ts';

/** Where the shown month stands, with its frozen figures once it is closed. Nothing shows on a guess while these can't be read. */
export function useShownMonth(api: Pick<Bridge, 'closedMonth'>, months: Answered<MoneyMonth[]>, month: string | null) {
  const row = (months.refusal === null && months.answer?.find(one => one.month === month)) || null;
  const closedMonth = row?.status === 'closed' ? row.month : null;
  const figures = useAnswer(closedMonth, () => api.closedMonth(closedMonth ?? ''), months.answer);
  return {
    row,
    closed: figures.refusal === null ? figures.answer : null,
    /** Shows at once what closing answered, so that no earlier answer offers the closing again. */
    markClosed: (row: MoneyMonth) => months.amend(all => all.map(one => (one.month === row.month ? row : one))),
  };
}
