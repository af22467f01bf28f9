// One line of text at its place, every script of it on the same baseline.
import { fontRuns, runWidth, type TextFonts } from './font-runs.ts';
import type { FontSet } from './fonts.ts';

export interface Line {
  text: string;
  x: number;
  /** The top of the line. */
  y: number;
  width: number;
  size: number;
  align: 'left' | 'center' | 'right';
}

/** How much of the space beside a line stands on its left. */
const SHARE = { left: 0, center: 0.5, right: 1 } as const;

/** `baseline` is how far below its top the line stands. */
export function drawLine(doc: PDFKit.PDFDocument, line: Line, textFonts: TextFonts, baseline: number, fonts: FontSet): void {
  const runs = fontRuns(line.text, textFonts, fonts).map(run => ({ ...run, width: runWidth(run, line.size, fonts) }));
  const width = runs.reduce((sum, run) => sum + run.width, 0);
  let x = line.x + (line.width - width) * SHARE[line.align];
  for (const run of runs) {
    doc
      .font(run.font)
      .fontSize(line.size)
      .text(run.text, x, line.y + baseline, { lineBreak: false, baseline: 'alphabetic' });
    x += run.width;
  }
}
