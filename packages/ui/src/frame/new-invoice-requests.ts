import type { PickedPatient } from '../menu/shell-link.ts';

type Listener = (patient?: PickedPatient) => void;

/**
 * Passes requests for a new invoice to the invoices page. If that page isn't open yet, the patient of the request is kept until
 * the page opens.
 */
export class NewInvoiceRequests {
  readonly #listeners = new Set<Listener>();
  #waiting: PickedPatient | undefined;

  tell(patient?: PickedPatient): void {
    if (this.#listeners.size === 0) this.#waiting = patient ?? this.#waiting;
    for (const listener of [...this.#listeners]) listener(patient);
  }

  forget(): void {
    this.#waiting = undefined;
  }

  /** Adds a listener. Returns a function that removes it. */
  listen(listener: Listener): () => void {
    this.#listeners.add(listener);
    // If a new invoice was requested for a patient before this listener was added, the listener still gets that patient. The
    // microtask waits until the page is mounted. If the listener was removed before that, it gets nothing.
    queueMicrotask(() => {
      const patient = this.#waiting;
      if (!patient || !this.#listeners.has(listener)) return;
      this.#waiting = undefined;
      listener(patient);
    });
    return () => void this.#listeners.delete(listener);
  }
}
