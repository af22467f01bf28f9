// A JPEG goes into a PDF as it is, and cameras and programs write into it where it was taken, and by whom.
import { jpegParts } from '@orvane/contracts';

const FIRST_NOTE = 0xe0;
const LAST_NOTE = 0xef;
const COMMENT = 0xfe;
const END = 0xd9;

/** Those that say how the pixels are to be read: their kind, their colour profile, and how their colours are written. */
const NEEDED = [0xe0, 0xe2, 0xee];

const isNote = (sign: number): boolean => sign === COMMENT || (sign >= FIRST_NOTE && sign <= LAST_NOTE && !NEEDED.includes(sign));

/** The same pixels. The notes also say which way up they stand, so whoever draws them must have read that before. */
export function withoutNotes(jpeg: Uint8Array): Uint8Array {
  const kept: Uint8Array[] = [];
  let from = 0;
  let last = jpeg.length;
  for (const { sign, start, end } of jpegParts(jpeg)) {
    if (isNote(sign)) {
      kept.push(jpeg.subarray(from, start));
      from = end;
    }
    if (sign === END) {
      // Behind it some cameras keep a second picture, with notes of its own.
      last = end;
      break;
    }
  }
  return Buffer.concat([...kept, jpeg.subarray(from, last)]);
}
