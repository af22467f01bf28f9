// Finds and marks changes in the outbox, the table of changes waiting for the server. Call these functions inside an open
// transaction.
import { HELD_BY_REFUSED, HELD_BY_UNIT, NOT_ADOPTED } from '@orvane/application';
import type { ChangeEntry } from '@orvane/contracts';
import type Database from 'better-sqlite3-multiple-ciphers';
import { prepareOnce } from './sql.ts';

export type OutboxStatus = 'pending' | 'conflicted' | 'refused';

/** A change that is stored in the outbox, with everything that decides whether it may be sent. */
export interface OutboxRow {
  seq: number;
  /** The id of the change's entry in the server's log. */
  id: string;
  aggregateId: string;
  /** The id of another record that the change depends on, such as the invoice of a payment. */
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

export const allRows = (db: Database): OutboxRow[] => prepareOnce<[], OutboxRow>(db, `${SELECT} ORDER BY seq`).all();

/**
 * Finds a change that is waiting for the server, by the id of its entry in the server's log. The search starts with the oldest
 * changes, because the server responds to these first.
 */
export const find = (db: Database, entryId: string): OutboxRow | null =>
  prepareOnce<[string], OutboxRow>(db, `${SELECT} WHERE json_extract(entry, '$.id') = ? ORDER BY seq LIMIT 1`).get(entryId) ??
  null;

/** Returns the changes that were made to the same record after the given change, oldest first. */
export const rowsBehind = (db: Database, { aggregateId, seq }: OutboxRow): OutboxRow[] =>
  prepareOnce<[string, number], OutboxRow>(
    db,
    `${SELECT} WHERE json_extract(entry, '$.aggregateId') = ? AND seq > ? ORDER BY seq`,
  ).all(aggregateId, seq);

export const laterPending = (db: Database, row: OutboxRow): OutboxRow[] => rowsBehind(db, row).filter(isPending);

export const isPending = ({ status }: OutboxRow): boolean => status === 'pending';

/**
 * Whether the changes that depend on this one must wait. They must wait if this change is refused. After a conflict about a
 * patient, they wait only if this computer doesn't have the server's version of that patient.
 */
export const blocksDependentChanges = ({ status, reason }: OutboxRow): boolean =>
  status === 'refused' || (status === 'conflicted' && reason === NOT_ADOPTED);

/**
 * Whether a change has the status "refused" only because it waits for another change. The server hasn't refused the change
 * itself.
 */
export const waitsForRefusedChange = ({ status, reason }: OutboxRow): boolean =>
  status === 'refused' && (reason === HELD_BY_REFUSED || reason === HELD_BY_UNIT);

export function readOutboxEntry(db: Database, { seq }: OutboxRow): ChangeEntry {
  const row = prepareOnce<[number], { entry: string }>(db, 'SELECT entry FROM outbox WHERE seq = ?').get(seq);
  if (!row) throw new Error(`The outbox holds no row ${seq}`);
  return JSON.parse(row.entry);
}

export function setStatus(db: Database, row: OutboxRow, status: OutboxStatus, reason: string | null): void {
  row.status = status;
  row.reason = reason;
  prepareOnce<[string, string | null, number]>(db, 'UPDATE outbox SET status = ?, reason = ? WHERE seq = ?').run(
    status,
    reason,
    row.seq,
  );
}

/** Deletes a change permanently, with the record of its conflict. */
export function forget(db: Database, { seq, id, unitId }: OutboxRow): void {
  prepareOnce<[string]>(db, 'DELETE FROM sync_conflict WHERE id = ?').run(id);
  prepareOnce<[number]>(db, 'DELETE FROM outbox WHERE seq = ?').run(seq);
  dropUnitIfEmpty(db, unitId);
}

/**
 * Changes that were saved together share a row in `outbox_unit`. This deletes the row if none of these changes is left in
 * `outbox`.
 */
export function dropUnitIfEmpty(db: Database, unitId: string | null): void {
  if (unitId === null) return;
  prepareOnce<[{ unitId: string }]>(
    db,
    'DELETE FROM outbox_unit WHERE id = :unitId AND NOT EXISTS (SELECT 1 FROM outbox WHERE unit_id = :unitId)',
  ).run({ unitId });
}

/** The server's version of the record in a conflict, as JSON text. It is "null" if the server sent none. */
export const readConflictVersionJson = (db: Database, { id }: OutboxRow): string =>
  prepareOnce<[string], { state: string }>(db, 'SELECT current_state AS state FROM sync_conflict WHERE id = ?').get(id)?.state ??
  'null';

/**
 * Call this when a change in the outbox conflicts with the server. Stores the server's version of the record, unless one is
 * already stored for this change.
 */
export function storeServerVersionOfConflict(db: Database, { seq, id }: OutboxRow, state: string, at: string): void {
  prepareOnce<[string, string, string, number]>(
    db,
    `INSERT INTO sync_conflict (id, entry, current_state, created_at)
     SELECT ?, entry, ?, ? FROM outbox WHERE seq = ? ON CONFLICT (id) DO NOTHING`,
  ).run(id, state, at, seq);
}
