/*
 * Tests the renderer with the real fonts, and with one font file that is missing or damaged. The
 * broken file is a path in a temporary folder, so the installed fonts stay untouched. The same
 * renderer must fail in all its functions and then work again once the file is restored.
 */
import { copyFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { FONTS } from './fonts.ts';
import { createRenderer } from './renderer.ts';

const folder = mkdtempSync(join(tmpdir(), 'orvane-fonts-'));
afterAll(() => rmSync(folder, { recursive: true }));
const malayalamBold = join(folder, 'bold.woff');

test('the self-check succeeds if all fonts are installed', async () => {
  await expect(createRenderer(FONTS).selfCheck()).resolves.toBeUndefined();
});

test.each([
  [undefined, 'Orvane'],
  ['R1-007 report 14.32', 'R1-007 report 14.32'],
])('a PDF with the requested title %j is titled %j', async (asked, title) => {
  const pdf = Buffer.from(await createRenderer(FONTS).draw([{ boxes: [] }], () => undefined, asked)).toString('latin1');
  // The PDF refers to its title by an object number, so the number is found first and then the
  // object with the text.
  const [, object] = /\/Title (\d+) 0 R/.exec(pdf) ?? [];
  expect(pdf).toContain(`\n${object} 0 obj\n(${title})`);
});

test.each([
  ['missing', () => rmSync(malayalamBold, { force: true })],
  ['damaged', () => writeFileSync(malayalamBold, 'no font')],
])('with a font file %s, creating PDFs fails until the file is back', async (_, spoil) => {
  spoil();
  const renderer = createRenderer({ ...FONTS, malayalamBold });
  const refusal = expect.objectContaining({ code: 'PDF_UNAVAILABLE' });
  // `measure` is a getter that throws, so it must be read inside a function.
  expect(() => renderer.measure).toThrow(refusal);
  expect(() => renderer.letterheadMeasure).toThrow(refusal);
  await expect(renderer.draw([{ boxes: [] }], () => undefined)).rejects.toThrow(refusal);
  await expect(renderer.selfCheck()).rejects.toThrow(refusal);

  copyFileSync(FONTS.malayalamBold, malayalamBold);
  await expect(renderer.selfCheck()).resolves.toBeUndefined();
  // A failure isn't remembered, but a success is: both reads return the same object.
  expect(renderer.measure).toBe(renderer.measure);
});
