import type { PatientInvoiceLine, PatientInvoiceListQuery } from '@orvane/application';
import { useRef } from 'react';
import type { Bridge } from '../../../../src/shared/index.ts';
import { useQueuedAnswer } from '../reading/use-queued-answer.ts';
import { comparePlaced } from './board.ts';

/**
 * The invoices that fit; null asks for none. The open one stays among those with money due once it is paid, until another is
 * opened: the rows below it would move up, and the next click take the wrong one.
 */
export function useInvoicesByMoney(
  api: Pick<Bridge, 'listPatientInvoices'>,
  asked: PatientInvoiceListQuery | null,
  openId: string | null,
  round: number,
) {
  const shown = useRef<readonly PatientInvoiceLine[] | null>(null);
  const isOpen = ({ patientInvoice }: PatientInvoiceLine) => patientInvoice.id === openId;

  async function read(query: PatientInvoiceListQuery): Promise<readonly PatientInvoiceLine[]> {
    const listed = await api.listPatientInvoices(query);
    const gone = listed.some(isOpen) ? undefined : shown.current?.find(isOpen);
    if (!gone) return listed;
    const now = await api.listPatientInvoices({ search: gone.patientInvoice.number, limit: query.limit });
    return [...listed, ...now.filter(isOpen)].sort((a, b) => comparePlaced(b.patientInvoice, a.patientInvoice));
  }

  const list = useQueuedAnswer(asked && JSON.stringify(asked), async () => (asked ? read(asked) : []), round);
  shown.current = list.answer;
  return { ...list, dueCount: list.answer?.filter(({ state }) => state.balanceDuePaise > 0).length ?? null };
}
