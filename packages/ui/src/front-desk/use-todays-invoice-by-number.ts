import type { PatientInvoiceLine } from '@orvane/application';
import { calendarDate, formatDayNumber } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { findByDayNumber, findUniqueByDayNumber, isDayNumber, isRecent } from '../invoice-lists/typed-day-number.ts';
import { useQueuedAnswer } from '../reading/use-queued-answer.ts';

type Asked = { typed: string; round: number; limit: number };

type Numbered = { id: string; day: string; dayNumber: string; line: PatientInvoiceLine };
const NOTHING: Numbered[] = [];

/**
 * Finds today's invoice by its typed short number, such as "R1-003". Fully paid invoices are found too. Also finds the earlier
 * invoices with this number that still have to be paid.
 */
export function useTodaysInvoiceByNumber(api: Pick<Bridge, 'listPatientInvoices'>, { typed, round, limit }: Asked) {
  const asked = isDayNumber(typed) ? typed : null;
  async function read(): Promise<Numbered[]> {
    const find = (dueOnly: boolean) => api.listPatientInvoices({ search: typed, dueOnly, limit });
    // The first search ends at `limit`, so older unpaid invoices may only be found by the second one.
    const lines = (await Promise.all([find(false), find(true)])).flat();
    const distinct = new Map(lines.map(line => [line.patientInvoice.id, line]));
    return findByDayNumber(typed, [...distinct.values()].map(numberedOf));
  }
  const { answer, refusal } = useQueuedAnswer(asked, read, round);
  const found = answer ?? NOTHING;
  return {
    isLooking: asked !== null && !answer && refusal === null,
    idOn(now: Date, timeZone: string): string | undefined {
      const today = calendarDate(now, timeZone);
      return findUniqueByDayNumber(
        typed,
        found.filter(({ day }) => day === today),
      )?.id;
    },
    /** Returns the ids of the last week's invoices with the typed number that still have to be paid. */
    dueIdsBefore(now: Date, timeZone: string): string[] {
      const today = calendarDate(now, timeZone);
      return found.flatMap(({ id, day, line }) => (line.state.balanceDuePaise > 0 && isRecent(day, today) ? id : []));
    },
    /** All invoices found that have the typed number. The list's own search results may lack the older ones. */
    found,
  };
}

function numberedOf(line: PatientInvoiceLine): Numbered {
  const { id, number, labBusinessDay } = line.patientInvoice;
  return { id, day: labBusinessDay, dayNumber: formatDayNumber(number), line };
}
