import Database from 'better-sqlite3-multiple-ciphers';
import { codeOf, DatabaseOpenError, EncryptionUnavailableError } from './errors.ts';
import { KEY_BYTES, type KeyProvider } from './key-file.ts';
import { rememberOpened } from './large-transactions.ts';
import { migrate } from './migrations/index.ts';
import { addReadingIndexes } from './reading-indexes.ts';

const CIPHER = 'sqlcipher';
/** SQLite's number for a commit that is on the disk before it counts. */
const SYNCHRONOUS_FULL = 2;
const PAGE_CACHE_KIB = 64 * 1024;

/** Opens the encrypted database, making it when absent, and brings it up to date. The caller owns the connection. */
export function openEncryptedDatabase(path: string, keys: KeyProvider): Database {
  // The key first: without one, no file is left behind.
  const key = keyFrom(keys);
  const db = new Database(path);
  try {
    unlock(db, key);
    prepare(db);
    migrate(db);
    addReadingIndexes(db);
    rememberOpened(db, { path, key });
    return db;
  } catch (error) {
    db.close();
    if (error instanceof EncryptionUnavailableError || error instanceof DatabaseOpenError) throw error;
    // The failure itself may hold the key, in the text of a statement; only its code goes on.
    throw new DatabaseOpenError('Could not open the encrypted database', codeOf(error));
  }
}

function keyFrom(keys: KeyProvider): Uint8Array {
  let key: Uint8Array;
  try {
    key = keys.getKey();
  } catch (cause) {
    const code = codeOf(cause);
    // Encryption is there, and only the key's file is held by another program or has no room.
    if (code === 'EBUSY' || code === 'ENOSPC') throw new DatabaseOpenError('The key file can not be used', code);
    throw new EncryptionUnavailableError('No encryption key is available; refusing to open the database', { cause });
  }
  if (key.length !== KEY_BYTES) throw new EncryptionUnavailableError('The encryption key must be exactly 32 bytes');
  return key;
}

/** Gives a connection its key and makes sure that it fits. */
export function unlock(db: Database, key: Uint8Array): void {
  db.pragma(`cipher = '${CIPHER}'`);
  db.pragma(`key = "x'${Buffer.from(key).toString('hex')}'"`);
  db.pragma('temp_store = MEMORY');
  // The first read of the file: a key that doesn't fit shows here.
  db.prepare('SELECT count(*) FROM sqlite_master').get();
  if (db.pragma('cipher', { simple: true }) !== CIPHER) {
    throw new EncryptionUnavailableError('The SQLite build does not support encryption');
  }
}

function prepare(db: Database): void {
  db.pragma('journal_mode = WAL');
  // Anything less loses the last commits in a power cut, and the next invoice takes a number that is already on paper.
  db.pragma('synchronous = FULL');
  if (db.pragma('synchronous', { simple: true }) !== SYNCHRONOUS_FULL) {
    throw new DatabaseOpenError('The database does not flush its commits to the disk');
  }
  db.pragma('foreign_keys = ON');
  // Every page read from the file is decrypted again, so a search through two years of names wants them all in memory.
  db.pragma(`cache_size = -${PAGE_CACHE_KIB}`);
}
