/**
 * One line of the table that `npm run bench` prints: what a job costs here against its floor, the least that the same job
 * can cost at all, both taken in the same run, so that a slow or busy computer changes neither the ratio nor its meaning.
 *
 * To add a line, put a file beside this one that exports `rows`:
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
  /** The highest ratio we want to see; a row above it is marked, and the command fails. */
  aim?: number;
  /** How often both sides are measured, in turns; 9 unless one measurement takes long. */
  runs?: number;
  /** What both sides answer; milliseconds unless it says otherwise. */
  unit?: 'ms' | 'MB';
  prepare(): Sides | Promise<Sides>;
}

/** Each side answers one measurement, so that what it sets up or clears away needn't count. */
export interface Sides {
  ours(): number | Promise<number>;
  floor(): number | Promise<number>;
  close?(): void | Promise<void>;
}

/** Milliseconds for one call of `work`, taken over as many calls as it needs to be well above the clock's grain. */
export async function time(work: () => unknown, calls = 1): Promise<number> {
  const start = performance.now();
  for (let call = 0; call < calls; call++) await work();
  return (performance.now() - start) / calls;
}
