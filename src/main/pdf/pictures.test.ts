/*
 * Builds a small JPEG by hand and draws it into two PDFs at the same place, once with the PDF
 * library alone and once through `Pictures`. The first PDF shows that the metadata would otherwise
 * be embedded, and gives the expected position and rotation. The second must have the same
 * placement without the metadata.
 */
import { buffer } from 'node:stream/consumers';
import PDFDocument from 'pdfkit';
import { expect, test } from 'vitest';
import { Pictures } from './pictures.ts';

const PLACE = 'Kochi 9.9312 N 76.2673 E';
/**
 * The two length bytes of a JPEG segment count themselves too, hence the 2. The high byte is fixed
 * at 0, so a text can have at most 253 characters.
 */
const part = (sign: number, text: string) =>
  Buffer.concat([Buffer.from([0xff, sign, 0, text.length + 2]), Buffer.from(text, 'latin1')]);

/** Metadata of a photo taken with the camera turned on its side. */
const EXIF = `Exif\0\0MM\0*\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0${PLACE}`;
const PIXELS = [
  part(0xe2, 'ICC_PROFILE'),
  part(0xc0, '\x08\0\x10\0\x20\x03'),
  part(0xda, ''),
  Buffer.from('pixels\xff\0pixels\xff\xd9', 'latin1'),
];
const START = Buffer.from([0xff, 0xd8]);
/**
 * The place appears in three segments. The last one follows the end of the picture, so bytes after
 * the pixels must be removed too.
 */
const PHOTO = Buffer.concat([START, part(0xe1, EXIF), part(0xed, PLACE), ...PIXELS, START, part(0xe1, EXIF)]);

async function drawn(draw: (doc: PDFKit.PDFDocument) => void) {
  // Without compression, the embedded bytes and drawing commands can be searched as text.
  const doc = new PDFDocument({ compress: false });
  draw(doc);
  doc.end();
  const pdf = (await buffer(doc)).toString('latin1');
  // Takes the run of transformation lines directly before the command that draws the picture.
  return { pdf, placed: /(.* cm\n)+(?=\/I\d Do)/.exec(pdf)?.[0] };
}

test('a photo is drawn the right way up, without the place where it was taken', async () => {
  const area = { x: 10, y: 20, width: 100, height: 100 };
  const whole = await drawn(doc => doc.image(PHOTO, 10, 20, { fit: [100, 100], align: 'center', valign: 'center' }));
  const { pdf, placed } = await drawn(doc => new Pictures(doc, () => PHOTO).drawImage('a', area));
  expect(whole.pdf).toContain(PLACE);
  expect(placed).toBe(whole.placed);
  expect(pdf).not.toContain(PLACE);
  expect(pdf).toContain(`stream\n${Buffer.concat([START, ...PIXELS]).toString('latin1')}\nendstream`);
});
