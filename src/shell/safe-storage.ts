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

/** The functions needed from the system's key store. They throw if the store is locked or can't be reached. */
export interface SecretEntry {
  getSecret(): ArrayLike<number> | null;
  setSecret(secret: Uint8Array): void;
}

/**
 * Encrypts texts with a random secret in the system's key store. The secret must never be replaced. Otherwise, older texts could
 * no longer be decrypted.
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
    // The secret is read again, to be sure that the key store saved it before anything is encrypted with it.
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
  // The module is loaded only when first used, so that it doesn't delay the start of the browser that shows the window.
  const { Entry } = createRequire(import.meta.url)('@napi-rs/keyring') as typeof Keyring;
  // Without this option, Linux would use the kernel's key ring if the Secret Service, which stores users' passwords, isn't
  // running. The kernel's key ring loses its keys at every restart.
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
