/** About a week of a busy lab's invoices. */
const MOST = 5000;

/**
 * Records that are written once and never change, as they were read. The lab's lists are read again after each thing done,
 * and then take from the database only what is new. Everybody gets the same records: never change one.
 */
export class Remembered<Kept extends { id: string }> {
  readonly #known = new Map<string, Kept>();
  readonly #read: (ids: string) => Kept[];

  /** `read` gets its ids as the text of a JSON list. */
  constructor(read: (ids: string) => Kept[]) {
    this.#read = read;
  }

  /** The records of these ids, in their order. */
  of(wanted: readonly { id: string }[]): Kept[] {
    if (this.#known.size > MOST) this.#known.clear();
    const unknown = wanted.map(({ id }) => id).filter(id => !this.#known.has(id));
    if (unknown.length > 0) for (const kept of this.#read(JSON.stringify(unknown))) this.#known.set(kept.id, kept);
    return wanted.flatMap(({ id }) => this.#known.get(id) ?? []);
  }
}
