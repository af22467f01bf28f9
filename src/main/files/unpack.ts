import { crc32 } from 'node:zlib';
import { type Entry, fromBufferPromise } from 'yauzl';

/** What comes out of the archive passes a limit. */
export class TooLargeError extends Error {}

/** Undefined when the archive holds no such file. */
type ReadText = (name: string) => Promise<string | undefined>;

/**
 * Unpacks single texts of a zip archive, together at most `most` bytes and `mostTags` tags of XML. The sizes that the archive
 * states for itself decide nothing: five megabytes of it can hold five gigabytes.
 */
export async function openArchive(bytes: Uint8Array, most: number, mostTags = Number.POSITIVE_INFINITY): Promise<ReadText> {
  // One odd name among files that nobody reads would refuse them all.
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

/** Goes by index: a search for each tag takes ten times as long where there are many. */
function tagsIn(piece: Uint8Array): number {
  let tags = 0;
  for (let at = 0; at < piece.length; at++) if (piece[at] === OPEN_TAG) tags++;
  return tags;
}

/** Some programs leave bytes behind the archive, which the library takes for damage. */
function upToItsEnd(bytes: Uint8Array): Buffer {
  const all = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const end = all.lastIndexOf('PK\x05\x06');
  return all.subarray(0, end + 22 + all.readUInt16LE(end + 20));
}
