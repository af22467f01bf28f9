// Draws one line of text. Latin and Malayalam letters are on the same baseline.
import { fontRuns, runWidth, type TextFonts } from './font-runs.ts';
import type { FontSet } from './fonts.ts';

export interface Line {
  text: string;
  x: number;
  /** The position of the upper edge of the line of text. */
  y: number;
  width: number;
  size: number;
  align: 'left' | 'center' | 'right';
}

/** The share of the unused width that goes to the left of the text. */
const SHARE = { left: 0, center: 0.5, right: 1 } as const;

/** Draws a line of text. `baseline` is the distance from the line's upper edge to its baseline. */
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
