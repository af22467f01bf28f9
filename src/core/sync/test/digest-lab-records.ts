import { createHash } from 'node:crypto';
import { foldTest, stateOf, type UnitOfWorkTx } from '@orvane/application';
import type { UnitRevisions } from '@orvane/contracts';
import type Database from 'better-sqlite3-multiple-ciphers';
import { SqliteOutbox } from '../../repositories/outbox.ts';

const OF_TEST = `SELECT patient_invoice_id FROM patient_order JOIN lab_test ON lab_test.order_id = patient_order.id
  WHERE lab_test.id = `;

/**
 * The tables that are compared between computers, each with an SQL expression for the id of a record's invoice. Records are
 * grouped by invoice, because all records of an invoice are always removed and fetched together.
 */
const RECORDS: readonly (readonly [table: string, invoice: string])[] = [
  ['patient', 'NULL'],
  ['patient_invoice', 'id'],
  ['patient_invoice_item', 'patient_invoice_id'],
  ['patient_invoice_event', 'patient_invoice_id'],
  ['patient_order', 'patient_invoice_id'],
  ['lab_test', `(${OF_TEST} record.id)`],
  ['lab_test_log', `(${OF_TEST} record.lab_test_id)`],
  ['lab_test_chain_choice', `(${OF_TEST} record.lab_test_id)`],
  ['patient_invoice_handover', 'patient_invoice_id'],
  ['voucher_entry', 'NULL'],
  ['voucher_entry_void', 'NULL'],
  ['cash_drawer_count', 'NULL'],
  ['flag', 'NULL'],
  ['flag_settlement', 'NULL'],
];

export interface LabRecords {
  /** Which version of each part of the lab's setup the computer has. */
  revisions: UnitRevisions;
  /**
   * A hash of each record that belongs to no invoice. The key is the table's name and the record's id, with a space between them.
   */
  alone: Record<string, string>;
  /** For each invoice, hashes of its records and of the state of its tests. */
  invoices: Record<string, Record<string, string>>;
}

const digest = (value: unknown) => createHash('sha256').update(JSON.stringify(value)).digest('base64').slice(0, 12);

export function digestLabRecords(db: Database, { patientInvoices, lab }: UnitOfWorkTx): LabRecords {
  const records: LabRecords = { revisions: new SqliteOutbox(db).heldRevisions(), alone: {}, invoices: {} };
  const groupOf = (invoiceId: string | null) => {
    if (invoiceId === null) return records.alone;
    records.invoices[invoiceId] ??= {};
    return records.invoices[invoiceId];
  };
  for (const [table, invoice] of RECORDS) {
    const rows = db.prepare<[], { id: string; ofInvoice: string | null }>(
      `SELECT *, ${invoice} AS ofInvoice FROM ${table} record`,
    );
    for (const { ofInvoice, ...row } of rows.all()) {
      const group = groupOf(ofInvoice);
      group[`${table} ${row.id}`] = digest(row);
      if (table === 'lab_test')
        group[`state of test ${row.id}`] = digest(foldTest(lab.records(row.id), lab.chainChoices(row.id)));
      const held = table === 'patient_invoice' ? patientInvoices.findPatientInvoice(row.id) : null;
      if (held) group.state = digest(stateOf(held, patientInvoices.events(row.id)));
    }
  }
  return records;
}

export const missingFrom = (all: LabRecords, held: LabRecords): string[] => [
  ...Object.keys(all.alone).filter(name => !(name in held.alone)),
  ...Object.keys(all.invoices).filter(id => !(id in held.invoices)),
];
