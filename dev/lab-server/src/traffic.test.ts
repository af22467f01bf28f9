/*
 * Checks the tools with which tests disturb the server: refusing a request, holding back a
 * response, recording requests, and stopping and starting the server. Each test drives them
 * through a logged-in administrator and compares what the client sees with what the server has
 * stored.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Administrator, type Desk, openDesk } from '../test/administrator.ts';
import { demoSetup } from './demo/index.ts';
import { type LabServer, startLabServer } from './index.ts';

let server: LabServer;
let desk: Desk;
let anjali: Administrator;
beforeEach(async () => {
  server = await startLabServer({ file: null, setup: demoSetup });
  desk = await openDesk(server);
  anjali = await desk.as('anjali');
});
afterEach(() => server.close());

test('a test can refuse the next request on a route, before or after the change is made', async () => {
  const { traffic, lab } = server;
  traffic.refuseNext('PUT /settings', 409, 'BUILT_IN');
  await expect(anjali.saveSettings({ offlineDays: 9, lockMinutes: 9 })).rejects.toMatchObject({ code: 'BUILT_IN' });
  // The refusal came before the handler, so the old value is still there.
  expect(lab.setup.settings.offlineDays).toBe(7);
  // This time the change is saved first and only the answer is lost. The client sees an error, but
  // the value is 9.
  traffic.refuseNext('PUT /settings', 500, null, 'after');
  await expect(anjali.saveSettings({ offlineDays: 9, lockMinutes: 9 })).rejects.toMatchObject({ code: 'SERVER_ERROR' });
  expect(lab.setup.settings.offlineDays).toBe(9);
  // Each refusal is used up by one request, so this one passes.
  expect((await anjali.saveSettings({ offlineDays: 8, lockMinutes: 9 })).offlineDays).toBe(8);
});

test('a test can delay the responses of a route, and read the requests', async () => {
  const seen = server.traffic.watch();
  const letGo = server.traffic.hold('GET /settings');
  const answers: string[] = [];
  const held = anjali.getSettings().then(() => answers.push('held'));
  // The two requests use separate connections, so the second one could arrive first. This waits for the first.
  await expect.poll(() => seen.length).toBe(1);
  await anjali.saveSettings({ offlineDays: 9, lockMinutes: 9 });
  // Added while the first answer is still held, so the order of the list proves the delay.
  answers.push('saved');
  letGo();
  await held;
  expect(answers).toEqual(['saved', 'held']);
  expect(seen).toMatchObject([
    { method: 'GET', path: '/settings' },
    { method: 'PUT', path: '/settings', body: { offlineDays: 9 } },
  ]);
});

test('after a restart the server asks everyone to log in again, and has lost no data', async () => {
  await anjali.saveSettings({ offlineDays: 9, lockMinutes: 9 });
  await server.stop();
  await expect(anjali.getSettings()).rejects.toMatchObject({ code: 'OFFLINE' });
  await server.start();
  // The sessions are gone, but the computer is still known: the same desk can log in below without
  // being activated again.
  await expect(anjali.getSettings()).rejects.toMatchObject({ code: 'NEEDS_ONLINE_LOGIN' });
  expect((await (await desk.as('anjali')).getSettings()).offlineDays).toBe(9);
});
