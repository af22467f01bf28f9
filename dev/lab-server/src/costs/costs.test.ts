/*
 * Runs the cost routes against a lab server that is started afresh with the demo setup before each
 * test and closed afterwards. The fixed clock gives the lab a known day, so costs can be added for
 * the day before it, the day itself and the day after. Most requests come from `anjali`, who may
 * see costs. `rekha` may not, and stands for the users from whom prices are hidden or refused. Two
 * tests also use `server.lab` directly, to compare the stored setup or to replace a part of it.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type Administrator, type Desk, openDesk } from '../../test/administrator.ts';
import { demoId, demoSetup } from '../demo/index.ts';
import { type LabServer, startLabServer } from '../index.ts';

let server: LabServer;
let desk: Desk;
let anjali: Administrator;
beforeEach(async () => {
  // 21:00 UTC plus 5:30 hours is 02:30 on 9 November in Kochi. Code that took the day from UTC
  // would get 8 November, and the checks on backdated costs would fail.
  const clock = () => new Date('2026-11-08T21:00:00Z');
  server = await startLabServer({ file: null, setup: demoSetup, clock });
  desk = await openDesk(server);
  anjali = await desk.as('anjali');
});
afterEach(() => server.close());

/** The lab's current day. In Kochi the next day has already begun, unlike in UTC. */
const TODAY = '2026-11-09';
const TOMORROW = '2026-11-10';
const YESTERDAY = '2026-11-08';
const testId = (shortCode: string) => demoId('test', shortCode);
const OUTLAB = 'Sahyadri Reference Laboratory';
const vendorId = demoId('vendor', OUTLAB);
const CBC = { testId: testId('CBC'), vendorId, note: null };

test('equipment is bought, changed and retired, and its source has the same name', async () => {
  const made = await anjali.createEquipment({
    name: 'Electrolyte analyser',
    kind: 'machine',
    purchasePricePaise: 9_000_000,
    brand: 'Nila',
  });
  const vendor = demoId('vendor', 'Malabar Reagents');
  // `brand: null` deletes the stored brand. The price is not sent at all, so the saved record must
  // keep the 9,000,000 paise from its creation.
  const changes = { name: 'ISE analyser', kind: 'machine', brand: null, vendorId: vendor, retired: true } as const;
  const saved = await anjali.saveEquipment(made.id, changes);
  expect(saved).toMatchObject({
    ...changes,
    vendorName: 'Malabar Reagents',
    purchasePricePaise: 9_000_000,
    sourceId: made.sourceId,
  });
  // A stored source holds only the id of its equipment, not a name. So the new name and the
  // retired state must show up here without a separate change to the source.
  const { sources } = await anjali.getReportSetup();
  expect(sources?.find(({ id }) => id === made.sourceId)).toMatchObject({
    name: 'ISE analyser',
    retired: true,
    kind: 'in-house',
  });

  // A user without the permission to see costs can neither read nor delete the price.
  const rekha = await desk.as('rekha');
  await rekha.saveEquipment(made.id, { name: 'ISE analyser', kind: 'machine', purchasePricePaise: null });
  expect((await rekha.listEquipment()).at(-1)?.purchasePricePaise).toBeNull();
  // The null in the line above could also come from hiding the price. Only a user who may see
  // costs can show that the `null` sent by `rekha` was not stored.
  expect((await anjali.listEquipment()).at(-1)?.purchasePricePaise).toBe(9_000_000);
});

test('costs of a test can be added for future days, and its sources show them', async () => {
  const today = await anjali.addTestSourceRate({ ...CBC, costPaise: 9_000, fromDay: TODAY });
  await anjali.addTestSourceRate({ ...CBC, costPaise: 9_500, fromDay: TOMORROW });
  expect((await anjali.testSourceRates(CBC.testId)).map(({ costPaise, sourceName }) => [costPaise, sourceName])).toEqual([
    [9_000, OUTLAB],
    [9_500, OUTLAB],
  ]);
  const line = {
    testId: CBC.testId,
    shortCode: 'CBC',
    testName: 'Complete blood count',
    costPaise: 9_000,
    fromDay: TODAY,
    isDefault: false,
  };
  const costs = await anjali.vendorTestCosts(vendorId);
  // Two costs are stored, but the list has one line for each test. It shows the 9,000 in force
  // today, not the 9,500 that begins tomorrow.
  expect(costs.filter(({ shortCode }) => shortCode === 'CBC')).toEqual([line]);
  expect(await anjali.sourceTestCosts(today.sourceId)).toEqual(costs);
  // A test that runs at this outside lab by default is listed even without a cost, with null for
  // both the cost and its first day.
  expect(costs.find(({ isDefault }) => isDefault)).toMatchObject({ costPaise: null, fromDay: null });
  const { testSources } = await anjali.getReportSetup();
  expect(testSources?.find(one => one.testId === CBC.testId)?.sourceIds).toContain(today.sourceId);
});

test('a list of outlab rates is checked first, and then applied to the lines without problems', async () => {
  await anjali.addTestSourceRate({ ...CBC, costPaise: 9_000, fromDay: TODAY });
  const row = (shortCode: string, costPaise: number, fromDay = TOMORROW, outlab = OUTLAB.toLowerCase()) => ({
    shortCode,
    outlab,
    costPaise,
    fromDay,
  });
  // The stored cost is 9,000 from today. So 9,000 from tomorrow changes nothing, 8,000 from today
  // meets a day that is taken, and 8,000 from yesterday is too early. ESR has no cost yet, so it
  // may begin yesterday. TSH and tsh count as the same test, which refuses both rows.
  const rows = [
    row('esr', 2_000, YESTERDAY),
    row('CBC', 9_000),
    row('CBC', 8_000, TODAY),
    row('CBC', 8_000, YESTERDAY),
    row('NONE', 1),
    row('HB', 1, TODAY, 'Malabar Reagents'),
    row('TSH', 1),
    row('tsh', 2),
  ];
  const preview = await anjali.previewRates({ rows });
  expect(preview.lines.map(({ state, problem }) => problem ?? state)).toEqual([
    'new',
    'unchanged',
    'RATE_EXISTS',
    'RATE_BACKDATED',
    'TEST_NOT_FOUND',
    'OUTLAB_NOT_FOUND',
    'REPEATED',
    'REPEATED',
  ]);
  // The answer describes the lines as they were judged before anything was stored. So the ESR line
  // is still 'new' here, although its cost now exists.
  expect(await anjali.applyRates({ rows })).toEqual(preview);
  expect(await anjali.testSourceRates(testId('ESR'))).toMatchObject([{ costPaise: 2_000, fromDay: YESTERDAY }]);
});

// The requests are functions because this table is built before `beforeEach` has assigned `anjali`
// and `desk`.
test.each<[string, () => Promise<unknown>]>([
  ['EQUIPMENT_NAME_TAKEN', () => anjali.createEquipment({ name: 'urine READER', kind: 'machine' })],
  ['VENDOR_NOT_FOUND', () => anjali.createEquipment({ name: 'Fridge', kind: 'tool', vendorId: demoId('vendor', 'none') })],
  [
    'INVALID_REQUEST',
    () => anjali.saveEquipment(demoId('equipment', 'Urine reader'), { name: 'U', kind: 'machine', warrantyUntil: '2020-01-01' }),
  ],
  ['RATE_BACKDATED', () => anjali.addTestSourceRate({ ...CBC, costPaise: 1, fromDay: YESTERDAY })],
  [
    'VENDOR_NOT_OUTLAB',
    () => anjali.addTestSourceRate({ ...CBC, vendorId: demoId('vendor', 'Malabar Reagents'), costPaise: 1, fromDay: TODAY }),
  ],
  ['NOT_AN_OUTLAB', () => anjali.vendorTestCosts(demoId('vendor', 'Malabar Reagents'))],
  ['FORBIDDEN', async () => (await desk.as('rekha')).testSourceRates(CBC.testId)],
])('%s', async (code, request) => {
  const { setup } = server.lab;
  // Keeps the sections of the setup as they were, to show that a refused request stores nothing.
  const before = { ...setup };
  await expect(request()).rejects.toMatchObject({ code });
  expect({ ...setup }).toEqual(before);
});

test('nothing retired accepts new work, and a test has only one cost for each day', async () => {
  const { invoicing } = server.lab.setup;
  const rate = { ...CBC, costPaise: 1, fromDay: TODAY };
  await anjali.addTestSourceRate(rate);
  await expect(anjali.addTestSourceRate(rate)).rejects.toMatchObject({ code: 'RATE_EXISTS' });
  const vendors = invoicing.vendors?.map(vendor => ({ ...vendor, retired: true }));
  server.lab.set('invoicing', { ...invoicing, ...(vendors && { vendors }) });
  // The same rate would also be refused with RATE_EXISTS. The vendor is checked first, so its
  // retirement is what gets reported.
  await expect(anjali.addTestSourceRate(rate)).rejects.toMatchObject({ code: 'VENDOR_RETIRED' });
});
