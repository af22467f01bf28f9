// Chooses the changes to send to the lab's server next, and updates the outbox after each response.
import { HELD_BY_REFUSED, HELD_BY_UNIT, NOT_ADOPTED, parsePatientState } from '@orvane/application';
import type { ChangeEntry, ChangeUnit, UnitRevisions } from '@orvane/contracts';
import { isObject, type PatientState } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { NO_REVISIONS } from './outbox.ts';
import { holdAll } from './outbox-holds.ts';
import {
  dropUnitIfEmpty,
  find,
  isPending,
  laterPending,
  type OutboxRow,
  readOutboxEntry,
  setStatus,
  storeServerVersionOfConflict,
} from './outbox-rows.ts';
import { prepareOnce } from './sql.ts';

export function pendingUnits(db: Database, target: number, except: ReadonlySet<string>, at: string): ChangeUnit[] {
  const pending = holdAll(db, at).filter(isPending);
  const units = Map.groupBy(pending, row => row.unitId ?? row.id);
  const chosen: ChangeUnit[] = [];
  /** The ids of records whose changes were skipped. Later changes of these records must wait too. */
  const waiting = new Set<string>();
  let entries = 0;
  for (const [id, rows] of units) {
    if (except.has(id) || (waiting.size > 0 && rows.some(row => followsOne(db, row, waiting)))) {
      for (const recordId of rows.flatMap(row => recordsOf(db, row))) waiting.add(recordId);
      continue;
    }
    if (chosen.length > 0 && entries + rows.length > target) break;
    chosen.push({ id, revisions: revisionsOf(db, id), entries: rows.map(row => readOutboxEntry(db, row)) });
    entries += rows.length;
  }
  return chosen;
}

/**
 * Returns the id of the changed record and, if it belongs to another record, also that record's id. Payments and lab work belong
 * to their invoice. Changes with a common id are sent in order, because the server checks each one against the earlier ones.
 */
function recordsOf(db: Database, { aggregateId, buildsOn }: OutboxRow): string[] {
  if (buildsOn === null) return [aggregateId];
  const order = prepareOnce<[string], { invoiceId: string }>(
    db,
    'SELECT patient_invoice_id AS invoiceId FROM patient_order WHERE id = ?',
  ).get(buildsOn);
  return [aggregateId, order?.invoiceId ?? buildsOn];
}

/**
 * Checks whether a change must wait for an earlier change that isn't sent yet. Reads the whole change only if needed, because the
 * outbox can contain tens of thousands of changes.
 */
function followsOne(db: Database, row: OutboxRow, waiting: ReadonlySet<string>): boolean {
  if (recordsOf(db, row).some(id => waiting.has(id))) return true;
  const { aggregateType, payload } = readOutboxEntry(db, row);
  // The server compares a cash count with all cash records received so far. A void changes this comparison, because it cancels a
  // record. So counts and voids wait until all earlier changes are sent.
  if (aggregateType === 'cash-drawer-count' || aggregateType === 'voucher-entry-void') return true;
  // An invoice waits until its patient's details are sent. Otherwise, other computers would show the invoice without a name.
  return aggregateType === 'patient-invoice' && isObject(payload) && waiting.has(String(payload.patientId));
}

function revisionsOf(db: Database, unitId: string): UnitRevisions {
  const unit = prepareOnce<[string], { revisions: string }>(db, 'SELECT revisions FROM outbox_unit WHERE id = ?').get(unitId);
  return unit ? JSON.parse(unit.revisions) : NO_REVISIONS;
}

/** Returns the change that a response is about, or null if that change no longer waits for a response. */
function answered(db: Database, entryId: string): OutboxRow | null {
  const row = find(db, entryId);
  return row && isPending(row) ? row : null;
}

export function markSent(db: Database, entryId: string): void {
  const row = answered(db, entryId);
  if (!row) return;
  prepareOnce<[number]>(db, 'DELETE FROM outbox WHERE seq = ?').run(row.seq);
  dropUnitIfEmpty(db, row.unitId);
}

/** Marks a change as refused by the server, and returns it. Returns null if the change isn't waiting for a response any more. */
export function markRefused(db: Database, entryId: string, reason: string, appVersion: string): ChangeEntry | null {
  const row = answered(db, entryId);
  if (!row) return null;
  const behind = laterPending(db, row);
  setStatus(db, row, 'refused', reason);
  prepareOnce<[string, number]>(db, 'UPDATE outbox SET turned_away_app_version = ? WHERE seq = ?').run(appVersion, row.seq);
  for (const later of behind) setStatus(db, later, 'refused', HELD_BY_REFUSED);
  return readOutboxEntry(db, row);
}

/**
 * Marks a change and all later unsent changes of the same patient as conflicting. Returns the patient's data from the server, to
 * be stored on this computer. Null if the application can't read the data, or if the change isn't waiting for a response any
 * more.
 */
export function recordConflict(
  db: Database,
  { id, aggregateId, labId }: ChangeEntry,
  currentState: unknown,
  at: string,
): PatientState | null {
  const row = answered(db, id);
  if (!row) return null;
  const adopted = parsePatientState(currentState, { id: aggregateId, labId });
  const state = JSON.stringify(currentState ?? null);
  for (const conflicted of [row, ...laterPending(db, row)]) {
    storeServerVersionOfConflict(db, conflicted, state, at);
    setStatus(db, conflicted, 'conflicted', adopted ? null : NOT_ADOPTED);
  }
  return adopted;
}

/**
 * Lets refused changes be sent again if the application's version has changed since the refusal. Returns how many more changes
 * can now be sent.
 */
export function reopenTurnedAway(db: Database, appVersion: string, at: string): number {
  const countPending = () =>
    prepareOnce<[], { count: number }>(db, "SELECT count(*) AS count FROM outbox WHERE status = 'pending'").get()?.count ?? 0;
  const before = countPending();
  db.transaction(() => {
    prepareOnce<[string, string, string]>(
      db,
      `UPDATE outbox SET status = 'pending', reason = NULL, turned_away_app_version = NULL
       WHERE status = 'refused' AND (reason IN (?, ?) OR turned_away_app_version IS NOT ?)`,
    ).run(HELD_BY_REFUSED, HELD_BY_UNIT, appVersion);
    holdAll(db, at);
  })();
  return countPending() - before;
}
