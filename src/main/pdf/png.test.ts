/*
 * Checks that `simplifyPng` decodes PNGs of different colour types, depths and row orders to the
 * same pixels. Each case holds the same picture of 5 by 5 pixels in another format. The result is
 * unpacked again and turned into signs, which are compared with the expected pattern.
 */
import { inflateSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { simplifyPng } from './png.ts';

/** Black pixels on a transparent background. Every picture below shows this pattern. */
const SIGNATURE = ['#...#', '##.#.', '#.#..', '...##', '.#..#'];

// Each case has transparency, more than 8 bits or interlacing, so `simplifyPng` rewrites it
// instead of returning the bytes unchanged.
test.each([
  [
    'a palette of 1 bit',
    'iVBORw0KGgoAAAANSUhEUgAAAAUAAAAFAQMAAAC3obSmAAAABlBMVEX///8AAABVwtN+AAAAAXRSTlMAQObYZgAAABJJREFUeNpj6GC8wHSB+QSLAQARQgMrRwr6HgAAAABJRU5ErkJggg==',
  ],
  [
    'a palette of 4 bits',
    'iVBORw0KGgoAAAANSUhEUgAAAAUAAAAFBAMAAAB/QTvWAAAABlBMVEX///8AAABVwtN+AAAAAXRSTlMAQObYZgAAABxJREFUeNpjEGAQYBT88J/pPz8D84+fAiyM/xkAODAGOqYvSskAAAAASUVORK5CYII=',
  ],
  [
    'greys of 2 bits',
    'iVBORw0KGgoAAAANSUhEUgAAAAUAAAAFAgAAAADitGGYAAAAAnRSTlMAA++anIIAAAAXSURBVHjaY7BnYOTZwqTOwPxYieUyAwATHgMJjqNt5gAAAABJRU5ErkJggg==',
  ],
  [
    'greys of 8 bits',
    'iVBORw0KGgoAAAANSUhEUgAAAAUAAAAFCAAAAACoBHk5AAAAAnRSTlMA/1uRIrUAAAAgSURBVHjaFcTBEQAgDIAwsA6uk+OZR6BCyNaPiePdWD6vJgsHyEfE0QAAAABJRU5ErkJggg==',
  ],
  [
    'colours',
    'iVBORw0KGgoAAAANSUhEUgAAAAUAAAAFCAIAAAACDbGyAAAABnRSTlMA/wD/AP83WBt9AAAAMElEQVR42k2LQQ4AIAzCivrw7eUsbjGxF0IKAH4AorEtyfb6C7AnIkJSZp77aTmrAnRXIP9bB+O/AAAAAElFTkSuQmCC',
  ],
  [
    'greys of 1 bit, interlaced',
    'iVBORw0KGgoAAAANSUhEUgAAAAUAAAAFAQAAAAHSEyveAAAAAnRSTlMAAQGU/a4AAAAeSURBVHjaY2BgZGBqYG5gYWBQYDzAxMD8gEWD4QEAHsoD3dxb59AAAAAASUVORK5CYII=',
  ],
  [
    'a palette of 2 bits, interlaced',
    'iVBORw0KGgoAAAANSUhEUgAAAAUAAAAFAgMAAAGHBv7gAAAABlBMVEX///8AAABVwtN+AAAAAXRSTlMAQObYZgAAACBJREFUeNpjcGB0YBJgZmBhYAhgZGBiYHZgCVzPwOgAABevAna2q6oPAAAAAElFTkSuQmCC',
  ],
  [
    'colours of 16 bits with alpha, interlaced',
    'iVBORw0KGgoAAAANSUhEUgAAAAUAAAAFEAYAAAGq+MowAAAAQElEQVR42l2OQQoAMAjD2unD58s7kPWguSilBoFGopejBnAQDhITlyQ3OG+Bs04Q1Ui3qcrpso0fu0nYved+5gFj61DdtUMlGwAAAABJRU5ErkJggg==',
  ],
])('decodes %s', (_, base64) => {
  // The 41 bytes are 8 for the signature, 25 for the whole `IHDR` chunk and 8 for the length and
  // name of `IDAT`. What follows the compressed pixels is ignored when they are unpacked.
  const plain = Buffer.from(simplifyPng(Buffer.from(base64, 'base64')));
  // The pixels start after a header of 41 bytes. Each row has a zero, then four bytes for each pixel.
  const pixels = inflateSync(plain.subarray(41));
  // Only opaque black and fully transparent white have a sign. Another colour gives undefined,
  // which `join` turns into nothing, so the row becomes too short and the comparison fails.
  const signAt = (at: number) => ({ '000000ff': '#', ffffff00: '.' })[pixels.toString('hex', at, at + 4)];
  // A row takes 21 bytes: the zero and 5 pixels of 4 bytes. The pixel in column 2 of row 1
  // therefore starts at 21 + 1 + 8 = 30.
  const drawn = SIGNATURE.map((row, y) => Array.from(row, (_, x) => signAt(y * 21 + 1 + x * 4)).join(''));
  expect(drawn).toEqual(SIGNATURE);
});
