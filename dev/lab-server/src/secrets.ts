// Hashes passwords and tokens, since the server never stores them as plain text.
import { createHash, randomBytes, scryptSync, timingSafeEqual } from 'node:crypto';

export interface HashedSecret {
  salt: string;
  hash: string;
}

const COST = { N: 2 ** 14, r: 8, p: 1 };
const derive = (secret: string, salt: string): Buffer =>
  scryptSync(secret.normalize('NFKC'), Buffer.from(salt, 'base64'), 32, COST);

export function hashSecret(secret: string): HashedSecret {
  const salt = randomBytes(16).toString('base64');
  return { salt, hash: derive(secret, salt).toString('base64') };
}

/** The hash that is checked if a login doesn't exist. The response then takes as long as for a wrong password. */
const DECOY = hashSecret(randomBytes(16).toString('hex'));

export function secretMatches(secret: string, kept: HashedSecret | null): boolean {
  const { salt, hash } = kept ?? DECOY;
  return timingSafeEqual(derive(secret, salt), Buffer.from(hash, 'base64')) && kept !== null;
}

export const newToken = (): string => randomBytes(32).toString('base64url');

/** Hashes a token. A simple hash is safe enough here, since tokens are long and random. */
export const tokenHash = (token: string): string => createHash('sha256').update(token).digest('base64url');

/** Makes a first password, which its owner must change at the first login. */
export const newPassword = (): string => randomBytes(9).toString('base64url');
