// A report as a table, to be printed or saved. One text above its limit makes the whole report invalid, so shorten texts first.
import { z } from 'zod';
import { instant, letterText, requiredText, upTo } from '../shared/index.ts';

export const TABLE_TITLE_MAX = 120;
export const TABLE_SUBTITLE_MAX = 200;
export const TABLE_HEADING_MAX = 200;
export const TABLE_COLUMN_LABEL_MAX = 100;
export const TABLE_CELL_MAX = 2000;
export const TABLE_COLUMNS_MAX = 12;

const cells = z.array(z.string().refine(upTo(TABLE_CELL_MAX)));

export const tabularSection = z
  .strictObject({
    heading: letterText(TABLE_HEADING_MAX).nullable(),
    columns: z
      .array(
        z.strictObject({
          label: letterText(TABLE_COLUMN_LABEL_MAX),
          align: z.enum(['left', 'right']),
          /** The column's relative width. A column of weight 2 is twice as wide as one of weight 1. */
          weight: z.int().min(1).max(6),
        }),
      )
      .min(1)
      .max(TABLE_COLUMNS_MAX),
    rows: z.array(cells).max(20_000),
    totals: cells.nullable(),
  })
  .superRefine(({ columns: { length: width }, rows, totals }, ctx) => {
    rows.forEach((row, index) => {
      if (row.length === width) return;
      ctx.addIssue({ code: 'custom', path: ['rows', index], message: `Row ${index + 1} must have ${width} cells` });
    });
    if (totals && totals.length !== width) {
      ctx.addIssue({ code: 'custom', path: ['totals'], message: `Totals must have ${width} cells` });
    }
  });
export type TabularSection = z.infer<typeof tabularSection>;

export const tabularReportSchema = z.strictObject({
  title: requiredText(TABLE_TITLE_MAX),
  subtitle: letterText(TABLE_SUBTITLE_MAX),
  generatedAt: instant,
  generatedBy: letterText(100),
  /** Whether the report is printed with the lab's letterhead. */
  letterhead: z.boolean(),
  sections: z.array(tabularSection).min(1).max(20),
});
export type TabularReport = z.infer<typeof tabularReportSchema>;
