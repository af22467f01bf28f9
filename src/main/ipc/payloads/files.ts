/*
 * Checks a table that is to be saved as a CSV or XLSX file, and limits its size.
 */
import { z } from 'zod';
import { MAX_TABLE_ROWS } from '../../files/table-rows.ts';
import { filledText, text } from './shared.ts';

/**
 * The file name can't contain the characters that Windows forbids in names, including both
 * slashes.
 */
export const tableFileSchema = z.strictObject({
  fileName: filledText(120).regex(/^[^\\/:*?"<>|]*$/),
  format: z.enum(['csv', 'xlsx']),
  columns: z
    .array(z.strictObject({ label: filledText(100), align: z.enum(['left', 'right']) }))
    .min(1)
    .max(30),
  rows: z.array(z.array(text(2000)).max(30)).max(MAX_TABLE_ROWS),
});
