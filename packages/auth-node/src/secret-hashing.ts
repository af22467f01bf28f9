// Passwords and PINs as this computer keeps them: salted scrypt hashes, each in one line of text.
import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const N = 2 ** 17;
const R = 8;
const P = 1;
const SALT_BYTES = 16;
const HASH_BYTES = 64;
/** One derivation needs 128 MiB, more than the platform allows unasked. */
const MAXMEM = 256 * 1024 * 1024;

const PARAMETERS = `scrypt$${N}$${R}$${P}$`;

const scryptInBackground = promisify<string, Buffer, number, object, Buffer>(scrypt);

const derive = (secret: string, salt: Buffer): Promise<Buffer> =>
  scryptInBackground(secret, salt, HASH_BYTES, { N, r: R, p: P, maxmem: MAXMEM });

export async function hashSecret(secret: string): Promise<string> {
  const salt = randomBytes(SALT_BYTES);
  const hash = await derive(secret, salt);
  return `${PARAMETERS}${salt.toString('base64')}$${hash.toString('base64')}`;
}

/** Never fails: a stored text that cannot be checked is one that no secret fits. */
export async function verifySecret(secret: string, stored: string): Promise<boolean> {
  // Other parameters are turned away unread, so that no stored text can make a check cost more than our own.
  if (!stored.startsWith(PARAMETERS)) return false;
  const [salt, hash, ...more] = stored
    .slice(PARAMETERS.length)
    .split('$')
    .map(field => Buffer.from(field, 'base64'));
  if (salt?.length !== SALT_BYTES || hash?.length !== HASH_BYTES || more.length > 0) return false;
  try {
    return timingSafeEqual(await derive(secret, salt), hash);
  } catch {
    return false;
  }
}

/** The hashing that the application runs on; tests may bring a quicker one. */
export const REAL_HASHER = { hash: hashSecret, verify: verifySecret };
