import type { PatientInvoiceLine } from '@orvane/application';
import { calendarDate, formatDayNumber } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { findByDayNumber, findUniqueByDayNumber, isDayNumber } from '../invoice-lists/typed-day-number.ts';
import { useQueuedAnswer } from '../reading/use-queued-answer.ts';

type Asked = { typed: string; round: number; limit: number };

/**
 * Finds today's invoice by its typed short number, such as "R1-003". Fully paid invoices are found too. Also finds out whether an
 * earlier invoice with this number still has to be paid.
 */
export function useTodaysInvoiceByNumber(api: Pick<Bridge, 'listPatientInvoices'>, { typed, round, limit }: Asked) {
  const asked = isDayNumber(typed) ? typed : null;
  const read = () =>
    Promise.all([false, true].map(async dueOnly => numberedOf(await api.listPatientInvoices({ search: typed, dueOnly, limit }))));
  const { answer, refusal } = useQueuedAnswer(asked, read, round);
  const [all = [], due = []] = answer ?? [];
  return {
    isLooking: asked !== null && !answer && refusal === null,
    idOn(now: Date, timeZone: string): string | undefined {
      const today = calendarDate(now, timeZone);
      return findUniqueByDayNumber(
        typed,
        all.filter(({ day }) => day === today),
      )?.id;
    },
    /** Returns the ids of the earlier invoices with the typed number that still have to be paid. */
    dueIdsBefore(now: Date, timeZone: string): string[] {
      const today = calendarDate(now, timeZone);
      return findByDayNumber(typed, due).flatMap(({ id, day }) => (day < today ? id : []));
    },
  };
}

const numberedOf = (lines: readonly PatientInvoiceLine[]) =>
  lines.map(({ patientInvoice: { id, number, labBusinessDay } }) => ({
    id,
    day: labBusinessDay,
    dayNumber: formatDayNumber(number),
  }));
