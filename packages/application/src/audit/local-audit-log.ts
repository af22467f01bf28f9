import { type LOCAL_AUDIT_ACTIONS, localAuditLogEventSchema } from '@orvane/contracts';
import type { AuditOutbox, Clock, Ids } from '../store/index.ts';

export type LocalAuditAction = (typeof LOCAL_AUDIT_ACTIONS)[number];

export type AuditProblem = 'AUDIT_LOG_EVENT_INVALID' | 'AUDIT_WRITE_FAILED';

interface LocalAuditLogDeps {
  outbox: AuditOutbox;
  clock: Clock;
  ids: Ids;
  onProblem?: (code: AuditProblem) => void;
}

/**
 * Stores events such as offline logins, wrong passwords and new PINs on this computer. The next sync sends them to the lab's
 * audit log.
 */
export class LocalAuditLog {
  readonly #deps: LocalAuditLogDeps;

  constructor(deps: LocalAuditLogDeps) {
    this.#deps = deps;
  }

  /** Stores an event. Never throws: if the event can't be stored, the user's action must still continue. */
  async record(action: LocalAuditAction, actorId: string | null): Promise<void> {
    try {
      const { outbox, clock, ids } = this.#deps;
      const event = localAuditLogEventSchema.safeParse({
        id: ids.next(),
        actorId,
        action,
        occurredAt: clock.now().toISOString(),
      });
      if (event.success) await outbox.add(event.data);
      else this.#tell('AUDIT_LOG_EVENT_INVALID');
    } catch {
      this.#tell('AUDIT_WRITE_FAILED');
    }
  }

  #tell(code: AuditProblem): void {
    try {
      this.#deps.onProblem?.(code);
    } catch {
      // If the problem can't be reported, the user's action must still continue.
    }
  }
}
