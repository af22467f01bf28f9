// Measures how long it takes to write and to read a spreadsheet. For comparison, it also measures how long the zip library takes
// to pack the same text.
import { unzipSync, zipSync } from 'fflate';
import { readTableFile, writeXlsx } from '../../src/main/files/index.ts';
import { longTable } from './documents.ts';
import { measureTime, type Row } from './row.ts';

// Together with its header the table has 5000 rows, the most that can be read from a file.
const table = longTable(4999);

async function sides(ours: (workbook: Uint8Array) => unknown) {
  const workbook = await writeXlsx(table);
  const parts = unzipSync(workbook);
  return { ours: () => measureTime(() => ours(workbook)), floor: () => measureTime(() => zipSync(parts, { level: 6 })) };
}

export const rows: Row[] = [
  { name: 'Writing 5000 rows as a workbook against packing its text', aim: 3, prepare: () => sides(() => writeXlsx(table)) },
  {
    name: 'Reading 5000 rows of a workbook against packing its text',
    aim: 3,
    prepare: () => sides(workbook => readTableFile('list.xlsx', workbook)),
  },
];
