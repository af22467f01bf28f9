import Database from 'better-sqlite3-multiple-ciphers';
import { codeOf, DatabaseOpenError, EncryptionUnavailableError } from './errors.ts';
import { KEY_BYTES, type KeyProvider } from './key-file.ts';
import { rememberOpenDatabase } from './large-transactions.ts';
import { migrate } from './migrations/index.ts';
import { addReadingIndexes } from './reading-indexes.ts';

const CIPHER = 'sqlcipher';
/** The value of SQLite's `synchronous` setting with which every commit is on the disk before it returns. */
const SYNCHRONOUS_FULL = 2;
const PAGE_CACHE_KIB = 64 * 1024;

/**
 * Opens the encrypted database and migrates it to the newest version. Creates the file if there is none. The caller must close
 * the connection.
 */
export function openEncryptedDatabase(path: string, keys: KeyProvider): Database {
  // The key comes first, so that a missing key leaves no empty database file behind.
  const key = keyFrom(keys);
  const db = new Database(path);
  try {
    unlock(db, key);
    prepare(db);
    migrate(db);
    addReadingIndexes(db);
    rememberOpenDatabase(db, { path, key });
    return db;
  } catch (error) {
    db.close();
    if (error instanceof EncryptionUnavailableError || error instanceof DatabaseOpenError) throw error;
    // The original error may contain the key in the text of an SQL statement, so only its code is passed on.
    throw new DatabaseOpenError('Could not open the encrypted database', codeOf(error));
  }
}

function keyFrom(keys: KeyProvider): Uint8Array {
  let key: Uint8Array;
  try {
    key = keys.getKey();
  } catch (cause) {
    const code = codeOf(cause);
    // These codes mean that another program has locked the key file, or that the disk is full. The secure storage itself works.
    if (code === 'EBUSY' || code === 'ENOSPC') throw new DatabaseOpenError('The key file can not be used', code);
    throw new EncryptionUnavailableError('No encryption key is available; refusing to open the database', { cause });
  }
  if (key.length !== KEY_BYTES) throw new EncryptionUnavailableError('The encryption key must be exactly 32 bytes');
  return key;
}

/** Sets the encryption key of a connection and checks that the key fits the database. */
export function unlock(db: Database, key: Uint8Array): void {
  db.pragma(`cipher = '${CIPHER}'`);
  db.pragma(`key = "x'${Buffer.from(key).toString('hex')}'"`);
  db.pragma('temp_store = MEMORY');
  // This first read of the file fails if the key is wrong.
  db.prepare('SELECT count(*) FROM sqlite_master').get();
  if (db.pragma('cipher', { simple: true }) !== CIPHER) {
    throw new EncryptionUnavailableError('The SQLite build does not support encryption');
  }
}

function prepare(db: Database): void {
  db.pragma('journal_mode = WAL');
  // With a lower setting, a power cut could lose the last commits. The next invoice would then get a number that is already
  // printed.
  db.pragma('synchronous = FULL');
  if (db.pragma('synchronous', { simple: true }) !== SYNCHRONOUS_FULL) {
    throw new DatabaseOpenError('The database does not flush its commits to the disk');
  }
  db.pragma('foreign_keys = ON');
  // With the cache, the same database pages aren't read and decrypted again. It is large enough for a search through two years of
  // patient names.
  db.pragma(`cache_size = -${PAGE_CACHE_KIB}`);
}
