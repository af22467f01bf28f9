/*
 * Saves a table as a CSV or Excel file, and reads the rows of a table file that the user picks.
 * Both requests get the file dialogs through the window's frame. Saving takes the bytes from
 * `fileOf` and the name from `nameOf`, while opening returns null if there is no file.
 */
import { TABLE_FILE_USERS } from '@orvane/domain';
import type { files, TableFile } from '@orvane/requests';
import { fileNameStem } from '@orvane/templates';
import { requireDocumentOutput } from './made-documents.ts';
import { tableFileSchema } from './payloads/files.ts';
import { noPayload } from './payloads/shared.ts';
import { admin, type Rows } from './row.ts';

export const filesRows: Rows<typeof files> = {
  filesSaveTable: admin(tableFileSchema, TABLE_FILE_USERS, async (table, _, frame) => {
    const output = await requireDocumentOutput(frame);
    return { saved: await output.save(await fileOf(table), nameOf(table), frame.leaving) };
  }),
  filesOpenTable: admin(noPayload, TABLE_FILE_USERS, async (_, __, frame) => {
    const output = await requireDocumentOutput(frame);
    const file = await output.open(frame.leaving);
    if (!file) return null;
    const { readTableFile } = await import('../files/index.ts');
    return { name: file.name, rows: await readTableFile(file.name, file.bytes) };
  }),
};

async function fileOf({ format, columns, rows }: TableFile): Promise<Uint8Array> {
  const { toCsv, writeXlsx } = await import('../files/index.ts');
  if (format === 'csv') return Buffer.from(toCsv([columns.map(({ label }) => label), ...rows]));
  // Left-aligned columns get three times the weight of the others: one left and two right columns
  // give 3, 1 and 1.
  const weighted = columns.map(({ label, align }) => ({ label, align, weight: align === 'left' ? 3 : 1 }));
  return writeXlsx({ sections: [{ heading: null, columns: weighted, rows, totals: null }] });
}

/**
 * The rules for the typed file name: the signs allowed besides letters and digits, the maximum length, and the name used if
 * nothing is left.
 */
const NAME_RULE = { allowedSigns: ".,;_-–—'’()[]{}+=&@#%!~^$`", max: 120, fallback: 'table' };

function nameOf({ fileName, format }: TableFile): string {
  const name = fileNameStem(fileName, NAME_RULE);
  // The ending is compared without regard to case and added only if missing: `Prices.CSV` stays as
  // it is, and `prices` becomes `prices.csv`.
  return name.toLowerCase().endsWith(`.${format}`) ? name : `${name}.${format}`;
}
