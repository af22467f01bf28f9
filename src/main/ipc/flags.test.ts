/*
 * Checks how flags held on this computer and flags from the server become one list. The first test
 * passes hand-built flags straight to `combineFlags`, which covers order, duplicates and
 * conversion without a back end. The second follows a record from the test server to
 * `api.listFlags`. Its steps depend on their order, because picking a lab and ending the logins
 * change what later calls return.
 */
import type { Flag } from '@orvane/application';
import type { ServerFlag } from '@orvane/contracts';
import { expect, it } from 'vitest';
import { demoId } from '../../../dev/lab-server/src/demo/index.ts';
import { writeRecord } from '../../../dev/lab-server/test/write-record.ts';
import { combineFlags } from './flags.ts';
import { openBackEnd } from './test/back-end.ts';

const notice = { code: 'CASH_MISMATCH', aggregateType: 'cash-count', aggregateId: 'record', detail: {} };
const settled = { by: 'anjali', at: '2026-11-10T12:00:00Z', note: 'Counted again' };
const held = (id: string, hour: string, isSettled = false): Flag => ({
  id,
  ...notice,
  area: 'cash',
  raisedAt: `2026-11-10T${hour}:00:00Z`,
  settled: isSettled ? settled : null,
});
const onServer = (id: string, hour: string, change: Partial<ServerFlag> = {}): ServerFlag => ({
  id,
  ...notice,
  area: 'money',
  raisedAt: `2026-11-10T${hour}:00:00Z`,
  settledBy: null,
  settledAt: null,
  note: null,
  ...change,
});
const isSettled = { settledBy: 'anjali', settledAt: settled.at };

it('lists open flags first, each group newest first, including those that only the server has', () => {
  const list = combineFlags(
    [held('a', '01'), held('b', '03'), held('c', '04', true)],
    [
      onServer('A', '05'),
      onServer('d', '02', { area: 'stock' }),
      onServer('e', '06', isSettled),
      onServer('f', '06', { ...isSettled, aggregateType: 'vendor-entry' }),
    ],
  );
  // `A` is dropped because ids are compared in lower case and `a` is already held. `e` is dropped
  // because it is settled and its record type isn't in `SERVER_ONLY_RECORDS`, unlike that of `f`.
  // The open flags of 03, 02 and 01 o'clock come first, then the settled ones of 06 and 04.
  expect(list.map(({ id }) => id)).toEqual(['b', 'd', 'a', 'f', 'c']);
  expect(list[1]).toEqual({ ...held('d', '02'), area: 'sync' });
  expect(list[3]?.settled).toEqual({ ...settled, note: '' });
});

it('shows only the flags of the lab that the user is viewing, or reports that they can’t be read', async () => {
  const { server, core, api, ...backEnd } = await openBackEnd();
  await backEnd.activate();
  await backEnd.login('anjali');
  const counter = { labComputerId: core.identity()?.labComputerId ?? '', staffId: demoId('staff', 'suresh') };
  // Both amounts are 500, so the flag expected below doesn't come from a difference between them.
  const count = { expectedPaise: 500, countedPaise: 500, reason: null, checkedById: null, labBusinessDay: '2026-11-10' };
  writeRecord(server.lab, counter, 'CashDrawerCounted', count);
  await api.syncNow();
  const flagged = async () => (await api.listFlags()).map(({ code }) => code);
  expect(await flagged()).toEqual(['EXPECTED_MISMATCH']);

  await api.pickLab((await api.createLab('Periyar Diagnostics')).id);
  expect(await flagged()).toEqual([]);
  // For another lab there is no local list to fall back on, so the server's error must reach the
  // caller instead of looking like an empty list.
  server.traffic.refuseNext('GET /flags', 503, null);
  await expect(flagged()).rejects.toThrow(/^SERVER_ERROR$/);
  server.company.sessions.endAll();
  await expect(flagged()).rejects.toThrow(/^NEEDS_ONLINE_LOGIN$/);
  // After the login ended, the window shows this computer's own lab again.
  expect(await flagged()).toEqual(['EXPECTED_MISMATCH']);
  await backEnd.close();
});
