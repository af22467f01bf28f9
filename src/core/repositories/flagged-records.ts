import type { FlaggedRecord } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { prepareOnce } from './sql.ts';

const INVOICE_COLUMNS = 'invoice.id AS patientInvoiceId, invoice.number';

/** SQL that finds an invoice by the id of one of its records in `table`. */
const invoiceOf = (table: string) => `
  SELECT 'patient-invoice' AS kind, ${INVOICE_COLUMNS}
  FROM ${table} record JOIN patient_invoice invoice ON invoice.id = record.patient_invoice_id WHERE record.id = ?`;

const VOUCHER_ENTRY = `SELECT 'voucher-entry' AS kind, entry.kind AS entryKind, entry.amount_paise AS amountPaise,
  entry.lab_business_day AS labBusinessDay`;
const VENDOR_ENTRY = `SELECT 'vendor-entry' AS kind, entry.type AS entryType, entry.amount_paise AS amountPaise,
  coalesce(entry.lab_business_day, entry.as_of) AS labBusinessDay`;

const cash = (what: 'count' | 'removal') =>
  `SELECT 'cash' AS kind, '${what}' AS what, lab_business_day AS labBusinessDay FROM cash_drawer_${what} WHERE id = ?`;

/**
 * For each type of record that can have a flag (a warning), the SQL that finds the record to show. For a payment, the payment's
 * invoice is shown.
 */
const LOOK_UPS: ReadonlyMap<string, string> = new Map([
  ['patient-invoice', `SELECT 'patient-invoice' AS kind, ${INVOICE_COLUMNS} FROM patient_invoice invoice WHERE id = ?`],
  ['patient-payment', invoiceOf('patient_invoice_event')],
  ['patient-refund', invoiceOf('patient_invoice_event')],
  ['patient-invoice-cancellation', invoiceOf('patient_invoice_event')],
  ['patient-invoice-discount-decision', invoiceOf('patient_invoice_event')],
  ['patient-order', invoiceOf('patient_order')],
  ['patient-invoice-handover', invoiceOf('patient_invoice_handover')],
  [
    'lab-test-log',
    `SELECT 'lab-test' AS kind, test.id AS labTestId, coalesce(json_extract(test.content, '$.name'), '') AS testName,
       ${INVOICE_COLUMNS}
     FROM lab_test_log log JOIN lab_test test ON test.id = log.lab_test_id JOIN patient_order ON patient_order.id = test.order_id
     JOIN patient_invoice invoice ON invoice.id = patient_order.patient_invoice_id WHERE log.id = ?`,
  ],
  ['voucher-entry', `${VOUCHER_ENTRY} FROM voucher_entry entry WHERE id = ?`],
  [
    'voucher-entry-void',
    `${VOUCHER_ENTRY}
     FROM voucher_entry_void void JOIN voucher_entry entry ON entry.id = void.voucher_entry_id WHERE void.id = ?`,
  ],
  ['vendor-entry', `${VENDOR_ENTRY} FROM vendor_entry entry WHERE id = ?`],
  [
    'vendor-entry-void',
    `${VENDOR_ENTRY}
     FROM vendor_entry_void void JOIN vendor_entry entry ON entry.id = void.vendor_entry_id WHERE void.id = ?`,
  ],
  ['cash-drawer-count', cash('count')],
  ['cash-drawer-removal', cash('removal')],
  ['patient', "SELECT 'patient' AS kind, id AS patientId, name FROM patient WHERE id = ?"],
]);

/** The record as the database returns it. `findRecordOfFlag` then adds `voided`. */
type Found<Of = FlaggedRecord> = Of extends { voided: boolean } ? Omit<Of, 'voided'> : Of;

/** Finds the record that a flag is about. Returns null if this computer doesn't have the record. */
export function findRecordOfFlag(db: Database, aggregateType: string, id: string): FlaggedRecord | null {
  if (aggregateType === 'flag') {
    const on = prepareOnce<[string], { type: string; id: string }>(
      db,
      'SELECT aggregate_type AS type, aggregate_id AS id FROM flag WHERE id = ?',
    ).get(id);
    // Flag A (a warning) can be about flag B, for example if a user settled B without permission. The result is then the record
    // that B is about, or null if that is a flag too.
    return on && on.type !== 'flag' ? findRecordOfFlag(db, on.type, on.id) : null;
  }
  const lookUp = LOOK_UPS.get(aggregateType);
  const found = lookUp && prepareOnce<[string], Found>(db, lookUp).get(id);
  if (!found) return null;
  if (found.kind !== 'voucher-entry' && found.kind !== 'vendor-entry') return found;
  return { ...found, voided: aggregateType.endsWith('-void') };
}
