/**
 * One row of the table that `npm run bench` prints. It compares how long a job takes in the application (`ours`) with the least
 * that the same job can take at all (`floor`). Both are measured in the same run, so the ratio means the same on a slow computer.
 *
 * To add a row, put a file into this folder that exports `rows`:
 *
 *     export const rows: Row[] = [
 *       {
 *         name: 'Saving an invoice against one bare insert',
 *         aim: 3,
 *         prepare: () => ({ ours: () => time(() => placeInvoice(draft), 100), floor: () => time(() => insert.run(text), 100) }),
 *       },
 *     ];
 */
export interface Row {
  name: string;
  /**
   * The highest acceptable ratio of `ours` to `floor`, the simplest code for the same job. The benchmark fails if the ratio is
   * higher.
   */
  aim?: number;
  /**
   * How many times `ours` and `floor` are each measured; 9 if left out. `floor` is the simplest possible version of the same job.
   * Use a lower number if one measurement takes long.
   */
  runs?: number;
  /** The unit of the measurements; milliseconds if left out. */
  unit?: 'ms' | 'MB';
  prepare(): Sides | Promise<Sides>;
}

/**
 * Two jobs whose speed is compared: `ours` is the program's own job, and `floor` is the simplest possible version of it. Each
 * call does the job once and returns the measurement.
 */
export interface Sides {
  ours(): number | Promise<number>;
  floor(): number | Promise<number>;
  close?(): void | Promise<void>;
}

/**
 * Returns the milliseconds that one call of `work` takes. Short work needs many `calls`, since the clock isn't precise enough for
 * one.
 */
export async function measureTime(work: () => unknown, calls = 1): Promise<number> {
  const start = performance.now();
  for (let call = 0; call < calls; call++) await work();
  return (performance.now() - start) / calls;
}
