/*
 * Fills a test computer's disk by capping its SQLite database at its current size, then runs the
 * sync against a lab server started for the test. The `noting` wrapper records the path of each
 * request before passing it on. Two runs on the full disk show the error, and a third with a
 * raised cap shows the recovery.
 */
import { expect, it, onTestFinished } from 'vitest';
import { demoId, demoSetup } from '../../../dev/lab-server/src/demo/index.ts';
import { startLabServer } from '../../../dev/lab-server/src/index.ts';
import { writeRecord } from '../../../dev/lab-server/test/write-record.ts';
import { type Fetch, fetchWithLimits } from './http.ts';
import { setUpTestComputer } from './test/enrol.ts';

it('a full disk is reported by the sync, which doesn’t fetch the whole lab again and succeeds once there is space', async () => {
  const server = await startLabServer({ file: null, setup: demoSetup });
  const asked: string[] = [];
  const noting: Fetch = (url, init) => {
    asked.push(url.pathname);
    return fetchWithLimits(url, init);
  };
  const { store, sync, close, enrolled } = await setUpTestComputer(server, { fetch: noting });
  onTestFinished(async () => {
    await close();
    await server.close();
  });
  const lastErrorWith = async (pages: unknown) => {
    store.db.pragma(`max_page_count = ${pages}`);
    await sync.runOnce();
    return (await sync.status()).lastError;
  };
  const counter = { ...enrolled, staffId: demoId('staff', 'meera') };
  const removal = { amountPaise: 100, note: 'To the bank'.repeat(20), labBusinessDay: '2026-11-10' };
  // Each note has 220 characters, so the 500 records bring about 110,000 characters of notes,
  // which need new pages.
  for (let n = 0; n < 500; n++) writeRecord(server.lab, counter, 'CashDrawerCashRemoved', removal);
  const full = store.db.pragma('page_count', { simple: true });
  expect([await lastErrorWith(full), await lastErrorWith(full)]).toEqual(['DISK_FULL', 'DISK_FULL']);
  // Both failed runs together made one start and one pull.
  expect(asked).toEqual(['/sync/start', '/sync/pull']);
  expect(await lastErrorWith(100_000)).toBe(null);
});
