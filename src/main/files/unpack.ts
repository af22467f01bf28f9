import { promisify } from 'node:util';
import { crc32, inflateRaw } from 'node:zlib';

const inflate = promisify(inflateRaw);

const DIRECTORY_END = Buffer.from('PK\x05\x06');
const ENTRY = 0x02014b50;
const STORED = 0;
const DEFLATED = 8;
/** Stands where a number is written with 64 bits, after the name. Some programs write every number so. */
const ELSEWHERE = 0xffffffff;
const LARGE_NUMBERS = 1;

interface Entry {
  method: number;
  crc: number;
  packedSize: number;
  offset: number;
}

/** What comes out of the archive passes the limit. */
export class TooLargeError extends Error {}

/**
 * Unpacks single texts of a zip archive, together at most `most` bytes. The sizes that the archive states for itself decide
 * nothing: five megabytes of it can hold five gigabytes.
 */
export class Archive {
  readonly #bytes: Buffer;
  readonly #entries: ReadonlyMap<string, Entry>;
  #left: number;

  constructor(bytes: Uint8Array, most: number) {
    this.#bytes = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength);
    this.#entries = directoryOf(this.#bytes);
    this.#left = most;
  }

  /** Undefined when the archive holds no such file. */
  async text(name: string): Promise<string | undefined> {
    const entry = this.#entries.get(name);
    if (!entry) return undefined;
    const content = await this.#unpack(entry);
    this.#left -= content.length;
    if (crc32(content) !== entry.crc) throw new Error('The archive is damaged');
    return new TextDecoder().decode(content);
  }

  async #unpack({ method, packedSize, offset }: Entry): Promise<Uint8Array> {
    const start = offset + 30 + this.#bytes.readUInt16LE(offset + 26) + this.#bytes.readUInt16LE(offset + 28);
    const packed = this.#bytes.subarray(start, start + packedSize);
    if (method === STORED) return packed;
    if (method !== DEFLATED) throw new Error('The archive is packed in a way that nobody uses for workbooks');
    try {
      return await inflate(packed, { maxOutputLength: Math.max(this.#left, 1) });
    } catch (error) {
      throw error instanceof RangeError ? new TooLargeError() : error;
    }
  }
}

function directoryOf(bytes: Buffer): Map<string, Entry> {
  const entries = new Map<string, Entry>();
  let at = bytes.readUInt32LE(bytes.lastIndexOf(DIRECTORY_END) + 16);
  while (bytes.readUInt32LE(at) === ENTRY) {
    const nameEnd = at + 46 + bytes.readUInt16LE(at + 28);
    const extraEnd = nameEnd + bytes.readUInt16LE(at + 30);
    const large = largeNumbers(bytes.subarray(nameEnd, extraEnd));
    const read = (place: number) => {
      const value = bytes.readUInt32LE(at + place);
      return value === ELSEWHERE ? (large.next().value ?? value) : value;
    };
    read(24); // the unpacked size comes first among the large numbers
    entries.set(bytes.toString('utf8', at + 46, nameEnd), {
      method: bytes.readUInt16LE(at + 10),
      crc: bytes.readUInt32LE(at + 16),
      packedSize: read(20),
      offset: read(42),
    });
    at = extraEnd + bytes.readUInt16LE(at + 32);
  }
  return entries;
}

/** The numbers of an entry that are written with 64 bits, among what programs add to it. */
function* largeNumbers(extra: Buffer): Generator<number, undefined> {
  for (let at = 0; at + 4 <= extra.length; ) {
    const end = at + 4 + extra.readUInt16LE(at + 2);
    if (extra.readUInt16LE(at) === LARGE_NUMBERS) {
      for (let number = at + 4; number + 8 <= end; number += 8) yield Number(extra.readBigUInt64LE(number));
    }
    at = end;
  }
}
