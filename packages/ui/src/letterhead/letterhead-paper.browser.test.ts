import { layoutLetterhead } from '@orvane/templates';
import { expect, test } from 'vitest';
import { FONTS, pdfLetterheadMeasure } from '../../../../src/main/pdf/index.ts';
import { SPECIMEN } from '../../page/made-up-letterheads.ts';
import { LAB_SETTINGS } from '../../page/made-up-report.ts';
import { openScene } from '../../test/scene.ts';

test('every line breaks where the PDF breaks it, and is as wide', async () => {
  const measure = pdfLetterheadMeasure(FONTS);
  const context = { lab: LAB_SETTINGS.labDetails, page: 1, pages: 1, printed: '25 Nov 2026, 10:42', number: 'K1-001' };
  const printed = layoutLetterhead(SPECIMEN, context, measure).boxes.flatMap(box =>
    box.kind === 'text' ? [{ text: box.text, width: measure.textWidth(box.text, box.font, box.size) }] : [],
  );

  const scene = await openScene('letterhead/paper/Specimen');
  await scene.locator('svg text').first().waitFor();
  const shown = await scene
    .locator('svg text')
    .evaluateAll(lines =>
      lines.map(line => ({ text: line.textContent, width: (line as SVGTextElement).getComputedTextLength() })),
    );
  expect(shown.map(({ text }) => text)).toEqual(printed.map(({ text }) => text));
  // A tenth of a millimetre.
  const apart = shown.flatMap(({ text, width }, place) =>
    Math.abs(width - (printed[place]?.width ?? 0)) > 0.28 ? [`${text}: ${width}, printed ${printed[place]?.width}`] : [],
  );
  expect(apart).toEqual([]);
});
