import { promisify } from 'node:util';
import { crc32, deflateRaw } from 'node:zlib';
import { Zip, type ZipInputFile } from 'fflate';

const deflate = promisify(deflateRaw);

export interface TextFile {
  name: string;
  text: string;
}

/**
 * Creates a zip archive of text files. Node compresses them in the background, because the compression of the zip library would
 * block the back end.
 */
export async function pack(files: readonly TextFile[]): Promise<Uint8Array> {
  const packed = await Promise.all(
    files.map(async ({ name, text }) => {
      const content = Buffer.from(text);
      return { name, size: content.length, crc: crc32(content), data: await deflate(content, { level: 6 }) };
    }),
  );
  const pieces: Uint8Array[] = [];
  const zip = new Zip((error, piece) => {
    if (error) throw error;
    pieces.push(piece);
  });
  for (const { name, size, crc, data } of packed) {
    const file: ZipInputFile = { filename: name, size, crc, compression: 8 };
    zip.add(file);
    file.ondata?.(null, new Uint8Array(data), true);
  }
  zip.end();
  return Buffer.concat(pieces);
}
