/*
 * Checks that letterheads break and measure their text on screen as they do in the PDF. The
 * expected lines come straight from the layout with the PDF's font measure, and the shown ones are
 * read from the SVG in a browser scene. The two lists are compared by position, so both must be in
 * drawing order.
 */
import type { LetterheadDesign } from '@orvane/contracts';
import { layoutLetterhead } from '@orvane/templates';
import { expect, test } from 'vitest';
import { FONTS, pdfLetterheadMeasure } from '../../../../src/main/pdf/index.ts';
import { SPECIMEN, UNPRINTABLE } from '../../page/made-up-letterheads.ts';
import { LAB_SETTINGS } from '../../page/made-up-report.ts';
import { openScene } from '../../test/scene.ts';

interface Line {
  text: string;
  width: number;
}

function printedLines(design: LetterheadDesign): Line[] {
  const measure = pdfLetterheadMeasure(FONTS);
  const context = { lab: LAB_SETTINGS.labDetails, page: 1, pages: 1, printed: '25 Nov 2026, 10:42', number: 'K1-001' };
  return layoutLetterhead(design, context, measure).boxes.flatMap(box =>
    box.kind === 'text' ? [{ text: box.text, width: measure.textWidth(box.text, box.font, box.size) }] : [],
  );
}

async function shownLines(path: string): Promise<Line[]> {
  const scene = await openScene(path);
  // `evaluateAll` doesn't wait for elements, so without this line it could read an empty list.
  await scene.locator('svg text').first().waitFor();
  // The computed length is in the SVG's own units, which are points, so the size of the page on
  // screen doesn't affect it.
  return scene
    .locator('svg text')
    .evaluateAll(lines =>
      lines.map(line => ({ text: line.textContent, width: (line as SVGTextElement).getComputedTextLength() })),
    );
}

/** The lines whose width on screen differs from the PDF by more than 0.28 points, which is a tenth of a millimetre. */
const apart = (shown: readonly Line[], printed: readonly Line[]): string[] =>
  shown.flatMap(({ text, width }, place) =>
    Math.abs(width - (printed[place]?.width ?? 0)) > 0.28 ? [`${text}: ${width}, printed ${printed[place]?.width}`] : [],
  );

test('each line on screen has the same text and width as in the PDF', async () => {
  const printed = printedLines(SPECIMEN);
  const shown = await shownLines('letterhead/paper/Specimen');
  // The texts are compared first because `apart` pairs lines by position only.
  expect(shown.map(({ text }) => text)).toEqual(printed.map(({ text }) => text));
  expect(apart(shown, printed)).toEqual([]);
});

test('characters that can’t be printed are shown on screen as the empty boxes that the PDF has', async () => {
  const printed = printedLines(UNPRINTABLE);
  const shown = await shownLines('letterhead/paper/Unprintable');
  // `apart` walks through the shown lines and would miss printed lines that are lacking at the
  // end, so the count is checked too.
  expect(shown).toHaveLength(printed.length);
  expect(apart(shown, printed)).toEqual([]);
  expect(shown.map(({ text }) => text).join(' ')).not.toMatch(/[☎नவ℃]/);
});
