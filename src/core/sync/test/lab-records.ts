import { createHash } from 'node:crypto';
import { foldTest, stateOf, type UnitOfWorkTx } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';

/** The lab's records, which every computer must hold alike; what a computer keeps for itself is left out. */
const TABLES = [
  'patient',
  'patient_invoice',
  'patient_invoice_item',
  'patient_invoice_event',
  'patient_order',
  'lab_test',
  'lab_test_log',
  'lab_test_chain_choice',
  'patient_invoice_handover',
  'voucher_entry',
  'cash_drawer_count',
  'flag',
  'flag_settlement',
];

const idsIn = (db: Database, table: string) =>
  db
    .prepare<[], { id: string }>(`SELECT id FROM ${table} ORDER BY id`)
    .all()
    .map(({ id }) => id);

/** Each record by its table and id, with a digest of all it holds, and of what invoices and tests come to with them. */
export function labRecords(db: Database, { patientInvoices, lab }: UnitOfWorkTx): Record<string, string> {
  const records: Record<string, string> = {};
  const add = (name: string, value: unknown) => {
    records[name] = createHash('sha256').update(JSON.stringify(value)).digest('base64').slice(0, 16);
  };
  for (const table of TABLES) {
    for (const row of db.prepare<[], { id: string }>(`SELECT * FROM ${table}`).all()) add(`${table} ${row.id}`, row);
  }
  for (const id of idsIn(db, 'lab_test')) add(`state of test ${id}`, foldTest(lab.records(id), lab.chainChoices(id)));
  for (const id of idsIn(db, 'patient_invoice')) {
    const invoice = patientInvoices.findPatientInvoice(id);
    if (invoice) add(`state of invoice ${id}`, stateOf(invoice, patientInvoices.events(id)));
  }
  return records;
}
