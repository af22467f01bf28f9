import { TABLE_FILE_USERS } from '@orvane/domain';
import type { files, TableFile } from '../../shared/index.ts';
import { outputOf } from './made-documents.ts';
import { tableFileSchema } from './payloads/files.ts';
import { noPayload } from './payloads/shared.ts';
import { admin, type Rows } from './row.ts';

export const filesRows: Rows<typeof files> = {
  filesSaveTable: admin(tableFileSchema, TABLE_FILE_USERS, async (table, _, frame) => {
    const output = await outputOf(frame);
    return { saved: await output.save(await fileOf(table), withEnding(table)) };
  }),
  filesOpenTable: admin(noPayload, TABLE_FILE_USERS, async (_, __, frame) => {
    const output = await outputOf(frame);
    const file = await output.open();
    if (!file) return null;
    const { readTableFile } = await import('../files/index.ts');
    return { name: file.name, rows: await readTableFile(file.name, file.bytes) };
  }),
};

async function fileOf({ format, columns, rows }: TableFile): Promise<Uint8Array> {
  const { toCsv, writeXlsx } = await import('../files/index.ts');
  if (format === 'csv') return Buffer.from(toCsv([columns.map(({ label }) => label), ...rows]));
  const weighted = columns.map(({ label, align }) => ({ label, align, weight: align === 'left' ? 3 : 1 }));
  return writeXlsx({ sections: [{ heading: null, columns: weighted, rows, totals: null }] });
}

const withEnding = ({ fileName, format }: TableFile): string =>
  fileName.toLowerCase().endsWith(`.${format}`) ? fileName : `${fileName}.${format}`;
