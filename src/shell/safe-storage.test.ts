/*
 * Checks encryption with a key store that exists only in memory. Two storages that open the same
 * entry share its secret, as two runs of the application would, while a new entry stands for
 * another computer. The tests lock the entry or read its secret directly.
 */
import { expect, it } from 'vitest';
import { createSafeStorage, type SecretEntry } from './safe-storage.ts';

/** A fake key store with one secret. While it is locked, it throws. */
class FakeEntry implements SecretEntry {
  secret: Uint8Array | null = null;
  isLocked = false;
  getSecret() {
    if (this.isLocked) throw new Error('locked');
    return this.secret;
  }
  setSecret(secret: Uint8Array) {
    if (this.isLocked) throw new Error('locked');
    this.secret = secret;
  }
}

it('decrypts what it encrypted, even after a restart', () => {
  const entry = new FakeEntry();
  const sealed = createSafeStorage(() => entry).encryptString('the key');
  expect(sealed.toString('latin1')).not.toContain('the key');
  expect(createSafeStorage(() => entry).decryptString(sealed)).toBe('the key');
});

it('refuses text that was changed or encrypted elsewhere', () => {
  const storage = createSafeStorage(() => new FakeEntry());
  const entry = new FakeEntry();
  const own = createSafeStorage(() => entry);
  const sealed = own.encryptString('the key');
  // Flips one bit of the last byte. The result has 12 bytes of nonce, 16 of tag and 7 of text, so
  // this changes the text, and the tag no longer matches.
  sealed[sealed.length - 1] = (sealed.at(-1) ?? 0) ^ 1;
  expect(() => own.decryptString(sealed)).toThrow();
  expect(() => storage.decryptString(sealed)).toThrow('The key store holds no secret of this application');
});

it('never creates a second secret if the first one can’t be read', () => {
  const entry = new FakeEntry();
  const storage = createSafeStorage(() => entry);
  storage.encryptString('a');
  const first = entry.secret;
  // A locked store throws instead of returning null, so `encryptString` never gets as far as
  // making a secret.
  entry.isLocked = true;
  expect(storage.isEncryptionAvailable()).toBe(false);
  expect(() => storage.encryptString('b')).toThrow('locked');
  entry.isLocked = false;
  storage.encryptString('c');
  // Compares identity, so even a new secret with equal bytes would fail.
  expect(entry.secret).toBe(first);
});

it('reports a missing key store as plain text', () => {
  const storage = createSafeStorage(() => {
    throw new Error('no such service');
  });
  expect(storage.getSelectedStorageBackend()).toBe('basic_text');
  expect(storage.isEncryptionAvailable()).toBe(false);
});
