// Draws the demo lab's logo and its doctors' signatures, so that no pictures of real ones are needed.
import { crc32, deflateSync } from 'node:zlib';
import type { Image } from '@orvane/contracts';

type Colour = readonly [red: number, green: number, blue: number];

const PNG_BEGINS = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]);
const TRUE_COLOUR_WITH_ALPHA = [8, 6, 0, 0, 0];

function chunk(type: string, data: Buffer): Buffer {
  const named = Buffer.concat([Buffer.from(type, 'latin1'), data]);
  const [length, check] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(data.length);
  check.writeUInt32BE(crc32(named));
  return Buffer.concat([length, named, check]);
}

/** Makes a PNG picture. `pixel` returns the colour of each pixel and its opacity, from 0 to 1. */
function picture(width: number, height: number, pixel: (x: number, y: number) => { colour: Colour; cover: number }): Image {
  const rows = Buffer.alloc(height * (1 + width * 4));
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const { colour, cover } = pixel(x + 0.5, y + 0.5);
      // In a PNG file, each row of pixels begins with the number of a filter. Here it stays 0, which means no filter.
      rows.set([...colour, Math.round(255 * Math.min(1, Math.max(0, cover)))], y * (1 + width * 4) + 1 + x * 4);
    }
  }
  const size = Buffer.alloc(8);
  size.writeUInt32BE(width, 0);
  size.writeUInt32BE(height, 4);
  const header = Buffer.concat([size, Buffer.from(TRUE_COLOUR_WITH_ALPHA)]);
  const png = [PNG_BEGINS, chunk('IHDR', header), chunk('IDAT', deflateSync(rows, { level: 1 })), chunk('IEND', Buffer.alloc(0))];
  return { type: 'image/png', base64: Buffer.concat(png).toString('base64') };
}

const TEAL: Colour = [11, 107, 107];
const WHITE: Colour = [255, 255, 255];
const INK: Colour = [28, 47, 107];

/** The demo lab's logo: waves and a sun in a circle. The lab is named after the backwaters of Kerala. */
export function kayalLogo(): Image {
  const side = 192;
  const middle = side / 2;
  return picture(side, side, (x, y) => {
    const wave = 7 * Math.sin((x / side) * 4 * Math.PI);
    const isWave = [0.42, 0.57, 0.72].some(height => Math.abs(y - side * height - wave) < 5);
    const isSun = Math.hypot(x - middle, y - side * 0.27) < 14;
    return { colour: isWave || isSun ? WHITE : TEAL, cover: middle - Math.hypot(x - middle, y - middle) };
  });
}

const PEN = 1.7;
const STEPS = 4000;

/** Draws a made-up signature with a given number of loops and a given slant, and a line under it. */
export function signature(loops: number, slant: number): Image {
  const [width, height] = [260, 90];
  const ink = new Map<number, number>();
  const touch = (x: number, y: number) => {
    for (let row = Math.floor(y - PEN); row <= y + PEN; row++) {
      for (let column = Math.floor(x - PEN); column <= x + PEN; column++) {
        const cover = PEN - Math.hypot(column + 0.5 - x, row + 0.5 - y);
        const pixel = row * width + column;
        if (cover > (ink.get(pixel) ?? 0)) ink.set(pixel, cover);
      }
    }
  };
  for (let step = 0; step <= STEPS; step++) {
    const along = step / STEPS;
    const turn = along * loops * 2 * Math.PI;
    const size = 24 * (1 - 0.6 * along) * (1 + 0.3 * Math.sin(turn * 0.37));
    touch(24 + along * 200 + 12 * Math.sin(turn) + slant * size * 0.2, 42 - size * Math.cos(turn));
    touch(40 + 196 * along, 76 + slant - 2 * slant * along);
  }
  return picture(width, height, (x, y) => ({ colour: INK, cover: ink.get(Math.floor(y) * width + Math.floor(x)) ?? 0 }));
}
