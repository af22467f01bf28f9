import { byInstant, type PatientInvoiceMoneyState, shownDayNumber } from '@orvane/domain';
import type { StoredPatientInvoice } from '../store/index.ts';

/** A line of the counter's list that has a balance due. */
interface Owing {
  patientInvoice: Pick<StoredPatientInvoice, 'id' | 'number' | 'placedAt'>;
  state: Pick<PatientInvoiceMoneyState, 'balanceDuePaise'>;
  patientName: string | null;
}

/** An invoice that still has money to collect. */
export interface ToCollectRow {
  patientInvoiceId: string;
  number: string;
  dayNumber: string;
  /** Empty for a patient who is not held here. */
  patientName: string;
  placedAt: string;
  balanceDuePaise: number;
}

const ROWS = 50;

/** The oldest of the invoices with a balance due; `total` counts those beyond the limit too. */
export function toCollect(owing: readonly Owing[], limit = ROWS): { rows: ToCollectRow[]; total: number } {
  const rows = owing.map(({ patientInvoice: { id, number, placedAt }, state, patientName }) => ({
    patientInvoiceId: id,
    number,
    dayNumber: shownDayNumber(number),
    patientName: patientName ?? '',
    placedAt,
    balanceDuePaise: state.balanceDuePaise,
  }));
  return { rows: rows.sort(byInstant(({ placedAt }) => placedAt)).slice(0, limit), total: owing.length };
}
