/**
 * One row of the table that `npm run bench` prints. It compares how long the application takes for a job (`ours`) with how long
 * the simplest code takes for the same job (`floor`). Both are measured in the same run, so the ratio means the same on a slow
 * computer.
 *
 * To add a row, put a file into this folder that exports `rows`. `aim` is the highest acceptable ratio:
 *
 *     export const rows: Row[] = [
 *       {
 *         name: 'Saving an invoice against one bare insert',
 *         aim: 3,
 *         prepare: () => ({
 *           ours: () => measureTime(() => placeInvoice(draft), 100),
 *           floor: () => measureTime(() => insert.run(text), 100),
 *         }),
 *       },
 *     ];
 */
export interface Row {
  name: string;
  /**
   * The highest allowed ratio of `ours` (the application) to `floor` (the simplest code for the same job). Above it, the
   * benchmark fails. Unlike a time limit, a ratio works on every computer.
   */
  aim?: number;
  /**
   * How many times to measure the application's code (`ours`) and the simplest code for the same job (`floor`); 9 if left out.
   * Use a lower number if one measurement takes long.
   */
  runs?: number;
  /** The unit of the measurements; milliseconds if left out. */
  unit?: 'ms' | 'MB';
  prepare(): Sides | Promise<Sides>;
}

/**
 * `ours` measures a job in the application. For comparison, `floor` usually measures the simplest code for the same job. Both
 * return milliseconds or megabytes.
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
