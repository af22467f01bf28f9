// What leaves for the lab's server next, and what each of its answers does to the outbox.
import { HELD_BY_REFUSED, HELD_BY_UNIT, NOT_ADOPTED, parsePatientState } from '@orvane/application';
import type { ChangeEntry, ChangeUnit, UnitRevisions } from '@orvane/contracts';
import { isObject, type PatientState } from '@orvane/domain';
import type Database from 'better-sqlite3-multiple-ciphers';
import { NO_REVISIONS } from './outbox.ts';
import { holdAll } from './outbox-holds.ts';
import {
  dropUnitIfEmpty,
  entryOf,
  find,
  isPending,
  laterPending,
  noteConflict,
  type OutboxRow,
  setStatus,
} from './outbox-rows.ts';
import { prepared } from './sql.ts';

export function pendingUnits(db: Database, target: number, except: ReadonlySet<string>, at: string): ChangeUnit[] {
  const pending = holdAll(db, at).filter(isPending);
  const units = Map.groupBy(pending, row => row.unitId ?? row.id);
  const chosen: ChangeUnit[] = [];
  /** Records of units passed over: no later change may overtake them there. */
  const waiting = new Set<string>();
  let entries = 0;
  for (const [id, rows] of units) {
    if (except.has(id) || (waiting.size > 0 && rows.some(row => followsOne(db, row, waiting)))) {
      for (const recordId of rows.flatMap(row => recordsOf(db, row))) waiting.add(recordId);
      continue;
    }
    if (chosen.length > 0 && entries + rows.length > target) break;
    chosen.push({ id, revisions: revisionsOf(db, id), entries: rows.map(row => entryOf(db, row)) });
    entries += rows.length;
  }
  return chosen;
}

/** What a change is of and builds on. Lab work counts as the invoice's too: the server judges each step by those before it. */
function recordsOf(db: Database, { aggregateId, buildsOn }: OutboxRow): string[] {
  if (buildsOn === null) return [aggregateId];
  const order = prepared<[string], { invoiceId: string }>(
    db,
    'SELECT patient_invoice_id AS invoiceId FROM patient_order WHERE id = ?',
  ).get(buildsOn);
  return [aggregateId, order?.invoiceId ?? buildsOn];
}

/** Entries are read only where something waits: after a week without the server there are tens of thousands. */
function followsOne(db: Database, row: OutboxRow, waiting: ReadonlySet<string>): boolean {
  if (recordsOf(db, row).some(id => waiting.has(id))) return true;
  const { aggregateType, payload } = entryOf(db, row);
  // The server checks a count of the drawer against all cash that it knows of, without what is void by then.
  if (aggregateType === 'cash-drawer-count' || aggregateType === 'voucher-entry-void') return true;
  // Without its patient, an invoice would stand nameless on the other computers.
  return aggregateType === 'patient-invoice' && isObject(payload) && waiting.has(String(payload.patientId));
}

function revisionsOf(db: Database, unitId: string): UnitRevisions {
  const unit = prepared<[string], { revisions: string }>(db, 'SELECT revisions FROM outbox_unit WHERE id = ?').get(unitId);
  return unit ? JSON.parse(unit.revisions) : NO_REVISIONS;
}

/** The row that an answer is about; null when it was held, marked or deleted meanwhile, and the answer changes nothing. */
function answered(db: Database, entryId: string): OutboxRow | null {
  const row = find(db, entryId);
  return row && isPending(row) ? row : null;
}

export function markSent(db: Database, entryId: string): void {
  const row = answered(db, entryId);
  if (!row) return;
  prepared<[number]>(db, 'DELETE FROM outbox WHERE seq = ?').run(row.seq);
  dropUnitIfEmpty(db, row.unitId);
}

/** Answers the change; null when the answer changes nothing. */
export function markRefused(db: Database, entryId: string, reason: string, appVersion: string): ChangeEntry | null {
  const row = answered(db, entryId);
  if (!row) return null;
  const behind = laterPending(db, row);
  setStatus(db, row, 'refused', reason);
  prepared<[string, number]>(db, 'UPDATE outbox SET turned_away_app_version = ? WHERE seq = ?').run(appVersion, row.seq);
  for (const later of behind) setStatus(db, later, 'refused', HELD_BY_REFUSED);
  return entryOf(db, row);
}

/** Answers the server's patient, which then stands here too; null when it sent none that this version can read. */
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
    noteConflict(db, conflicted, state, at);
    setStatus(db, conflicted, 'conflicted', adopted ? null : NOT_ADOPTED);
  }
  return adopted;
}

/** Offers again what another version of the application was refused, and what waited for it; answers how many changes. */
export function reopenTurnedAway(db: Database, appVersion: string, at: string): number {
  const countPending = () =>
    prepared<[], { count: number }>(db, "SELECT count(*) AS count FROM outbox WHERE status = 'pending'").get()?.count ?? 0;
  const before = countPending();
  db.transaction(() => {
    prepared<[string, string, string]>(
      db,
      `UPDATE outbox SET status = 'pending', reason = NULL, turned_away_app_version = NULL
       WHERE status = 'refused' AND (reason IN (?, ?) OR turned_away_app_version IS NOT ?)`,
    ).run(HELD_BY_REFUSED, HELD_BY_UNIT, appVersion);
    holdAll(db, at);
  })();
  return countPending() - before;
}
