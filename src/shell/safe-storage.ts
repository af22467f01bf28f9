import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { createRequire } from 'node:module';
import type * as Keyring from '@napi-rs/keyring';
import type { SafeStorage } from './desktop.ts';

const CIPHER = 'aes-256-gcm';
const SECRET_BYTES = 32;
const NONCE_BYTES = 12;
const TAG_BYTES = 16;

const KEY_STORES: Partial<Record<NodeJS.Platform, string>> = {
  linux: 'secret_service',
  darwin: 'keychain',
  win32: 'credential_manager',
};

/** What this module uses of the system's key store; it throws while the store is locked or can't be reached. */
export interface SecretEntry {
  getSecret(): ArrayLike<number> | null;
  setSecret(secret: Uint8Array): void;
}

/**
 * The system keeps one random secret for this application; texts are sealed with it. The secret is made when the first text
 * is sealed and never replaced, since whatever was sealed before would be lost.
 */
export function createSafeStorage(openEntry: () => SecretEntry = openSystemEntry): SafeStorage {
  let opened: SecretEntry | undefined;
  const entry = () => {
    opened ??= openEntry();
    return opened;
  };

  const readSecret = () => {
    const secret = entry().getSecret();
    return secret ? Buffer.from(Uint8Array.from(secret)) : undefined;
  };

  const makeSecret = () => {
    entry().setSecret(randomBytes(SECRET_BYTES));
    // Read back, so that nothing is ever sealed with a secret that the system didn't keep.
    const kept = readSecret();
    if (!kept) throw new Error('The key store did not keep the secret');
    return kept;
  };

  return {
    isEncryptionAvailable: () => isReachable(readSecret),
    getSelectedStorageBackend: () => (isReachable(entry) ? (KEY_STORES[process.platform] ?? 'basic_text') : 'basic_text'),

    encryptString(text) {
      const nonce = randomBytes(NONCE_BYTES);
      const cipher = createCipheriv(CIPHER, readSecret() ?? makeSecret(), nonce);
      const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
      return Buffer.concat([nonce, cipher.getAuthTag(), sealed]);
    },

    decryptString(sealed) {
      const secret = readSecret();
      if (!secret) throw new Error('The key store holds no secret of this application');
      const tagEnd = NONCE_BYTES + TAG_BYTES;
      const decipher = createDecipheriv(CIPHER, secret, sealed.subarray(0, NONCE_BYTES), { authTagLength: TAG_BYTES });
      decipher.setAuthTag(sealed.subarray(NONCE_BYTES, tagEnd));
      return Buffer.concat([decipher.update(sealed.subarray(tagEnd)), decipher.final()]).toString('utf8');
    },
  };
}

function openSystemEntry(): SecretEntry {
  // Loaded at the first use, so that the window's browser is started before.
  const { Entry } = createRequire(import.meta.url)('@napi-rs/keyring') as typeof Keyring;
  // Without the store named, a Linux without a Secret Service would get the kernel's key ring, which forgets at every restart.
  return new Entry('Orvane', 'Orvane safe storage', { linux: { store: 'secret-service' } });
}

function isReachable(attempt: () => unknown): boolean {
  try {
    attempt();
    return true;
  } catch {
    return false;
  }
}
