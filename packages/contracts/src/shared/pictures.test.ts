import { expect, test } from 'vitest';
import { heldImageSchema, imageSchema } from './index.ts';

const PNG = '89504e470d0a1a0a0000000d49484452';
/** A chunk of a PNG file in hexadecimal. The checksum is 0, because nothing checks it. */
const part = (name: string, data = '') =>
  `${(data.length / 2).toString(16).padStart(8, '0')}${Buffer.from(name).toString('hex')}${data}00000000`;
const SQUARE = `${PNG}000003e8000003e8080200000000000000`;
const JPEG = 'ffd8';
/** The frame header of a JPEG in hexadecimal. `sides` is the height followed by the width. */
const frame = (sign: string, sides: string) => `${sign}001108${sides}03011100021101031101`;
const PREVIEW = `ffe100260000${JPEG}${frame('ffc0', '00010001')}ffd9`.padEnd(80, '0');

test.each([
  ['a PNG of 8,000 by 5,000 pixels', `${PNG}00001f4000001388`, true],
  ['a PNG of 8,000 by 5,001', `${PNG}00001f4000001389`, false],
  ['a PNG one pixel wide and 65,536 high', `${PNG}0000000100010000`, false],
  ['a moving PNG of 40 frames of 1,000 by 1,000', `${SQUARE}${part('acTL', '00000028')}${part('IDAT')}`, true],
  ['a moving PNG of 41 frames', `${SQUARE}${part('gAMA', '0000b18f')}${part('acTL', '00000029')}${part('IDAT')}`, false],
  [
    'a PNG that states its 41 frames after the pixels, where browsers ignore them',
    `${SQUARE}${part('IDAT')}${part('acTL', '00000029')}`,
    true,
  ],
  ['a JPEG of 5,000 by 8,000', `${JPEG}${frame('ffc0', '1f401388')}`, true],
  ['a JPEG of 5,001 by 8,000', `${JPEG}${frame('ffc0', '1f401389')}`, false],
  ['a progressive JPEG of 5,001 by 8,000', `${JPEG}${frame('ffc2', '1f401389')}`, false],
  ['another kind of picture', Buffer.from('GIF89a').toString('hex'), false],
  ['a JPEG of 5,001 by 8,000 with a small preview inside', `${JPEG}${PREVIEW}${frame('ffc0', '1f401389')}`, false],
  [
    'a JPEG of 5,001 by 8,000 with a table and empty markers before its frame header',
    `${JPEG}ffc40003000000ff00ffd0ff01ffff${frame('ffc0', '1f401389').slice(2)}`,
    false,
  ],
])('%s', (_, bytes, isDrawn) => {
  const type = bytes.startsWith(PNG) ? 'image/png' : 'image/jpeg';
  const picture = { type, base64: Buffer.from(bytes, 'hex').toString('base64') };
  expect(imageSchema.safeParse(picture).success).toBe(isDrawn);
  expect(heldImageSchema.parse(picture)).toEqual(isDrawn ? picture : null);
});
