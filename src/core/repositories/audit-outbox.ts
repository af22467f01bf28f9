/*
 * Keeps audit events in the `audit_outbox` table until they are removed. They enter through
 * `addAuditEvent`, either directly in a caller's open transaction or through the class, which
 * queues the call. Reading with `oldest` deletes nothing, so the same events are returned again
 * until their ids are passed to `remove`.
 */
import type { AuditOutbox, StoredAuditEvent } from '@orvane/application';
import type Database from 'better-sqlite3-multiple-ciphers';
import { columns, insertInto, listEveryField, prepareOnce } from './sql.ts';
import type { QueuedCall } from './transaction-queue.ts';

interface AuditRow {
  id: string;
  action: string;
  actorId: string | null;
  occurredAt: string;
  targetId: string | null;
  before: string | null;
  after: string | null;
  reason: string | null;
}

const FIELDS = listEveryField<AuditRow>()(['id', 'action', 'actorId', 'occurredAt', 'targetId', 'before', 'after', 'reason']);

/**
 * Null and undefined both become SQL NULL, so an event with `before: null` is read back without
 * `before`. The array `[1]` is stored as the text `[1]`.
 */
const json = (value: unknown) => (value === undefined || value === null ? null : JSON.stringify(value));

/**
 * Adds an event to the audit log. Uses the open transaction, so that the event and the change that it describes are stored
 * together.
 */
export function addAuditEvent(db: Database, event: StoredAuditEvent): void {
  prepareOnce<[AuditRow]>(db, insertInto('audit_outbox', FIELDS)).run({
    id: event.id,
    action: event.action,
    actorId: event.actorId,
    occurredAt: event.occurredAt,
    targetId: event.targetId ?? null,
    before: json(event.before),
    after: json(event.after),
    reason: event.reason ?? null,
  });
}

/** Stores audit events until they are uploaded. Each call runs in its own transaction. */
export class SqliteAuditOutbox implements AuditOutbox {
  readonly #db: Database;
  readonly #queued: QueuedCall;
  readonly #oldest;
  readonly #removeAll;

  constructor(db: Database, queued: QueuedCall) {
    this.#db = db;
    this.#queued = queued;
    this.#oldest = db.prepare<[number], AuditRow>(`SELECT ${columns(FIELDS)} FROM audit_outbox ORDER BY seq LIMIT ?`);
    const remove = db.prepare<[string]>('DELETE FROM audit_outbox WHERE id = ?');
    // If one delete fails, none of the ids are removed. An id that isn't stored simply matches no
    // row.
    this.#removeAll = db.transaction((ids: readonly string[]) => {
      for (const id of ids) remove.run(id);
    });
  }

  /**
   * Inside a queued transaction, call `addAuditEvent` instead, because a nested queued call would
   * wait forever.
   */
  add(event: StoredAuditEvent): Promise<void> {
    return this.#queued(() => addAuditEvent(this.#db, event));
  }

  oldest(limit: number): Promise<{ id: string; event: StoredAuditEvent }[]> {
    return this.#queued(() => this.#oldest.all(limit).map(row => ({ id: row.id, event: eventOf(row) })));
  }

  remove(ids: readonly string[]): Promise<void> {
    return this.#queued(() => this.#removeAll(ids));
  }
}

/**
 * Leaves out optional fields that are NULL, so the event regains its original shape. Only
 * `actorId` is passed on as null.
 */
function eventOf({ id, action, actorId, occurredAt, targetId, before, after, reason }: AuditRow): StoredAuditEvent {
  return {
    id,
    action,
    actorId,
    occurredAt,
    ...(targetId !== null && { targetId }),
    ...(before !== null && { before: JSON.parse(before) }),
    ...(after !== null && { after: JSON.parse(after) }),
    ...(reason !== null && { reason }),
  };
}
