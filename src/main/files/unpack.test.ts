/*
 * Packs small archives, in places alters their bytes, and checks what `openArchive` still reads
 * from them and when it stops.
 */
import { expect, it } from 'vitest';
import { pack } from './pack.ts';
import { openArchive, TooLargeError } from './unpack.ts';

const files = [
  { name: 'a', text: 'x'.repeat(600) },
  { name: 'b', text: 'y'.repeat(600) },
];

it('stops at the size limit for all files together, whatever sizes the archive claims', async () => {
  // The limit is one byte less than both texts need: reading `a` leaves 599 bytes, so the 600 of
  // `b` exceed it.
  const readText = await openArchive(await pack(files), 1199);
  expect(await readText('a')).toBe('x'.repeat(600));
  await expect(readText('b')).rejects.toThrow(TooLargeError);
});

it('accepts an invalid name of another file, and extra bytes after the archive', async () => {
  const bytes = Buffer.concat([await pack([{ name: '/../b\\', text: '' }, ...files]), Buffer.alloc(100_000)]);
  expect(await (await openArchive(bytes, 1000))('a')).toBe('x'.repeat(600));
});

it('reads an archive in the zip64 format', async () => {
  // The file in front gives `a` an offset other than 0.
  const bytes = Buffer.from(await pack([{ name: 'first', text: 'before' }, ...files.slice(0, 1)]));
  const entry = bytes.lastIndexOf('PK\x01\x02');
  const [packedSize, size, offset] = [20, 24, 42].map(place => bytes.readUInt32LE(entry + place));
  // This value in the 32-bit fields tells a reader to take the real number from the zip64 extra
  // field.
  for (const place of [20, 24, 42]) bytes.writeUInt32LE(0xffffffff, entry + place);
  const large = Buffer.alloc(4 + 3 * 8);
  large.writeUInt16LE(1, 0);
  large.writeUInt16LE(24, 2);
  // The extra field has the unpacked size first, whereas the header has the packed size first.
  [size, packedSize, offset].forEach((value, index) => void large.writeBigUInt64LE(BigInt(value ?? 0), 4 + index * 8));
  bytes.writeUInt16LE(large.length, entry + 30);
  const nameEnd = entry + 46 + 1;
  const readText = await openArchive(Buffer.concat([bytes.subarray(0, nameEnd), large, bytes.subarray(nameEnd)]), 1000);
  expect(await readText('a')).toBe('x'.repeat(600));
});
