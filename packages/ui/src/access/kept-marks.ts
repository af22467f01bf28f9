// What outlasts the page, which is loaded anew whenever someone leaves it. Only marks without meaning elsewhere belong here:
// ids of staff, versions, modes; never a word about a patient, nor one that was typed.

/** Some texts that this window keeps until it closes. */
export class KeptMarks {
  readonly #key: string;

  constructor(name: string) {
    this.#key = `orvane.${name}`;
  }

  all(): ReadonlySet<string> {
    const marks: string[] = JSON.parse(sessionStorage.getItem(this.#key) ?? '[]');
    return new Set(marks);
  }

  add(mark: string): void {
    this.#keep(new Set(this.all()).add(mark));
  }

  remove(mark: string): void {
    this.#keep(new Set([...this.all()].filter(one => one !== mark)));
  }

  #keep(marks: ReadonlySet<string>): void {
    sessionStorage.setItem(this.#key, JSON.stringify([...marks]));
  }
}
