// Rewrites some PNGs in a simpler format, because the PDF library draws them wrongly.
import { crc32, deflateSync, inflateSync } from 'node:zlib';

const SIGNATURE = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');

const GREY = 0;
const COLOUR = 2;
const PALETTE = 3;
const GREY_AND_ALPHA = 4;
const COLOUR_AND_ALPHA = 6;

/** How many numbers are stored for each pixel, by colour type. */
const SAMPLES: Partial<Record<number, number>> = {
  [GREY]: 1,
  [COLOUR]: 3,
  [PALETTE]: 1,
  [GREY_AND_ALPHA]: 2,
  [COLOUR_AND_ALPHA]: 4,
};

/**
 * A group of pixels that a PNG file stores together. `left` and `top` are the column and row of the first pixel. `across` and
 * `down` are the distances between neighbouring pixels of the group. An interlaced picture has seven groups.
 */
type Pass = readonly [left: number, top: number, across: number, down: number];
const WHOLE: readonly Pass[] = [[0, 0, 1, 1]];
const INTERLACED: readonly Pass[] = [
  [0, 0, 8, 8],
  [4, 0, 8, 8],
  [0, 4, 4, 8],
  [2, 0, 4, 4],
  [0, 2, 2, 4],
  [1, 0, 2, 2],
  [0, 1, 1, 2],
];

/** The maximum number of unused bytes after a PNG's pixels. Some programs write such bytes. */
const SPARE_BYTES = 64 * 1024;

interface Png {
  width: number;
  height: number;
  /** The number of bits for each colour value of a pixel. */
  depth: number;
  kind: number;
  samples: number;
  isInterlaced: boolean;
  /** The colours of the palette, with three bytes (red, green and blue) for each colour. Empty if the file has no palette. */
  palette: Buffer;
  /**
   * If the PNG has a palette, this is the opacity of each palette colour, with one byte for each. Otherwise, it is the one colour
   * that is shown as transparent. It has two bytes each for red, green and blue, or only two bytes in a grey picture.
   */
  transparency: Buffer | undefined;
  packed: Buffer;
}

/**
 * One row of pixels as stored in the file. In an interlaced picture, it holds only some of the pixels of a visible row. Each byte
 * is stored as its difference from a value predicted from neighbouring pixels.
 */
interface Row {
  predict: Predict;
  bytes: Uint8Array;
  above: Uint8Array;
  pixels: number;
  y: number;
  left: number;
  across: number;
}

export const isPng = (bytes: Uint8Array): boolean => SIGNATURE.equals(bytes.subarray(0, SIGNATURE.length));

/** Returns the picture in a format that the PDF library draws correctly. Throws if it can't be decoded. */
export function simplifyPng(bytes: Uint8Array): Uint8Array {
  const png = read(Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength));
  const rows = unpack(png);
  const isPlain = png.depth <= 8 && !png.isInterlaced && !png.transparency;
  return isPlain ? bytes : write(png, rows);
}

function read(file: Buffer): Png {
  const chunks = new Map<string, Buffer>();
  const packed: Buffer[] = [];
  // Reading stops at the end marker, because some programs leave parts of an older file after it.
  for (let at = SIGNATURE.length; !chunks.has('IEND'); ) {
    const length = file.readUInt32BE(at);
    const name = file.toString('latin1', at + 4, at + 8);
    const data = file.subarray(at + 8, at + 8 + length);
    // Only one header is allowed, at the start. The picture's size was checked in the first header, and a second one could claim
    // another size.
    if ((name === 'IHDR') !== (at === SIGNATURE.length)) throw new Error('The PNG does not begin with its one head');
    if (name === 'IDAT') packed.push(data);
    else chunks.set(name, data);
    at += length + 12;
  }
  const head = chunks.get('IHDR');
  const samples = SAMPLES[head?.readUInt8(9) ?? -1];
  if (!head || !samples) throw new Error('The PNG has no known kind');
  return {
    width: head.readUInt32BE(0),
    height: head.readUInt32BE(4),
    depth: head.readUInt8(8),
    kind: head.readUInt8(9),
    samples,
    isInterlaced: head.readUInt8(12) === 1,
    palette: chunks.get('PLTE') ?? Buffer.alloc(0),
    transparency: chunks.get('tRNS'),
    packed: Buffer.concat(packed),
  };
}

function unpack({ width, height, depth, samples, isInterlaced, packed }: Png): Row[] {
  const bits = samples * depth;
  const passes = (isInterlaced ? INTERLACED : WHOLE)
    .map(([left, top, across, down]) => {
      const pixels = Math.ceil((width - left) / across);
      return { left, top, across, down, pixels, length: Math.ceil((pixels * bits) / 8), count: Math.ceil((height - top) / down) };
    })
    .filter(({ pixels, count }) => pixels > 0 && count > 0);
  const size = passes.reduce((sum, { length, count }) => sum + (length + 1) * count, 0);
  const data = inflateSync(packed, { maxOutputLength: size + SPARE_BYTES });
  if (data.length < size) throw new Error('The PNG ends early');

  const rows: Row[] = [];
  let at = 0;
  for (const { left, top, across, down, pixels, length, count } of passes) {
    let above = new Uint8Array(length);
    for (let row = 0; row < count; row++) {
      const predict = FILTERS[data[at] ?? -1];
      if (!predict) throw new Error('The PNG has no such filter');
      const bytes = data.subarray(at + 1, at + 1 + length);
      rows.push({ predict, bytes, above, pixels, y: top + row * down, left, across });
      above = bytes;
      at += length + 1;
    }
  }
  return rows;
}

/**
 * Predicts a byte from the pixels on the left (`before`), above and above left (`corner`). PNG files store only the difference
 * from this prediction.
 */
type Predict = (before: number, above: number, corner: number) => number;

const FILTERS: readonly Predict[] = [
  () => 0,
  before => before,
  (_, above) => above,
  (before, above) => (before + above) >> 1,
  (before, above, corner) => {
    const fromBefore = Math.abs(above - corner);
    const fromAbove = Math.abs(before - corner);
    const fromCorner = Math.abs(before + above - 2 * corner);
    if (fromBefore <= fromAbove && fromBefore <= fromCorner) return before;
    return fromAbove <= fromCorner ? above : corner;
  },
];

/** Converts a PNG row from stored differences to real values. The row above must already be converted. */
function restore({ predict, bytes, above }: Row, pixelBytes: number): void {
  for (let i = 0; i < bytes.length; i++) {
    const before = i < pixelBytes ? 0 : (bytes[i - pixelBytes] ?? 0);
    const corner = i < pixelBytes ? 0 : (above[i - pixelBytes] ?? 0);
    bytes[i] = (bytes[i] ?? 0) + predict(before, above[i] ?? 0, corner);
  }
}

/**
 * Writes a PNG with one byte each for red, green, blue and alpha. PNG files often store the differences between neighbouring
 * pixels, but this function stores the values themselves.
 */
function write(png: Png, rows: readonly Row[]): Uint8Array {
  const { width, height } = png;
  const length = width * 4 + 1;
  const data = new Uint8ClampedArray(length * height);
  const paint = png.kind === PALETTE ? fromPalette(png) : fromSamples(png);
  for (const row of rows) {
    restore(row, Math.ceil((png.samples * png.depth) / 8));
    const { bytes, pixels, y, left, across } = row;
    const samples = samplesOf(bytes, png.depth, pixels * png.samples);
    for (let pixel = 0; pixel < pixels; pixel++) {
      paint(samples, pixel * png.samples, data, y * length + 1 + (left + pixel * across) * 4);
    }
  }
  const head = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, COLOUR_AND_ALPHA, 0, 0, 0]);
  head.writeUInt32BE(width, 0);
  head.writeUInt32BE(height, 4);
  // The pixels aren't compressed, because the PDF library would only unpack them again.
  const chunks = [chunk('IHDR', head), chunk('IDAT', deflateSync(data, { level: 0 })), chunk('IEND', Buffer.alloc(0))];
  return Buffer.concat([SIGNATURE, ...chunks]);
}

function samplesOf(bytes: Uint8Array, depth: number, count: number): Uint8Array | Uint16Array {
  if (depth === 8) return bytes;
  const samples = new Uint16Array(count);
  for (let i = 0; i < count; i++) {
    const bit = i * depth;
    const byte = bytes[bit >> 3] ?? 0;
    samples[i] = depth === 16 ? (byte << 8) | (bytes[2 * i + 1] ?? 0) : (byte >> (8 - depth - (bit & 7))) & (2 ** depth - 1);
  }
  return samples;
}

/** Copies one pixel. `from` is the index of its first colour value in `samples`, and `to` is its position in `data`. */
type Paint = (samples: Uint8Array | Uint16Array, from: number, data: Uint8ClampedArray, to: number) => void;

const fromPalette =
  ({ palette, transparency }: Png): Paint =>
  (samples, from, data, to) => {
    const colour = samples[from] ?? 0;
    for (let i = 0; i < 3; i++) data[to + i] = palette[colour * 3 + i] ?? 0;
    data[to + 3] = transparency?.[colour] ?? 255;
  };

function fromSamples({ kind, depth, samples: perPixel, transparency }: Png): Paint {
  const isGrey = kind === GREY || kind === GREY_AND_ALPHA;
  const hasAlpha = kind === GREY_AND_ALPHA || kind === COLOUR_AND_ALPHA;
  const scale = 255 / (2 ** depth - 1);
  const clear = transparency && Array.from({ length: perPixel }, (_, i) => transparency.readUInt16BE(2 * i));
  return (samples, from, data, to) => {
    for (let i = 0; i < 3; i++) data[to + i] = (samples[isGrey ? from : from + i] ?? 0) * scale;
    if (hasAlpha) data[to + 3] = (samples[from + perPixel - 1] ?? 0) * scale;
    else data[to + 3] = clear?.every((sample, i) => sample === samples[from + i]) ? 0 : 255;
  };
}

function chunk(name: string, data: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(name, 'latin1'), data]);
  const ends = Buffer.alloc(8);
  ends.writeUInt32BE(data.length, 0);
  ends.writeUInt32BE(crc32(body), 4);
  return Buffer.concat([ends.subarray(0, 4), body, ends.subarray(4)]);
}
