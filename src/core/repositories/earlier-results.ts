// The earlier results of returning patients, fetched from the server because their invoices are no longer on this computer.
import type { EarlierResults } from '@orvane/contracts';
import type Database from 'better-sqlite3-multiple-ciphers';
import { prepareOnce } from './sql.ts';

/** SQL condition: whether the lab test of the earlier result `r` is on this computer. */
const TEST_IS_HERE = `EXISTS (
    SELECT 1 FROM patient_invoice i
    JOIN patient_order o ON o.patient_invoice_id = i.id
    JOIN lab_test t ON t.order_id = o.id AND lower(t.test_id) = r.test_id
    JOIN lab_test_log l ON l.lab_test_id = t.id AND l.occurred_at = r.released_at
    WHERE i.patient_id = r.patient_id)`;

/**
 * SQL for earlier results from the server. If the lab test itself is stored on this computer, its result is left out, because the
 * stored test also shows later corrections.
 */
export const RESULTS_ONLY_ON_SERVER = `(SELECT * FROM patient_earlier_result r WHERE NOT ${TEST_IS_HERE})`;

const FIND_TEST_HERE = `
  SELECT 1 FROM (SELECT :patientId AS patient_id, :testId AS test_id, :releasedAt AS released_at) r WHERE ${TEST_IS_HERE}`;

/**
 * Replaces the patient's results that were stored before. The server sends only the latest value of each parameter. If that value
 * is from an invoice on this computer, the stored older value stays, as the previous result.
 */
export function saveEarlierResults(db: Database, patientId: string, results: EarlierResults['results']): void {
  const isHere = prepareOnce<[{ patientId: string; testId: string; releasedAt: string }]>(db, FIND_TEST_HERE);
  const rows = results.map(result => ({ ...result, testId: result.testId.toLowerCase() }));
  const withTestHere = rows.filter(({ testId, releasedAt }) => isHere.get({ patientId, testId, releasedAt }) !== undefined);
  prepareOnce<[string, string]>(
    db,
    `DELETE FROM patient_earlier_result WHERE patient_id = ?
     AND (test_id, code) NOT IN (SELECT value ->> 'testId', value ->> 'code' FROM json_each(?))`,
  ).run(patientId, JSON.stringify(withTestHere));
  const insert = prepareOnce<[string, string, string, string, string | null, string, string]>(
    db,
    `INSERT OR IGNORE INTO patient_earlier_result (patient_id, test_id, code, value, unit, placed_at, released_at)
     VALUES (?, ?, ?, ?, ?, ?, ?)`,
  );
  for (const { testId, code, value, unit, placedAt, releasedAt } of rows) {
    insert.run(patientId, testId, code, value, unit ?? null, placedAt ?? releasedAt, releasedAt);
  }
  prepareOnce<[string]>(db, 'INSERT OR IGNORE INTO patient_earlier_results_fetched VALUES (?)').run(patientId);
}

/**
 * Earlier results from the server that are outdated. Either a given invoice with the same test is newer, or that test was changed after
 * the result's release.
 */
const OUTDATED = `
  SELECT r.patient_id, r.test_id, r.code FROM patient_invoice i
  CROSS JOIN patient_earlier_result r ON r.patient_id = i.patient_id
  CROSS JOIN patient_order o ON o.patient_invoice_id = i.id
  CROSS JOIN lab_test t ON t.order_id = o.id AND lower(t.test_id) = r.test_id
  CROSS JOIN lab_test_log l ON l.lab_test_id = t.id
  WHERE i.id IN (SELECT value FROM json_each(?))
    AND (julianday(i.placed_at) > julianday(r.placed_at) OR julianday(l.occurred_at) > julianday(r.released_at))`;

/**
 * Call this before invoices are removed from this computer. Their results are then only on the server, so they must be fetched when
 * the patient returns. Until then, an older result of the same test would wrongly be shown as the previous one, so it is deleted.
 */
export function forgetEarlierResults(db: Database, patientInvoiceIds: readonly string[]): void {
  for (const sql of [
    `DELETE FROM patient_earlier_result WHERE (patient_id, test_id, code) IN (${OUTDATED})`,
    `DELETE FROM patient_earlier_results_fetched WHERE patient_id IN (
      SELECT patient_id FROM patient_invoice WHERE id IN (SELECT value FROM json_each(?)))`,
  ]) {
    prepareOnce<[string]>(db, sql).run(JSON.stringify(patientInvoiceIds));
  }
}
