import { crc32 } from 'node:zlib';
import { type Entry, fromBufferPromise } from 'yauzl';

/** Thrown if the unpacked content of an archive is larger than allowed. */
export class TooLargeError extends Error {}

/** Unpacks a file of the archive as text. Returns undefined if there is no such file. */
type ReadText = (name: string) => Promise<string | undefined>;

/**
 * Opens a zip archive for reading single text files. `most` limits the bytes of all texts together, and `mostTags` limits their
 * XML tags. The unpacked bytes are counted, because the sizes stated in the archive may be false. Five megabytes can unpack to
 * five gigabytes.
 */
export async function openArchive(bytes: Uint8Array, most: number, mostTags = Number.POSITIVE_INFINITY): Promise<ReadText> {
  // Names aren't checked, because one invalid name would make the library refuse the whole archive.
  const archive = await fromBufferPromise(upToItsEnd(bytes), { decodeStrings: false, validateEntrySizes: false });
  const entries = new Map<string, Entry>();
  for await (const entry of archive.eachEntry()) entries.set(entry.fileNameRaw.toString(), entry);
  let left = most;
  let tagsLeft = mostTags;
  return async name => {
    const entry = entries.get(name);
    if (!entry) return undefined;
    const decoder = new TextDecoder();
    let text = '';
    let sum = 0;
    for await (const piece of await archive.openReadStreamPromise(entry)) {
      left -= piece.length;
      tagsLeft -= tagsIn(piece);
      if (left < 0 || tagsLeft < 0) throw new TooLargeError();
      sum = crc32(piece, sum);
      text += decoder.decode(piece, { stream: true });
    }
    if (sum !== entry.crc32) throw new Error('The archive is damaged');
    return text + decoder.decode();
  };
}

const OPEN_TAG = 0x3c;

/** Counts XML tags by their "<". If there are many, this simple loop is ten times faster than calling `indexOf` for each tag. */
function tagsIn(piece: Uint8Array): number {
  let tags = 0;
  for (let at = 0; at < piece.length; at++) if (piece[at] === OPEN_TAG) tags++;
  return tags;
}

/**
 * Removes bytes after the end of the archive. Some programs add such bytes, and `yauzl` would then report the archive as damaged.
 */
function upToItsEnd(bytes: Uint8Array): Buffer {
  const all = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const end = all.lastIndexOf('PK\x05\x06');
  return all.subarray(0, end + 22 + all.readUInt16LE(end + 20));
}
