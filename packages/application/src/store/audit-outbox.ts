/** A local audit event as kept until its upload: whether it still reads is judged when it is sent. */
export interface StoredAuditEvent {
  id: string;
  /** Null when nobody was logged in. */
  actorId: string | null;
  action: string;
  occurredAt: string;
  targetId?: string | undefined;
  before?: unknown;
  after?: unknown;
  reason?: string | null | undefined;
}

/** Audit events waiting for upload; each call is a run of its own on the queue, so never wait for one inside a run. */
export interface AuditOutbox {
  add(event: StoredAuditEvent): Promise<void>;
  oldest(limit: number): Promise<{ id: string; event: StoredAuditEvent }[]>;
  remove(ids: readonly string[]): Promise<void>;
}
