import { calendarDate, formatDayNumber } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { findUniqueByDayNumber, isDayNumber } from '../invoice-lists/typed-day-number.ts';
import { useQueuedAnswer } from '../reading/use-queued-answer.ts';

type Asked = { typed: string; round: number; limit: number };

/** Finds today's invoice by its typed short number, such as "R1-003". Fully paid invoices are found too. */
export function useTodaysInvoiceByNumber(api: Pick<Bridge, 'listPatientInvoices'>, { typed, round, limit }: Asked) {
  const asked = isDayNumber(typed) ? typed : null;
  const read = () => api.listPatientInvoices({ search: typed, dueOnly: false, limit });
  const { answer, refusal } = useQueuedAnswer(asked, read, round);
  return {
    isLooking: asked !== null && !answer && refusal === null,
    idOn(now: Date, timeZone: string): string | undefined {
      const today = calendarDate(now, timeZone);
      const ofToday = (answer ?? []).filter(({ patientInvoice }) => patientInvoice.labBusinessDay === today);
      const numbers = ofToday.map(({ patientInvoice: { id, number } }) => ({ id, dayNumber: formatDayNumber(number) }));
      return findUniqueByDayNumber(typed, numbers)?.id;
    },
  };
}
