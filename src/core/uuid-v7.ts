import { randomBytes } from 'node:crypto';

/** Creates an id that begins with the time, so that records created together are stored next to each other. */
export function uuidV7(): string {
  const bytes = randomBytes(16);
  bytes.writeUIntBE(Date.now(), 0, 6);
  bytes.writeUInt8(0x70 | (bytes.readUInt8(6) & 0x0f), 6); // sets the UUID's version
  bytes.writeUInt8(0x80 | (bytes.readUInt8(8) & 0x3f), 8); // sets the UUID's variant
  return bytes.toString('hex').replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-');
}

/** Returns when `uuidV7` created the id, in milliseconds. Returns null for other ids. */
export const readUuidV7Time = (id: string): number | null =>
  /^[\da-f]{8}-[\da-f]{4}-7/i.test(id) ? Number.parseInt(id.slice(0, 8) + id.slice(9, 13), 16) : null;
