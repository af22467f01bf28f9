// What a patient's earlier invoices say at the counter: what they had last, and what they still owe. A search by phone or name
// finds other people's too.
import type { PatientInvoiceLine } from '@orvane/application';

type Invoice = PatientInvoiceLine['patientInvoice'];

export interface Owed {
  /** The earliest first. */
  invoices: readonly Invoice[];
  paise: number;
}

export const lastVisitOf = (patientId: string, found: readonly PatientInvoiceLine[]): Invoice | null =>
  ownOf(patientId, found).at(-1)?.patientInvoice ?? null;

export function owedBy(patientId: string, found: readonly PatientInvoiceLine[]): Owed {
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
