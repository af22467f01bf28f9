import { expect, it, onTestFinished } from 'vitest';
import { demoSetup } from '../../../dev/lab-server/src/demo/index.ts';
import { startLabServer } from '../../../dev/lab-server/src/index.ts';
import { openComputer } from './test/enrol.ts';

it('a sync that finds the disk full says so, and goes through once there is room', async () => {
  const server = await startLabServer({ file: null, setup: demoSetup });
  const { store, sync, close } = await openComputer(server);
  onTestFinished(async () => {
    await close();
    await server.close();
  });
  const lastErrorWith = async (pages: unknown) => {
    store.db.pragma(`max_page_count = ${pages}`);
    await sync.runOnce();
    return (await sync.status()).lastError;
  };
  expect(await lastErrorWith(store.db.pragma('page_count', { simple: true }))).toBe('DISK_FULL');
  expect(await lastErrorWith(100_000)).toBe(null);
});
