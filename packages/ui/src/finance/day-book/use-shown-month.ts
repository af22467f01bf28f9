import type { MoneyMonth } from '@orvane/contracts';
import type { Bridge } from '../../../../../src/shared/index.ts';
import { useAnswer } from '../../reading/use-answer.ts';

type MonthReads = Pick<Bridge, 'moneyMonths' | 'closedMonth'>;

/** Where the shown month stands, with its frozen figures once it is closed. Nothing shows on a guess while these can't be read. */
export function useShownMonth(api: MonthReads, month: string | null, reloadKey: number) {
  const months = useAnswer(month, () => api.moneyMonths(), reloadKey);
  const row = (months.refusal === null && months.answer?.find(one => one.month === month)) || null;
  const closedMonth = row?.status === 'closed' ? row.month : null;
  const figures = useAnswer(closedMonth, () => api.closedMonth(closedMonth ?? ''), months.answer);
  return {
    row,
    closed: figures.refusal === null ? figures.answer : null,
    reread: months.readAgain,
    /** Shows at once what closing answered, so that no earlier answer offers the closing again. */
    markClosed: (row: MoneyMonth) => months.amend(all => all.map(one => (one.month === row.month ? row : one))),
  };
}
