import type { PatientInvoiceLine } from '@orvane/application';
import type { Bridge } from '@orvane/requests';
import { isDayNumber } from '../invoice-lists/typed-day-number.ts';
import { useQueuedAnswer } from '../reading/use-queued-answer.ts';

type Asked = { typed: string; round: number; limit: number };

const NOTHING: readonly PatientInvoiceLine[] = [];

/**
 * Finds the invoices with a typed short number, such as "R1-003". Also finds fully paid ones, although the list may leave them out.
 */
export function useInvoicesByNumber(api: Pick<Bridge, 'listPatientInvoices'>, { typed, round, limit }: Asked) {
  const asked = isDayNumber(typed) ? typed : null;
  async function read(): Promise<PatientInvoiceLine[]> {
    const find = (dueOnly: boolean) => api.listPatientInvoices({ search: typed, dueOnly, limit });
    // The first search ends at `limit`, so older unpaid invoices may only be found by the second one.
    return (await Promise.all([find(false), find(true)])).flat();
  }
  const { answer, refusal } = useQueuedAnswer(asked, read, round);
  return { isLooking: asked !== null && !answer && refusal === null, found: answer ?? NOTHING };
}
