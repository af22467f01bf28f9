// Remembers documents of which only the user knows whether they were printed, or sent in a WhatsApp chat. The user must confirm
// this. Unconfirmed documents are forgotten when the application ends.
import { randomUUID } from 'node:crypto';
import type { HandoverInput } from '@orvane/application';
import { DAY_MS, DomainError, hasAnyPermission, PERMISSION_SETS } from '@orvane/domain';
import { forbidden } from './row.ts';

/** The time limit for confirming that a document was printed or sent, in milliseconds. */
export const CONFIRM_KEEP_MS = DAY_MS;

/**
 * What is stored when a patient gets a document. `how` is added later, because the same document can be printed, saved or sent.
 */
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

  /** Records that a document was printed or sent. Each `confirmId` works only once, but can be used again if recording fails. */
  async confirm({ how, confirmId, actorId, permissions }: Confirming, record: (given: Given) => Promise<unknown>): Promise<void> {
    const waiting = this.#waiting.get(confirmId);
    if (!waiting || waiting.how !== how || waiting.actorId !== actorId || this.#isOver(waiting)) {
      throw new DomainError('NOTHING_TO_CONFIRM', 'There is no such send or print waiting to be confirmed.');
    }
    const isReport = waiting.given.document === 'patient-invoice-report';
    if (isReport && !hasAnyPermission(permissions, PERMISSION_SETS.reportPrinters)) throw forbidden();
    // The entry is removed before recording, so that a second confirmation at the same time finds nothing.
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
