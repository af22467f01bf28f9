/*
 * Writes 20 MB and then 1 MB to a real encrypted database in a temporary folder, and follows the
 * size of the database file to see when the log is copied into it. Each write opens its own
 * transaction, commits it and leaves the copying to a separate call.
 */
import { mkdtempSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { checkpointLargeLogAfterCommit, runLargeWriteInOpenTransaction } from './large-transactions.ts';
import { openEncryptedDatabase } from './open.ts';

const MEGABYTE = 1024 * 1024;
const folder = mkdtempSync(join(tmpdir(), 'orvane-large-'));
afterAll(() => rmSync(folder, { recursive: true }));

test('a large log is copied into the database while other writes go on, and a small one by a later commit', async () => {
  const path = join(folder, 'lab.sqlite');
  const db = openEncryptedDatabase(path, { getKey: () => Buffer.alloc(32, 7) });
  db.exec('CREATE TABLE load (bytes BLOB)');
  const insert = db.prepare<[number]>('INSERT INTO load VALUES (randomblob(?))');
  const write = async (megabytes: number) => {
    db.exec('BEGIN IMMEDIATE');
    await runLargeWriteInOpenTransaction(db, megabytes * MEGABYTE, async () => {
      for (let at = 0; at < megabytes; at++) insert.run(MEGABYTE);
    });
    db.exec('COMMIT');
  };
  const pagesBeforeFolding = () => db.pragma('wal_autocheckpoint', { simple: true });

  await write(20);
  // The commit has left the 20 MB in the log, so the database file is still small.
  expect(statSync(path).size).toBeLessThan(5 * MEGABYTE);
  // Not awaited yet, so that the next insert runs while the thread may be copying.
  const folded = checkpointLargeLogAfterCommit(db);
  insert.run(1);
  await folded;
  expect(statSync(path).size).toBeGreaterThan(20 * MEGABYTE);
  expect(pagesBeforeFolding()).toBe(1000);

  await write(1);
  await checkpointLargeLogAfterCommit(db);
  expect(pagesBeforeFolding()).toBe(1000);
  expect(db.pragma('integrity_check', { simple: true })).toBe('ok');
  // 20 rows from the first write, one from the insert during copying and one from the last write.
  expect(db.prepare('SELECT count(*) AS rows FROM load').get()).toEqual({ rows: 22 });
  db.close();
});
