/*
 * Draws small pages with the real font files and checks the finished PDF. The text tests pass a
 * page to `drawPdf` and read the result back with `drawnText`, so the positions, fonts and order
 * they compare are those stored in the file. Other tests compare embedded glyphs, count embedded
 * images or compare file sizes. Expected positions are in points from the top left corner of the
 * page.
 */
import { deflateSync } from 'node:zlib';
import { type LaidOutPage, type LetterheadBox, text } from '@orvane/templates';
import { create } from 'fontkit';
import { expect, test } from 'vitest';
import { CHECK_PNG } from './check-page.ts';
import { drawPdf } from './draw.ts';
import { drawnText } from './drawn-text.fixture.ts';
import { FONTS, openFonts } from './fonts.ts';
import { pdfMeasure } from './measure.ts';

const measure = pdfMeasure(FONTS);
/**
 * No picture is supplied here, so the test that needs pictures calls `drawPdf` itself.
 */
const draw = (page: LaidOutPage) => drawPdf([page], () => undefined, FONTS);
const runsOf = async (page: LaidOutPage) => drawnText(await draw(page))[0] ?? [];

test('every font prints its letters', () => {
  for (const [key, font] of openFonts(FONTS)) {
    // The Malayalam fonts are tested with the letter മ, the others, including the sign fonts, with
    // L.
    const letter = font.glyphForCodePoint(key.startsWith('malayalam') ? 0x0d2e : 0x4c);
    const subset = font.createSubset();
    subset.includeGlyph(letter);
    const embedded = create(subset.encode());
    if (!('getGlyph' in embedded)) throw new Error('A subset is one font');
    // Two empty outlines would be equal too, so the original letter must have an outline.
    expect(letter.path.toSVG()).not.toBe('');
    // Glyph 0 of a subset is the placeholder for missing characters, so the added letter is glyph
    // 1. The key is compared as well, so that a failure names the font.
    expect([key, embedded.getGlyph(1).path.toSVG()]).toEqual([key, letter.path.toSVG()]);
  }
});

test('characters that the Latin fonts don’t have are printed, on the same baseline', async () => {
  // The tab becomes a space and stays in the same run as 40.
  const runs = await runsOf({ boxes: [text(36, 100, 200, '≥ 40\tμIU/mL', 'bold', 9)] });
  expect(runs.map(run => [run.text, run.font])).toEqual([
    ['≥', 'IBMPlexSans-Bold'],
    [' 40 ', 'HankenGrotesk-Bold'],
    ['μ', 'IBMPlexSans-Bold'],
    ['IU/mL', 'HankenGrotesk-Bold'],
  ]);
  // The baseline is 9 points below the line's upper edge at 100, because the Latin font's ascent equals its size.
  for (const run of runs) expect(run.y).toBeCloseTo(109);
});

test('characters that no font has are replaced by plain ones', async () => {
  // ⁺, ⁻ and ℃ are replaced by their NFKC forms. The last character is the ångström sign, which
  // `normalize` turns into the letter Å before a font is chosen.
  const runs = await runsOf({ boxes: [text(36, 100, 200, 'Na⁺, HCO₃⁻ at 37 ℃, 4000 \u212b', 'regular', 9)] });
  expect(runs.map(run => run.text).join('')).toBe('Na+, HCO₃− at 37 °C, 4000 Å');
});

test('a right-aligned line in two scripts ends at the right edge of its box', async () => {
  const line = 'Dr അനിൽ, MD';
  const runs = await runsOf({ boxes: [text(100, 50, 300, line, 'italic', 11, 'right')] });
  expect(runs.map(({ font }) => font)).toEqual(['HankenGrotesk-Italic', 'Manjari-Regular', 'HankenGrotesk-Italic']);
  // The box ends at 100 + 300 = 400, so the first run starts the whole line's width before that.
  expect(runs[0]?.x).toBeCloseTo(400 - measure.textWidth(line, 'italic', 11), 2);
  // The last run starts its own width before 400. This fails if the measured widths of the runs
  // before it don't add up to the line's.
  expect(runs[2]?.x).toBeCloseTo(400 - measure.textWidth(', MD', 'italic', 11), 2);
});

test('letterhead text uses the baseline of its own font, and is drawn below the page’s content', async () => {
  const letterhead: LetterheadBox[] = [
    {
      kind: 'text',
      x: 36,
      y: 100,
      width: 200,
      text: 'Lab മലയാളം',
      font: { family: 'serif', bold: true, italic: false },
      size: 20,
      align: 'left',
      colour: '#0b6b6b',
    },
  ];
  // The serif font's ascent is 1.036 times its size, so the baseline is at 100 + 1.036 × 20 =
  // 120.72, for the Malayalam run too. Runs come in drawing order, so `Name` is last although it
  // is higher on the page.
  const runs = await runsOf({ letterhead, boxes: [text(36, 50, 100, 'Name', 'regular', 9)] });
  expect(runs).toMatchObject([
    { font: 'SourceSerif4-Bold', y: expect.closeTo(120.72) },
    { font: 'Manjari-Bold', y: expect.closeTo(120.72) },
    { text: 'Name' },
  ]);
});

/** The check picture with damaged pixels. Its header is valid, so the damage appears only when it is decoded. */
const damaged = Uint8Array.from(CHECK_PNG);
// A PNG ends with a 12-byte end chunk, preceded by the 4-byte checksum of the chunk before. The 14
// bytes overwritten here are the last data of that chunk.
damaged.fill(0xff, damaged.length - 30, damaged.length - 16);

/** A small file whose header claims 4,000 million pixels. */
const huge = Uint8Array.from(CHECK_PNG);
// Width and height start at byte 16, after the signature and the chunk's length and name. Both
// become 65,536.
huge.set([0, 1, 0, 0, 0, 1, 0, 0], 16);

/** Creates a valid PNG that is one pixel wide. Its checksums are 0, because they aren't checked. */
const tall = (height: number) => {
  // A PNG chunk is its length, name, data and checksum. The total passed to `concat` is 4 bytes
  // more than the parts, and these stay 0 as the checksum.
  const part = (name: string, data: Buffer) => {
    const length = Buffer.alloc(4);
    length.writeUInt32BE(data.length);
    return Buffer.concat([length, Buffer.from(name), data], data.length + 12);
  };
  const head = Buffer.from([0, 0, 0, 1, 0, 0, 0, 0, 8, 0, 0, 0, 0]);
  head.writeUInt32BE(height, 4);
  // Each row takes two bytes: its filter type and one grey pixel.
  const pixels = deflateSync(Buffer.alloc(height * 2));
  return Buffer.concat([CHECK_PNG.subarray(0, 8), part('IHDR', head), part('IDAT', pixels), part('IEND', Buffer.alloc(0))]);
};

// The number is the count of images expected in the whole file. In the second-header case, 33
// bytes cover the signature and the complete first header chunk.
test.each<[string, Uint8Array | undefined, number]>([
  ['a picture', CHECK_PNG, 2],
  ['a missing picture', undefined, 0],
  ['bytes that are no picture', Buffer.from('no picture'), 0],
  ['a damaged picture', damaged, 0],
  ['a huge picture', huge, 0],
  ['the tallest allowed picture', tall(65_535), 1],
  ['a picture that is too tall', tall(65_536), 0],
  ['a picture whose second header makes it too tall', Buffer.concat([CHECK_PNG.subarray(0, 33), tall(65_536).subarray(8)]), 0],
  ['a picture without a height', Buffer.from('ffd8ffc0000b08000000050101', 'hex'), 0],
])('%s on two pages doesn’t stop a document', async (_, bytes, embedded) => {
  // The text comes after the picture in `boxes`, so it would be lost if a bad picture interrupted
  // the page.
  const page: LaidOutPage = {
    letterhead: [{ kind: 'image', x: 0, y: 0, width: 50, height: 50, assetId: 'a', opacity: 0.5 }],
    boxes: [{ kind: 'image', x: 36, y: 36, width: 64, height: 64, assetId: 'a' }, text(36, 50, 100, 'Name', 'regular', 9)],
  };
  const pdf = await drawPdf([page, page], () => bytes, FONTS);
  expect(drawnText(pdf).map(runs => runs.map(run => run.text))).toEqual([['Name'], ['Name']]);
  // A partly transparent picture is embedded as two images: its pixels and a mask.
  const images = Buffer.from(pdf).toString('latin1').split('/Subtype /Image').length - 1;
  // Four boxes ask for the same picture, so a count of 2 means that its pixels and mask are
  // embedded just once.
  expect(images).toBe(embedded);
});

test('a letterhead element outside all pages is left out', async () => {
  const mark = { kind: 'rect', x: 0, y: 0, width: 9, height: 9, fill: '#000000', radius: 0, opacity: 1 } as const;
  // Creates four shapes, each with a different one of these values far too large, so that each is
  // tested separately.
  const far = (['x', 'y', 'width', 'height'] as const).map(place => ({ ...mark, [place]: 1e300 }));
  expect(await runsOf({ letterhead: far, boxes: [text(36, 50, 100, 'Name', 'regular', 9)] })).toMatchObject([{ text: 'Name' }]);
});

test('shapes are filled, with or without a pattern over them', async () => {
  const bounds = { x: 0, y: 0, width: 595.28, height: 50 };
  const band: LetterheadBox = { kind: 'path', path: 'M0 0H595.28V50H0Z', bounds, fill: '#e3f1f0', opacity: 1 };
  const tile = { width: 20, height: 20, path: 'M0 0H10V10Z' };
  const sizeOf = async (box: LetterheadBox) => (await draw({ letterhead: [box], boxes: [] })).length;
  const plain = await sizeOf(band);
  // A tile without width can't be repeated. The equal file size shows that the band is drawn as if
  // it had no pattern.
  expect(await sizeOf({ ...band, pattern: { tile: { ...tile, width: 0 }, colour: '#ffffff', opacity: 0.3 } })).toBe(plain);
  expect(await sizeOf({ ...band, pattern: { tile, colour: '#ffffff', opacity: 0.3 } })).toBeGreaterThan(plain);
});
