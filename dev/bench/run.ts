// Runs the benchmarks in this folder. `npm run bench home` runs only the files whose names contain "home".
import { readdirSync } from 'node:fs';
import type { Row } from './row.ts';

const DEFAULT_RUNS = 9;

interface Measured {
  row: Row;
  ours: number;
  floor: number;
  ratio: number;
}

function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = Math.floor(sorted.length / 2);
  const upper = sorted[middle] ?? Number.NaN;
  // An even count takes the mean of the two middle values: 4 and 8 give 6. An empty list gives
  // NaN.
  return sorted.length % 2 ? upper : ((sorted[middle - 1] ?? Number.NaN) + upper) / 2;
}

async function measure(row: Row): Promise<Measured> {
  const sides = await row.prepare();
  try {
    // The first measurements aren't counted, since they also fill caches and compile code.
    await sides.ours();
    await sides.floor();
    const ours: number[] = [];
    const floor: number[] = [];
    for (let run = 0; run < (row.runs ?? DEFAULT_RUNS); run++) {
      // The two sides take turns, so a computer that gets slower during the run affects both about
      // equally.
      ours.push(await sides.ours());
      floor.push(await sides.floor());
    }
    return { row, ours: median(ours), floor: median(floor), ratio: median(ours) / median(floor) };
  } finally {
    // Runs even if a measurement throws. If `prepare` itself throws, nothing is closed here, since
    // there are no sides yet.
    await sides.close?.();
  }
}

const inUnit = (value: number, { unit = 'ms' }: Row) => `${value.toPrecision(3)} ${unit}`;
/**
 * Written as a negation so that a ratio of NaN counts as over the aim; `ratio > row.aim` would let
 * it pass.
 */
const isOver = ({ row, ratio }: Measured) => row.aim !== undefined && !(ratio <= row.aim);

const wanted = process.argv[2] ?? '';
const files = readdirSync(import.meta.dirname).filter(
  file => /(?<!\.test)\.ts$/.test(file) && file !== 'run.ts' && file.includes(wanted),
);
const measured: Measured[] = [];
for (const file of files.sort()) {
  // Helper files such as `pages.ts` match the filter too. They export no `rows`, so the default
  // makes them add nothing.
  const { rows = [] } = (await import(`./${file}`)) as { rows?: Row[] };
  for (const row of rows) {
    process.stderr.write(`${row.name} …\n`);
    measured.push(await measure(row));
  }
}

console.table(
  measured.map(one => ({
    what: one.row.name,
    ours: inUnit(one.ours, one.row),
    floor: inUnit(one.floor, one.row),
    ratio: Number(one.ratio.toFixed(2)),
    aim: one.row.aim === undefined ? '' : `≤ ${one.row.aim}${isOver(one) ? '  MISSED' : ''}`,
  })),
);
// Setting the exit code, instead of calling `process.exit`, lets the table be written completely
// before the process ends.
if (measured.some(isOver)) process.exitCode = 1;
