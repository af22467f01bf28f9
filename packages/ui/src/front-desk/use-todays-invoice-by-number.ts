import type { PatientInvoiceLine } from '@orvane/application';
import { calendarDate, formatDayNumber } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { findByDayNumber, findUniqueByDayNumber, isDayNumber, isRecentDebt } from '../invoice-lists/typed-day-number.ts';
import { useQueuedAnswer } from '../reading/use-queued-answer.ts';

type Asked = { typed: string; round: number; limit: number };

type Numbered = { id: string; day: string; dayNumber: string; line: PatientInvoiceLine };
const NOTHING = { all: [], due: [], lines: [] };

/**
 * Finds today's invoice by its typed short number, such as "R1-003". Fully paid invoices are found too. Also finds the earlier
 * invoices with this number that still have to be paid.
 */
export function useTodaysInvoiceByNumber(api: Pick<Bridge, 'listPatientInvoices'>, { typed, round, limit }: Asked) {
  const asked = isDayNumber(typed) ? typed : null;
  async function find(dueOnly: boolean): Promise<Numbered[]> {
    const lines = await api.listPatientInvoices({ search: typed, dueOnly, limit });
    return findByDayNumber(typed, lines.map(numberedOf));
  }
  async function read() {
    const [all, due] = await Promise.all([find(false), find(true)]);
    return { all, due, lines: [...new Map([...all, ...due].map(({ id, line }) => [id, line])).values()] };
  }
  const { answer, refusal } = useQueuedAnswer(asked, read, round);
  const { all, due, lines } = answer ?? NOTHING;
  return {
    isLooking: asked !== null && !answer && refusal === null,
    idOn(now: Date, timeZone: string): string | undefined {
      const today = calendarDate(now, timeZone);
      return findUniqueByDayNumber(
        typed,
        all.filter(({ day }) => day === today),
      )?.id;
    },
    /** Returns the ids of the last days' invoices with the typed number that still have to be paid. */
    dueIdsBefore(now: Date, timeZone: string): string[] {
      const today = calendarDate(now, timeZone);
      return due.flatMap(({ id, day }) => (isRecentDebt(day, today) ? id : []));
    },
    /**
     * The invoices with the typed number. Older ones may be missing from the list's own search results, which also contain other
     * invoices and end at `limit`.
     */
    lines,
  };
}

function numberedOf(line: PatientInvoiceLine): Numbered {
  const { id, number, labBusinessDay } = line.patientInvoice;
  return { id, day: labBusinessDay, dayNumber: formatDayNumber(number), line };
}
