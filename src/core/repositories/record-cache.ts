/** The cache is emptied if it has more records than this. A busy lab has about this many invoices in a week. */
const MOST = 5000;

/** Caches records that never change after they are written. All callers share the cached records, so never change one. */
export class RecordCache<Kept extends { id: string }> {
  readonly #known = new Map<string, Kept>();
  readonly #read: (ids: string) => Kept[];

  /** `read` loads records from the database. Its argument is a JSON array with the ids of these records. */
  constructor(read: (ids: string) => Kept[]) {
    this.#read = read;
  }

  /** Returns the records with the ids in `wanted`, in the same order. */
  of(wanted: readonly { id: string }[]): Kept[] {
    if (this.#known.size > MOST) this.#known.clear();
    const unknown = wanted.map(({ id }) => id).filter(id => !this.#known.has(id));
    if (unknown.length > 0) for (const kept of this.#read(JSON.stringify(unknown))) this.#known.set(kept.id, kept);
    return wanted.flatMap(({ id }) => this.#known.get(id) ?? []);
  }
}
