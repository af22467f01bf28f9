// The rows of the outbox, as the sync's bookkeeping finds and marks them inside a transaction already open.
import { HELD_BY_REFUSED, HELD_BY_UNIT, NOT_ADOPTED } from '@orvane/application';
import type { ChangeEntry } from '@orvane/contracts';
import type Database from 'better-sqlite3-multiple-ciphers';
import { prepared } from './sql.ts';

export type OutboxStatus = 'pending' | 'conflicted' | 'refused';

/** A row with what decides whether it may be sent. */
export interface OutboxRow {
  seq: number;
  /** The change entry's id. */
  id: string;
  aggregateId: string;
  /** The record of another kind that the change depends on. */
  buildsOn: string | null;
  unitId: string | null;
  status: OutboxStatus;
  reason: string | null;
}

export const BUILDS_ON = `coalesce(
  json_extract(entry, '$.payload.patientInvoiceId'),
  json_extract(entry, '$.payload.voucherEntryId'),
  json_extract(entry, '$.payload.vendorEntryId'),
  (SELECT order_id FROM lab_test WHERE id = json_extract(entry, '$.payload.labTestId')))`;

const SELECT = `
  SELECT seq, json_extract(entry, '$.id') AS id, json_extract(entry, '$.aggregateId') AS aggregateId, ${BUILDS_ON} AS buildsOn,
    unit_id AS unitId, status, reason
  FROM outbox`;

export const allRows = (db: Database): OutboxRow[] => prepared<[], OutboxRow>(db, `${SELECT} ORDER BY seq`).all();

/** Stops at the first match: what was sent first is answered first, and stands at the front. */
export const find = (db: Database, entryId: string): OutboxRow | null =>
  prepared<[string], OutboxRow>(db, `${SELECT} WHERE json_extract(entry, '$.id') = ? ORDER BY seq LIMIT 1`).get(entryId) ?? null;

/** Every later change of the same record, in the order made. */
export const rowsBehind = (db: Database, { aggregateId, seq }: OutboxRow): OutboxRow[] =>
  prepared<[string, number], OutboxRow>(
    db,
    `${SELECT} WHERE json_extract(entry, '$.aggregateId') = ? AND seq > ? ORDER BY seq`,
  ).all(aggregateId, seq);

export const laterPending = (db: Database, row: OutboxRow): OutboxRow[] => rowsBehind(db, row).filter(isPending);

export const isPending = ({ status }: OutboxRow): boolean => status === 'pending';

/** A change that keeps back whatever comes after it. An adopted conflict does not: the patient here is the server's again. */
export const isBlocker = ({ status, reason }: OutboxRow): boolean =>
  status === 'refused' || (status === 'conflicted' && reason === NOT_ADOPTED);

/** Nothing is wrong with the change itself: it waits for another. */
export const isHeld = ({ status, reason }: OutboxRow): boolean =>
  status === 'refused' && (reason === HELD_BY_REFUSED || reason === HELD_BY_UNIT);

export function entryOf(db: Database, { seq }: OutboxRow): ChangeEntry {
  const row = prepared<[number], { entry: string }>(db, 'SELECT entry FROM outbox WHERE seq = ?').get(seq);
  if (!row) throw new Error(`The outbox holds no row ${seq}`);
  return JSON.parse(row.entry);
}

export function setStatus(db: Database, row: OutboxRow, status: OutboxStatus, reason: string | null): void {
  row.status = status;
  row.reason = reason;
  prepared<[string, string | null, number]>(db, 'UPDATE outbox SET status = ?, reason = ? WHERE seq = ?').run(
    status,
    reason,
    row.seq,
  );
}

/** Deletes a change for good, with what was noted of its conflict. */
export function forget(db: Database, { seq, id, unitId }: OutboxRow): void {
  prepared<[string]>(db, 'DELETE FROM sync_conflict WHERE id = ?').run(id);
  prepared<[number]>(db, 'DELETE FROM outbox WHERE seq = ?').run(seq);
  dropUnitIfEmpty(db, unitId);
}

/** The revisions that a unit was made by stay for as long as any change of it does. */
export function dropUnitIfEmpty(db: Database, unitId: string | null): void {
  if (unitId === null) return;
  prepared<[{ unitId: string }]>(
    db,
    'DELETE FROM outbox_unit WHERE id = :unitId AND NOT EXISTS (SELECT 1 FROM outbox WHERE unit_id = :unitId)',
  ).run({ unitId });
}

/** The server's state of the record, as noted with a conflict; JSON text, "null" when there was none. */
export const conflictState = (db: Database, { id }: OutboxRow): string =>
  prepared<[string], { state: string }>(db, 'SELECT current_state AS state FROM sync_conflict WHERE id = ?').get(id)?.state ??
  'null';

/** Notes the server's state for a change in conflict; a state noted earlier stays. */
export function noteConflict(db: Database, { seq, id }: OutboxRow, state: string, at: string): void {
  prepared<[string, string, string, number]>(
    db,
    `INSERT INTO sync_conflict (id, entry, current_state, created_at)
     SELECT ?, entry, ?, ? FROM outbox WHERE seq = ? ON CONFLICT (id) DO NOTHING`,
  ).run(id, state, at, seq);
}
