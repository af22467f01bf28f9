import type { PatientInvoiceCounter } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';

// In an invoice number, the sequence number follows the last hyphen. All invoice numbers that start with "R1-" are in the range from
// "R1-" to "R1.", because '.' follows '-' in ASCII.
const SEQUENCE = "CAST(substr(number, 1 + length(rtrim(number, '0123456789'))) AS INTEGER)";
export const HAS_CODE = `number > :code || '-' AND number < :code || '.' AND substr(rtrim(number, '0123456789'), -1) = '-'`;
export const OF_OTHER_COMPUTER = 'lab_computer_id <> (SELECT lab_computer_id FROM lab_computer_identity) COLLATE NOCASE';
/**
 * A number so much higher than the invoice's own that the other computer's unsent invoices won't reach it. For invoices up to 399
 * it is 500, so that the next numbers still have three digits. Four digits typed into a search may also belong to a phone number.
 */
export const ABOVE_UNSENT = `((${SEQUENCE} + 100) / 500 + 1) * 500`;

// Finds the next sequence number for an invoice code, such as "R1", on one day. The next number is one more than the highest in the
// counter and in the stored invoices. So no number is given twice, even if the counter or some invoices were lost. Another computer
// that has used the code may have invoices that aren't here yet. So this computer continues at a much higher number.
const NEXT = `
  INSERT INTO patient_invoice_counter (code, lab_business_day, last) VALUES (:code, :labBusinessDay, 1 + max(
    coalesce((SELECT last FROM patient_invoice_counter WHERE code = :code AND lab_business_day = :labBusinessDay), 0),
    coalesce((
      SELECT max(iif(${OF_OTHER_COMPUTER}, ${ABOVE_UNSENT}, ${SEQUENCE})) FROM patient_invoice
      WHERE lab_business_day = :labBusinessDay AND ${HAS_CODE}
    ), 0)
  ))
  ON CONFLICT (code, lab_business_day) DO UPDATE SET last = excluded.last
  RETURNING last`;

/**
 * Gives each new invoice its sequence number. Each front-desk computer has its own invoice code, such as "R1", and numbers its
 * invoices from 1 every day.
 */
export class SqlitePatientInvoiceCounter implements PatientInvoiceCounter {
  readonly #next;

  constructor(db: Database) {
    this.#next = db.prepare<[{ code: string; labBusinessDay: string }], { last: number }>(NEXT);
  }

  next(code: string, labBusinessDay: string): number {
    const taken = this.#next.get({ code, labBusinessDay });
    if (!taken) throw new Error('The day counter gave no number');
    return taken.last;
  }
}
