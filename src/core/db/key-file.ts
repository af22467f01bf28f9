import { randomBytes } from 'node:crypto';
import { closeSync, existsSync, fsyncSync, openSync, readFileSync, renameSync, unlinkSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { EncryptionUnavailableError } from './errors.ts';

export const KEY_BYTES = 32;

/** Provides the key that encrypts the database. */
export interface KeyProvider {
  getKey(): Uint8Array;
}

/** The functions of the operating system's secure storage that encrypt and decrypt the database key. */
export interface KeyStorage {
  isEncryptionAvailable(): boolean;
  getSelectedStorageBackend(): string;
  encryptString(text: string): Uint8Array;
  decryptString(sealed: Buffer): string;
}

/**
 * Stores the database key in a file that only the same user on the same computer can decrypt. The file is never replaced, because
 * the database can't be read without its key.
 */
export class SafeStorageKeyProvider implements KeyProvider {
  readonly #storage: KeyStorage;
  readonly #path: string;

  constructor(storage: KeyStorage, path: string) {
    this.#storage = storage;
    this.#path = path;
  }

  getKey(): Buffer {
    if (!this.#storage.isEncryptionAvailable() || this.#storage.getSelectedStorageBackend() === 'basic_text') {
      throw new EncryptionUnavailableError('Secure storage for the database key is not available');
    }
    const sealed = this.#readSealed();
    return sealed ? this.#unseal(sealed) : this.#makeKey();
  }

  readKey(): Buffer {
    const sealed = this.#readSealed();
    if (!sealed) throw new EncryptionUnavailableError(UNREADABLE);
    return this.#unseal(sealed);
  }

  /**
   * Reads the encrypted database key from its file. Returns undefined only if the file doesn't exist, so that a key can be
   * created. An unreadable file throws an error, because a new key couldn't open the existing database.
   */
  #readSealed(): Buffer | undefined {
    try {
      return readFileSync(this.#path);
    } catch (cause) {
      if ((cause as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
      throw new EncryptionUnavailableError(UNREADABLE, { cause });
    }
  }

  #unseal(sealed: Buffer): Buffer {
    let key: Buffer;
    try {
      key = Buffer.from(this.#storage.decryptString(sealed), 'base64');
    } catch (cause) {
      throw new EncryptionUnavailableError(UNREADABLE, { cause });
    }
    if (key.length !== KEY_BYTES) throw new EncryptionUnavailableError('The stored database key is not valid');
    return key;
  }

  #makeKey(): Buffer {
    const key = randomBytes(KEY_BYTES);
    const temporary = `${this.#path}.tmp`;
    // Writes the key to the disk before the file gets its final name. So a power cut can't leave half a key.
    writeFlushed(temporary, this.#storage.encryptString(key.toString('base64')));
    renameSync(temporary, this.#path);
    flushFolder(dirname(this.#path));
    return key;
  }
}

const UNREADABLE = 'The stored database key could not be decrypted';

function writeFlushed(path: string, bytes: Uint8Array): void {
  if (existsSync(path)) unlinkSync(path); // an old temporary file would keep its own permissions
  const file = openSync(path, 'wx', 0o600);
  try {
    writeFileSync(file, bytes); // writes all bytes or throws
    fsyncSync(file);
  } finally {
    closeSync(file);
  }
}

function flushFolder(path: string): void {
  if (process.platform === 'win32') return; // on Windows a folder can't be opened
  const folder = openSync(path, 'r');
  try {
    fsyncSync(folder);
  } finally {
    closeSync(folder);
  }
}
