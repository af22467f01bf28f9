// What may have reached a patient: a print that a PDF viewer took, a chat that was opened. Only the person can say whether it
// went, so each waits here under an id until they do. The ids live as long as the application runs.
import { randomUUID } from 'node:crypto';
import type { HandoverInput } from '@orvane/application';
import { DAY_MS, DomainError, hasAnyPermission, PERMISSION_SETS } from '@orvane/domain';
import { forbidden } from './row.ts';

/** How long an id can be confirmed. */
export const CONFIRM_KEEP_MS = DAY_MS;

/** What to record once the person says that it went; how it went follows from what was done. */
export type Given = Omit<HandoverInput, 'how'>;

type HowGiven = 'printed' | 'whatsapp';

interface Waiting {
  how: HowGiven;
  given: Given;
  actorId: string;
  at: number;
}

interface Confirming {
  how: HowGiven;
  confirmId: string;
  actorId: string;
  permissions: readonly string[];
}

export class Confirmations {
  readonly #waiting = new Map<string, Waiting>();
  readonly #now: () => number;

  constructor(now: () => number = Date.now) {
    this.#now = now;
  }

  remember(how: HowGiven, given: Given, actorId: string): string {
    const at = this.#now();
    for (const [id, waiting] of this.#waiting) if (this.#isOver(waiting)) this.#waiting.delete(id);
    const confirmId = randomUUID();
    this.#waiting.set(confirmId, { how, given, actorId, at });
    return confirmId;
  }

  /** Records what waits under the id, once. It waits on when the recording fails. */
  async confirm({ how, confirmId, actorId, permissions }: Confirming, record: (given: Given) => Promise<unknown>): Promise<void> {
    const waiting = this.#waiting.get(confirmId);
    if (!waiting || waiting.how !== how || waiting.actorId !== actorId || this.#isOver(waiting)) {
      throw new DomainError('NOTHING_TO_CONFIRM', 'There is no such send or print waiting to be confirmed.');
    }
    const isReport = waiting.given.document === 'patient-invoice-report';
    if (isReport && !hasAnyPermission(permissions, PERMISSION_SETS.reportPrinters)) throw forbidden();
    // Taken out first, so that a second confirmation finds nothing while this one records.
    this.#waiting.delete(confirmId);
    try {
      await record(waiting.given);
    } catch (error) {
      this.#waiting.set(confirmId, waiting);
      throw error;
    }
  }

  #isOver({ at }: Waiting): boolean {
    return this.#now() - at > CONFIRM_KEEP_MS;
  }
}
