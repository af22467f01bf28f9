import { byInstant } from '@orvane/domain';
import type { WorkInvoiceLine } from '../store/index.ts';

/** An invoice that still has money to collect. */
export interface ToCollectRow {
  patientInvoiceId: string;
  number: string;
  dayNumber: string;
  patientName: string;
  placedAt: string;
  balanceDuePaise: number;
}

const ROWS = 50;

/** The invoices with a balance due, the oldest first; `total` counts those beyond the limit too. */
export function toCollect(lines: readonly WorkInvoiceLine[], limit = ROWS): { rows: ToCollectRow[]; total: number } {
  const owing = new Map<string, WorkInvoiceLine>();
  for (const line of lines) {
    // An invoice can stand on today's page and among the unfinished ones.
    if (!owing.has(line.patientInvoiceId) && !line.cancelled && line.balanceDuePaise > 0) {
      owing.set(line.patientInvoiceId, line);
    }
  }
  const oldestFirst = [...owing.values()].sort(byInstant(({ placedAt }) => placedAt));
  const rows = oldestFirst.slice(0, limit).map(({ patientInvoiceId, number, dayNumber, patient, placedAt, balanceDuePaise }) => ({
    patientInvoiceId,
    number,
    dayNumber,
    patientName: patient.name,
    placedAt,
    balanceDuePaise,
  }));
  return { rows, total: owing.size };
}
