// Measures how long it takes to make a PDF of a report, compared with writing the same texts with the PDF library alone.
import { buffer } from 'node:stream/consumers';
import type { TabularReport } from '@orvane/contracts';
import { buildReportModel, type LaidOutPage, layoutReport, type TextBox, tabularPages } from '@orvane/templates';
import { createRenderer, FONTS, fontedDocument } from '../../src/main/pdf/index.ts';
import { demoTest, releasedTest, report } from '../documents/examples.ts';
import { demoSnapshots } from '../lab-server/src/demo/index.ts';
import { measureTime, type Row, type Sides } from './row.ts';

const renderer = createRenderer(FONTS);
const setup = { revision: '1', ...demoSnapshots().reportSetup };
const paper = { setup, measure: renderer.measure, letterheadSpace: 'print', timeZone: 'Asia/Kolkata' } as const;

/**
 * Writes texts to a PDF at positions that are already calculated. The time for this is compared with the time that the
 * application needs to lay out and write the same document.
 */
async function writeTexts(pages: readonly LaidOutPage[]): Promise<void> {
  const doc = fontedDocument(FONTS, { size: 'A4', margin: 0, autoFirstPage: false });
  doc.fontSize(9);
  for (const { boxes } of pages) {
    doc.addPage();
    for (const { text, x, y } of boxes.filter((box): box is TextBox => box.kind === 'text')) {
      doc.text(text, x, y, { lineBreak: false });
    }
  }
  doc.end();
  await buffer(doc);
}

function document(layOut: () => LaidOutPage[]): Sides {
  const pages = layOut();
  return {
    ours: () => measureTime(() => renderer.draw(layOut(), () => undefined)),
    floor: () => measureTime(() => writeTexts(pages)),
  };
}

/** A made-up day book with `rows` lines. The amounts differ from line to line, as in a real one. */
export function longTable(rows: number): TabularReport {
  return {
    title: 'Day book',
    subtitle: '',
    generatedAt: '2026-12-03T04:00:00Z',
    generatedBy: 'Anu Thomas',
    letterhead: false,
    sections: [
      {
        heading: null,
        columns: [
          { label: 'Date', align: 'left', weight: 2 },
          { label: 'Details', align: 'left', weight: 6 },
          { label: 'Plus (Rs)', align: 'right', weight: 2 },
          { label: 'Balance', align: 'right', weight: 3 },
        ],
        rows: Array.from({ length: rows }, (_, index) => [
          `${String((index % 28) + 1).padStart(2, '0')}-Nov-2026`,
          `Invoice ${index} of Anna Mathew, complete blood count`,
          `${(index * 7) % 9000}.${10 + (index % 90)}`,
          `${index * 350}.${10 + (index % 90)} Cr`,
        ]),
        totals: null,
      },
    ],
  };
}

export async function tablePdf(table: TabularReport): Promise<Uint8Array> {
  return renderer.draw(tabularPages(table, paper), () => undefined);
}

const table = longTable(5000);

const threePages = report(['CBC', 'HB', 'ESR', 'LIPID'].map(shortCode => releasedTest(demoTest(shortCode))));

export const rows: Row[] = [
  {
    name: 'A patient report of 3 pages as a PDF against writing its lines',
    aim: 2,
    runs: 31,
    prepare: () => document(() => layoutReport(buildReportModel(threePages), renderer.measure, { letterheadSpace: 'print' })),
  },
  {
    name: 'A table report of 5000 rows as a PDF against writing its lines',
    aim: 2.5,
    runs: 5,
    prepare: () => document(() => tabularPages(table, paper)),
  },
];
