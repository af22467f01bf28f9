// What a patient's earlier invoices say at the counter: what they had last, and what they still owe.
import type { PatientInvoiceLine } from '@orvane/application';

export interface EarlierInvoices {
  lastVisit: PatientInvoiceLine['patientInvoice'] | null;
  /** The earliest first. */
  owing: readonly PatientInvoiceLine['patientInvoice'][];
  owedPaise: number;
}

/** From a search by phone or name, which finds other people's too. */
export function earlierInvoices(found: readonly PatientInvoiceLine[], patientId: string): EarlierInvoices {
  const own = found
    .filter(({ patientInvoice, state }) => patientInvoice.patientId === patientId && !state.cancelled)
    .sort((a, b) => Date.parse(a.patientInvoice.placedAt) - Date.parse(b.patientInvoice.placedAt));
  const owing = own.filter(({ state }) => state.balanceDuePaise > 0);
  return {
    lastVisit: own.at(-1)?.patientInvoice ?? null,
    owing: owing.map(({ patientInvoice }) => patientInvoice),
    owedPaise: owing.reduce((sum, { state }) => sum + state.balanceDuePaise, 0),
  };
}
