// Hashes passwords and PINs for storage on this computer, with scrypt and a random salt. Each hash is one line of text.
import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';

const N = 2 ** 17;
const R = 8;
const P = 1;
const SALT_BYTES = 16;
const HASH_BYTES = 64;
/** One hash needs slightly more than 128 MiB. Node's default limit is lower. */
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

/** Checks whether a password or PIN matches its stored hash. Returns false if the stored text is invalid. Never throws. */
export async function verifySecret(secret: string, stored: string): Promise<boolean> {
  // Only hashes made with the same cost settings (`PARAMETERS`) are checked. Otherwise a manipulated hash could make the check
  // very slow.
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

/** Hashes passwords and PINs in the application. Automated tests may use a faster hasher. */
export const REAL_HASHER = { hash: hashSecret, verify: verifySecret };
