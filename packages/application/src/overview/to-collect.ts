import { byInstant, formatDayNumber, type PatientInvoiceMoneyState } from '@orvane/domain';
import type { StoredPatientInvoice } from '../store/index.ts';

/** An invoice with a balance due, from the front desk's list of invoices. */
interface Owing {
  patientInvoice: Pick<StoredPatientInvoice, 'id' | 'number' | 'placedAt'>;
  state: Pick<PatientInvoiceMoneyState, 'balanceDuePaise'>;
  patientName: string | null;
}

/** An invoice with a balance due. */
export interface ToCollectRow {
  patientInvoiceId: string;
  number: string;
  dayNumber: string;
  /** The patient's name. Empty if the patient's record isn't on this computer. */
  patientName: string;
  placedAt: string;
  balanceDuePaise: number;
}

const ROWS = 50;

/** The oldest invoices with a balance due. `total` also counts those beyond `limit`. */
export function toCollect(owing: readonly Owing[], limit = ROWS): { rows: ToCollectRow[]; total: number } {
  const rows = owing.map(({ patientInvoice: { id, number, placedAt }, state, patientName }) => ({
    patientInvoiceId: id,
    number,
    dayNumber: formatDayNumber(number),
    patientName: patientName ?? '',
    placedAt,
    balanceDuePaise: state.balanceDuePaise,
  }));
  return { rows: rows.sort(byInstant(({ placedAt }) => placedAt)).slice(0, limit), total: owing.length };
}
