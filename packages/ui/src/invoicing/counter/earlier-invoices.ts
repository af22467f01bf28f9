// Finds a patient's last visit and unpaid invoices. The search by phone or name also returns other patients' invoices, so these
// are filtered out.
import type { PatientInvoiceLine } from '@orvane/application';

type Invoice = PatientInvoiceLine['patientInvoice'];

export interface Owed {
  /** The unpaid invoices, the oldest first. */
  invoices: readonly Invoice[];
  paise: number;
}

export const findLastVisit = (patientId: string, found: readonly PatientInvoiceLine[]): Invoice | null =>
  ownOf(patientId, found).at(-1)?.patientInvoice ?? null;

export function findUnpaidInvoices(patientId: string, found: readonly PatientInvoiceLine[]): Owed {
  const owing = ownOf(patientId, found).filter(({ state }) => state.balanceDuePaise > 0);
  return {
    invoices: owing.map(({ patientInvoice }) => patientInvoice),
    paise: owing.reduce((sum, { state }) => sum + state.balanceDuePaise, 0),
  };
}

const ownOf = (patientId: string, found: readonly PatientInvoiceLine[]) =>
  found
    .filter(({ patientInvoice, state }) => patientInvoice.patientId === patientId && !state.cancelled)
    .sort((a, b) => Date.parse(a.patientInvoice.placedAt) - Date.parse(b.patientInvoice.placedAt));
