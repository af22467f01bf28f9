/*
 * Tests the opening of the encrypted database and the handling of its key file, on real files in a
 * temporary folder. Each test gets a new folder, and both paths are computed from it on each call,
 * so no file carries over to the next test. `open` runs the real opening code with a real key
 * provider. The secure storage below the provider is fake, and a test can swap single functions of
 * it to make it fail. The checks then look at the thrown error and at what is left on the disk.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { type KeyStorage, SafeStorageKeyProvider } from './key-file.ts';
import { openEncryptedDatabase } from './open.ts';

/** A fake secure storage that "encrypts" a text by reversing it. */
const storage: KeyStorage = {
  isEncryptionAvailable: () => true,
  getSelectedStorageBackend: () => 'secret_service',
  encryptString: text => Buffer.from([...text].reverse().join('')),
  decryptString: sealed => [...sealed.toString()].reverse().join(''),
};

let folder: string;
const keyPath = () => join(folder, 'db-key.enc');
const databasePath = () => join(folder, 'lab.sqlite');
/**
 * Each call makes a new provider, so a second `open()` has to get its key from the file and not
 * from the first provider object.
 */
const keys = (changed: Partial<KeyStorage> = {}) => new SafeStorageKeyProvider({ ...storage, ...changed }, keyPath());
const open = (changed?: Partial<KeyStorage>) => openEncryptedDatabase(databasePath(), keys(changed));

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'orvane-open-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

describe('opening the encrypted database', () => {
  it('creates the key and the database, and opens them again without changing the key file', () => {
    const first = open();
    first.exec("INSERT INTO local_state (key, value) VALUES ('note', 'Asha Verma')");
    first.close();
    const sealed = readFileSync(keyPath());
    // The mask 0o777 removes the file type from `mode` and leaves the permission bits. Windows
    // doesn't have these bits, so the check is skipped there.
    if (process.platform !== 'win32') expect(statSync(keyPath()).mode & 0o777).toBe(0o600);

    const second = open();
    expect(second.prepare("SELECT value FROM local_state WHERE key = 'note'").pluck().get()).toBe('Asha Verma');
    expect(readFileSync(keyPath())).toEqual(sealed);
    second.close();
  });

  it('leaves no readable text on the disk, even while the database is open', () => {
    const db = open();
    db.exec("INSERT INTO local_state (key, value) VALUES ('note', 'Asha Verma')");
    // Latin-1 turns each byte into one character, so plain ASCII text anywhere in a binary file
    // would still match the pattern below.
    const files = readdirSync(folder).map(name => readFileSync(join(folder, name)).toString('latin1'));
    expect(files).toHaveLength(4); // key, database, its log and its shared memory
    for (const text of files) expect(text).not.toMatch(/Asha|SQLite format|local_state/);
    db.close();
  });

  it('uses the settings that keep every commit through a power cut', () => {
    const db = open();
    expect([db.pragma('journal_mode', { simple: true }), db.pragma('synchronous', { simple: true })]).toEqual(['wal', 2]);
    expect(db.pragma('foreign_keys', { simple: true })).toBe(1);
    db.close();
  });

  it.each([
    ['locked', { isEncryptionAvailable: () => false }],
    ['plain text', { getSelectedStorageBackend: () => 'basic_text' }],
  ])('creates no file while the secure storage is %s', (_, changed) => {
    // This is the message of `keyFrom`, which wraps the provider's error. It asks for the key
    // before the database is created, so the folder stays empty.
    expect(() => open(changed)).toThrow('No encryption key is available; refusing to open the database');
    expect(readdirSync(folder)).toEqual([]);
  });

  it('refuses a wrong key and leaves the database unchanged', () => {
    open().close();
    const before = readFileSync(databasePath());
    // Without its file, the provider makes another key. The database was encrypted with the first
    // one, so the first read in `unlock` fails.
    rmSync(keyPath());
    expect(() => open()).toThrow(expect.objectContaining({ name: 'DatabaseOpenError', code: 'SQLITE_NOTADB' }));
    expect(readFileSync(databasePath())).toEqual(before);
    expect(existsSync(keyPath())).toBe(true);
  });

  it('refuses a database of a newer version', () => {
    const db = open();
    db.pragma('user_version = 1000');
    db.close();
    expect(() => open()).toThrow(expect.objectContaining({ name: 'DatabaseTooNewError', code: 'SCHEMA_TOO_NEW' }));
  });
});

describe('the key file', () => {
  it('is never replaced if it exists but can’t be read', () => {
    mkdirSync(keyPath()); // reading a folder fails with another error than "file not found"
    expect(() => keys().getKey()).toThrow('The stored database key could not be decrypted');
    expect(statSync(keyPath()).isDirectory()).toBe(true);
  });

  it('is never replaced if another user encrypted it', () => {
    writeFileSync(keyPath(), 'sealed elsewhere');
    const fails = () => {
      throw new Error('not yours');
    };
    expect(() => keys({ decryptString: fails }).getKey()).toThrow('The stored database key could not be decrypted');
    expect(readFileSync(keyPath(), 'utf8')).toBe('sealed elsewhere');
  });

  it.each([31, 33])('is refused if its key has %i bytes', length => {
    // The file holds the sealed base64 text of the key. The lengths 31 and 33 lie just below and
    // just above the 32 bytes that are accepted.
    writeFileSync(keyPath(), storage.encryptString(Buffer.alloc(length).toString('base64')));
    expect(() => keys().getKey()).toThrow('The stored database key is not valid');
  });

  it('is created even if a half-written temporary file was left behind', () => {
    // The leftover file has wider permissions than the key file may have, so the last check also
    // shows that 0o644 isn't carried over.
    writeFileSync(`${keyPath()}.tmp`, 'half', { mode: 0o644 });
    const key = keys().getKey();
    expect(keys().readKey()).toEqual(key);
    if (process.platform !== 'win32') expect(statSync(keyPath()).mode & 0o777).toBe(0o600);
  });
});
