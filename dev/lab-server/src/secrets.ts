// Passwords and tokens as the server keeps them: never in the clear.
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

/** Checked in place of a login that does not exist, so that the answer takes as long. */
const DECOY = hashSecret(randomBytes(16).toString('hex'));

export function secretMatches(secret: string, kept: HashedSecret | null): boolean {
  const { salt, hash } = kept ?? DECOY;
  return timingSafeEqual(derive(secret, salt), Buffer.from(hash, 'base64')) && kept !== null;
}

export const newToken = (): string => randomBytes(32).toString('base64url');

/** Tokens are long and random, so a plain digest keeps them. */
export const tokenHash = (token: string): string => createHash('sha256').update(token).digest('base64url');

/** A first password, which its owner changes at once. */
export const newPassword = (): string => randomBytes(9).toString('base64url');
