import { inOpenWorkInvoices, type WorkInvoiceInput } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { INVOICE_OF_NEW_TEST_RECORD } from '../db/migrations/base-laboratory.ts';
import { prepared } from './sql.ts';
import type { WorkInvoiceInputs } from './work-invoice-inputs.ts';

/** A computer that has just copied the lab judges all its invoices at the first read: so many are held in memory at once. */
const JUDGED_AT_ONCE = 500;

/** The records by which an invoice is judged, each with the invoice that a new one belongs to. */
const JUDGED_BY = {
  patient_order: 'NEW.patient_invoice_id',
  patient_invoice_event: 'NEW.patient_invoice_id',
  patient_invoice_handover: 'NEW.patient_invoice_id',
  lab_test_log: INVOICE_OF_NEW_TEST_RECORD,
  lab_test_chain_choice: INVOICE_OF_NEW_TEST_RECORD,
};

// Looking for the few invoices without a closed mark among all others would cost more the longer a lab works. This
// connection therefore keeps a list of them, begun once and kept up by triggers, in memory and in the same transactions.
// An invoice can also lose its mark with nothing new about it: all do when a flag's settlement is sent. Judging two years
// again would stop the lab for a minute, so the list says of which there is something new.
const BEGIN_LIST = `
  CREATE TEMP TABLE unmarked_invoice (patient_invoice_id TEXT PRIMARY KEY, changed INTEGER NOT NULL);
  INSERT INTO unmarked_invoice SELECT patient_invoice_id, 1 FROM (
    SELECT patient_invoice_id FROM patient_order
    EXCEPT SELECT patient_invoice_id FROM lab_patient_invoice_closed
    EXCEPT SELECT patient_invoice_id FROM patient_invoice_event WHERE type = 'PatientInvoiceCancelled');
  CREATE TEMP TRIGGER unmarked_invoice_closed AFTER INSERT ON lab_patient_invoice_closed
    BEGIN DELETE FROM unmarked_invoice WHERE patient_invoice_id = NEW.patient_invoice_id; END;
  CREATE TEMP TRIGGER unmarked_invoice_unmarked AFTER DELETE ON lab_patient_invoice_closed
    BEGIN INSERT OR IGNORE INTO unmarked_invoice VALUES (OLD.patient_invoice_id, 0); END;
  ${Object.entries(JUDGED_BY)
    .map(
      ([table, invoice]) => `CREATE TEMP TRIGGER unmarked_invoice_${table} AFTER INSERT ON ${table}
        BEGIN INSERT OR REPLACE INTO unmarked_invoice VALUES (${invoice}, 1); END;`,
    )
    .join('')}`;

const MARK_UNCHANGED = `
  INSERT OR IGNORE INTO lab_patient_invoice_closed
    SELECT id FROM unmarked_invoice u CROSS JOIN patient_invoice i ON i.id = u.patient_invoice_id WHERE u.changed = 0`;

const CANDIDATES = `
  SELECT i.id FROM unmarked_invoice u CROSS JOIN patient_invoice i ON i.id = u.patient_invoice_id
  WHERE i.lab_business_day < ?
    AND EXISTS (SELECT 1 FROM patient_order o WHERE o.patient_invoice_id = i.id)
    AND NOT EXISTS (
      SELECT 1 FROM patient_invoice_event e WHERE e.type = 'PatientInvoiceCancelled' AND e.patient_invoice_id = i.id)
  ORDER BY julianday(i.placed_at), i.rowid`;

/** The unfinished invoices of days before this one, in billed-time order; those found finished are marked and skipped later. */
export function openBandBefore(db: Database, day: string, inputs: WorkInvoiceInputs): WorkInvoiceInput[] {
  // Asked of the database, since a read that fails takes the list that it began back with it.
  const begun = prepared(db, "SELECT 1 FROM sqlite_temp_schema WHERE name = 'unmarked_invoice'").get();
  if (!begun) db.exec(BEGIN_LIST);
  prepared(db, MARK_UNCHANGED).run();
  const ids = prepared<[string], { id: string }>(db, CANDIDATES)
    .all(day)
    .map(({ id }) => id);
  const open: WorkInvoiceInput[] = [];
  for (let start = 0; start < ids.length; start += JUDGED_AT_ONCE) {
    for (const input of inputs.load(ids.slice(start, start + JUDGED_AT_ONCE))) {
      if (inOpenWorkInvoices(input)) open.push(input);
      else markClosed(db, input.patientInvoice.id);
    }
  }
  return open;
}

function markClosed(db: Database, patientInvoiceId: string): void {
  prepared<[string]>(
    db,
    'INSERT INTO lab_patient_invoice_closed (patient_invoice_id) VALUES (?) ON CONFLICT (patient_invoice_id) DO NOTHING',
  ).run(patientInvoiceId);
}
