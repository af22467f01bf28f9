// Removes private data from JPEGs, such as the place and the photographer. JPEGs are embedded in PDFs unchanged, so this data
// would be passed on.
import { jpegParts } from '@orvane/contracts';

const FIRST_NOTE = 0xe0;
const LAST_NOTE = 0xef;
const COMMENT = 0xfe;
const END = 0xd9;

/**
 * The markers of the JPEG segments that are needed to show the picture correctly: its format, colour profile and colour encoding.
 */
const NEEDED = [0xe0, 0xe2, 0xee];

const isNote = (sign: number): boolean => sign === COMMENT || (sign >= FIRST_NOTE && sign <= LAST_NOTE && !NEEDED.includes(sign));

/**
 * Returns the JPEG without its metadata. The metadata includes the picture's rotation, so callers must read the rotation first.
 */
export function removeJpegMetadataAndRotation(jpeg: Uint8Array): Uint8Array {
  const kept: Uint8Array[] = [];
  let from = 0;
  let last = jpeg.length;
  for (const { sign, start, end } of jpegParts(jpeg)) {
    if (isNote(sign)) {
      kept.push(jpeg.subarray(from, start));
      from = end;
    }
    if (sign === END) {
      // Some cameras append a second picture, which can contain private data too. So everything after the first picture is
      // removed.
      last = end;
      break;
    }
  }
  return Buffer.concat([...kept, jpeg.subarray(from, last)]);
}
