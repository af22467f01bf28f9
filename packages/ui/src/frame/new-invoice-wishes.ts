import type { PickedPatient } from './shell-link.ts';

type Listener = (patient?: PickedPatient) => void;

/** Carries each wish for a new invoice to the counter. A patient waits for a counter that has still to open. */
export class NewInvoiceWishes {
  readonly #listeners = new Set<Listener>();
  #waiting: PickedPatient | undefined;

  tell(patient?: PickedPatient): void {
    if (this.#listeners.size === 0) this.#waiting = patient ?? this.#waiting;
    for (const listener of [...this.#listeners]) listener(patient);
  }

  forget(): void {
    this.#waiting = undefined;
  }

  /** Gives back the way to stop hearing. */
  listen(listener: Listener): () => void {
    this.#listeners.add(listener);
    // Once the counter has drawn itself, if it still listens then.
    queueMicrotask(() => {
      const patient = this.#waiting;
      if (!patient || !this.#listeners.has(listener)) return;
      this.#waiting = undefined;
      listener(patient);
    });
    return () => void this.#listeners.delete(listener);
  }
}
