import { inOpenWorkInvoices, type WorkInvoiceInput } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { INVOICE_OF_NEW_TEST_RECORD } from '../db/migrations/base-laboratory.ts';
import { prepareOnce } from './sql.ts';
import type { QueuedCall } from './transaction-queue.ts';
import { WorkInvoiceLoader } from './work-invoice-loader.ts';

/** How many invoices are loaded into memory together to find out whether they are finished. */
const JUDGED_AT_ONCE = 100;
/** Later than any business day. */
const END_OF_DAYS = '9999-12-31';

/**
 * A new row in one of these tables can change whether an invoice is finished. Each value is the SQL expression for the id of that
 * invoice.
 */
const JUDGED_BY = {
  patient_order: 'NEW.patient_invoice_id',
  patient_invoice_event: 'NEW.patient_invoice_id',
  patient_invoice_handover: 'NEW.patient_invoice_id',
  lab_test_log: INVOICE_OF_NEW_TEST_RECORD,
  lab_test_chain_choice: INVOICE_OF_NEW_TEST_RECORD,
};

// Finished invoices have the mark "closed". This temporary table lists the invoices without the mark, so that they are found
// without a search through all invoices. Some changes remove the mark from all invoices at once, and checking them all again
// would take a minute. So invoices without new records (`changed` is 0) get the mark back without a check.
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

// Also includes invoices that were finished recently, because they are marked only later.
const WITHOUT_EARLIER_RESULTS = `
  SELECT i.patient_id FROM unmarked_invoice u CROSS JOIN patient_invoice i ON i.id = u.patient_invoice_id
  WHERE NOT EXISTS (SELECT 1 FROM patient_earlier_results_fetched f WHERE f.patient_id = i.patient_id)
  GROUP BY i.patient_id ORDER BY max(i.placed_at) DESC LIMIT ?`;

/**
 * Returns patients of unfinished invoices whose earlier results weren't fetched from the server yet. The patients of the newest
 * invoices come first.
 */
export function listPatientsWithoutEarlierResults(db: Database, limit: number): string[] {
  updateUnmarkedInvoices(db);
  return prepareOnce<[number], string>(db, WITHOUT_EARLIER_RESULTS).pluck().all(limit);
}

/**
 * Returns the unfinished invoices of earlier days, oldest first. Also marks finished invoices as closed, so that they are skipped
 * next time.
 */
export function findEarlierOpenInvoices(db: Database, day: string, inputs: WorkInvoiceLoader): WorkInvoiceInput[] {
  return inParts(unmarkedBefore(db, day)).flatMap(ids => judge(db, ids, inputs));
}

/**
 * Marks finished invoices, for example after the lab's records were copied to this computer. Short transactions let users work
 * meanwhile. Without these marks, the first request for unfinished invoices would check all invoices in one long transaction.
 */
export async function markClosedInvoices(db: Database, queued: QueuedCall): Promise<void> {
  const inputs = new WorkInvoiceLoader(db);
  for (const ids of inParts(await queued(() => unmarkedBefore(db, END_OF_DAYS)))) {
    if (!db.open) return; // the next list that needs the marks checks the rest
    await queued(() => judge(db, ids, inputs));
  }
}

function unmarkedBefore(db: Database, day: string): string[] {
  updateUnmarkedInvoices(db);
  return prepareOnce<[string], { id: string }>(db, CANDIDATES)
    .all(day)
    .map(({ id }) => id);
}

/** Creates the temporary table `unmarked_invoice` if needed. Finished invoices without new records get their mark back. */
function updateUnmarkedInvoices(db: Database): void {
  // If the transaction that created the temporary table is rolled back, the table is gone. So each call checks whether the table
  // exists.
  const begun = prepareOnce(db, "SELECT 1 FROM sqlite_temp_schema WHERE name = 'unmarked_invoice'").get();
  if (!begun) db.exec(BEGIN_LIST);
  prepareOnce(db, MARK_UNCHANGED).run();
}

const inParts = (ids: readonly string[]): string[][] =>
  Array.from({ length: Math.ceil(ids.length / JUDGED_AT_ONCE) }, (_, part) =>
    ids.slice(part * JUDGED_AT_ONCE, (part + 1) * JUDGED_AT_ONCE),
  );

/** Returns the unfinished invoices and marks the finished ones as closed. */
function judge(db: Database, ids: readonly string[], inputs: WorkInvoiceLoader): WorkInvoiceInput[] {
  const mark = prepareOnce<[string]>(db, 'INSERT OR IGNORE INTO lab_patient_invoice_closed VALUES (?)');
  return inputs.load(ids).filter(input => {
    const open = inOpenWorkInvoices(input);
    if (!open) mark.run(input.patientInvoice.id);
    return open;
  });
}
