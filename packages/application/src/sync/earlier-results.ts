import type { Clock } from '../store/index.ts';
import type { SyncStore } from './sync-store.ts';
import type { SyncTransport } from './sync-transport.ts';

/** After this many requests, the list of patients is read again, because the patients of new invoices come first. */
const PATIENTS_AT_ONCE = 20;
/** If a request fails, all other patients come first, and the request is repeated after this time at the earliest. */
const RETRY_MS = 60_000;

/**
 * Fetches the earlier results of returning patients from the server. Their older invoices may no longer be on this computer, but the
 * laboratory compares new values with earlier ones.
 */
export class EarlierResultsFetcher {
  readonly #store: SyncStore;
  readonly #transport: SyncTransport;
  readonly #clock: Clock;
  /** The running request of each patient. It prevents a second one, for example if a sync begins just after a new invoice. */
  readonly #running = new Map<string, Promise<boolean>>();
  readonly #failedAt = new Map<string, number>();
  #isFetchingMissing = false;
  #areFinishedInvoicesMarked = false;

  constructor({ store, transport, clock }: { store: SyncStore; transport: SyncTransport; clock: Clock }) {
    this.#store = store;
    this.#transport = transport;
    this.#clock = clock;
  }

  /** Returns whether the results were fetched and stored. Never throws. */
  async fetch(patientId: string): Promise<boolean> {
    const running = this.#running.get(patientId);
    if (running) return running;
    const request = this.#request(patientId);
    this.#running.set(patientId, request);
    await request;
    this.#running.delete(patientId);
    return request;
  }

  /**
   * Fetches the results for all patients of unfinished invoices for whom this wasn't done yet. Stops after a failure, because the
   * server may be out of reach. The next call then continues. Never throws.
   */
  async fetchMissing(isStopped: () => boolean): Promise<void> {
    if (this.#isFetchingMissing) return;
    this.#isFetchingMissing = true;
    try {
      // Usually, the lists on the screen mark finished invoices. But on some computers nobody opens these lists.
      if (!this.#areFinishedInvoicesMarked) await this.#store.markClosedInvoices();
      this.#areFinishedInvoicesMarked = true;
      let next = await this.#listNext();
      while (next.length > 0) {
        for (const patientId of next) if (isStopped() || !(await this.fetch(patientId))) return;
        next = await this.#listNext();
      }
    } catch {
      // The database is closed or busy. The next sync tries again.
    } finally {
      this.#isFetchingMissing = false;
    }
  }

  async #listNext(): Promise<string[]> {
    const now = this.#clock.now().getTime();
    const failedAt = (patientId: string) => this.#failedAt.get(patientId) ?? 0;
    const missing = await this.#store.patientsWithoutEarlierResults(PATIENTS_AT_ONCE + this.#failedAt.size);
    return missing
      .filter(patientId => Math.abs(now - failedAt(patientId)) >= RETRY_MS)
      .sort((a, b) => failedAt(a) - failedAt(b))
      .slice(0, PATIENTS_AT_ONCE);
  }

  async #request(patientId: string): Promise<boolean> {
    try {
      const { results } = await this.#transport.fetchEarlierResults(patientId);
      await this.#store.saveEarlierResults(patientId, results);
      this.#failedAt.delete(patientId);
      return true;
    } catch {
      this.#failedAt.set(patientId, this.#clock.now().getTime());
      return false;
    }
  }
}
