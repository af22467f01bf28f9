// The server's data on disk, in one file with a line for each transaction. A line that was cut off by a crash is ignored.
import { appendFileSync, existsSync, readFileSync, truncateSync } from 'node:fs';

export class Journal<Change> {
  readonly #file: string | null;

  /** Without a file, nothing is written, which is useful for tests. */
  constructor(file: string | null) {
    this.#file = file;
  }

  *commits(): Generator<Change[]> {
    if (!this.#file || !existsSync(this.#file)) return;
    const bytes = readFileSync(this.#file);
    const whole = bytes.lastIndexOf('\n') + 1;
    if (whole < bytes.length) truncateSync(this.#file, whole);
    let start = 0;
    while (start < whole) {
      const end = bytes.indexOf('\n', start);
      yield JSON.parse(bytes.toString('utf8', start, end));
      start = end + 1;
    }
  }

  write(changes: Change[]): void {
    if (this.#file) appendFileSync(this.#file, `${JSON.stringify(changes)}\n`);
  }
}
