/** An audit event that waits for its upload. Its content is checked when it is sent. */
export interface StoredAuditEvent {
  id: string;
  /** The staff id of the user. Null if nobody was logged in. */
  actorId: string | null;
  action: string;
  occurredAt: string;
  targetId?: string | undefined;
  before?: unknown;
  after?: unknown;
  reason?: string | null | undefined;
}

/** Audit events that wait for their upload. Never call these functions inside a transaction, or they wait forever. */
export interface AuditOutbox {
  add(event: StoredAuditEvent): Promise<void>;
  oldest(limit: number): Promise<{ id: string; event: StoredAuditEvent }[]>;
  remove(ids: readonly string[]): Promise<void>;
}
