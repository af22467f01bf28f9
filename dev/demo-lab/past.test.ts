/*
 * Fills a demo lab with addDemoHistory and checks, through the server's log and an administrator's
 * queries, that the result has the data the screens need. Most tests share one server, which
 * beforeAll fills once at a fixed instant, so their expectations depend on each other's data
 * staying unchanged. The last test starts and fills a server of its own for each of several
 * awkward instants. Many expectations follow from the visits in people.ts, so a change there can
 * fail a test here.
 */
import type { MoneyMonth } from '@orvane/contracts';
import { DAY_MS, sum } from '@orvane/domain';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { demoId, demoSetup } from '../lab-server/src/demo/index.ts';
import { type LabServer, startLabServer } from '../lab-server/src/index.ts';
import { type Administrator, openDesk } from '../lab-server/test/administrator.ts';
import { addDemoHistory } from './past.ts';
import { TODAYS_VISITS } from './people.ts';

/**
 * A fixed Wednesday evening, 15:30 in UTC, so the date is the same in both time zones. The months,
 * dates and amounts expected below hold for this instant only.
 */
const NOW = new Date('2026-11-25T21:00:00+05:30');
const NOVEMBER = { from: '2026-11-01', to: '2026-11-25' };

let server: LabServer;
let anjali: Administrator;
beforeAll(async () => {
  server = await startLabServer({ file: null, setup: demoSetup, clock: () => NOW });
  // NOW must be passed here too. The history is dated back from this argument, which is the real
  // time if left out, and not from the server's clock.
  await addDemoHistory(server, NOW);
  anjali = await (await openDesk(server)).as('anjali');
});
afterAll(() => server.close());

test('all of today’s visits have taken place, and the server’s clock shows the present again', () => {
  // The times are compared as text in UTC: 02:30 is 08:00 in India. An entry at exactly 02:30 is
  // included, as its longer text sorts after this prefix.
  const today = server.lab.log.entries.filter(({ occurredAt }) => occurredAt > '2026-11-25T02:30');
  const howMany = (wanted: string) => today.filter(({ type }) => type === wanted).length;
  // The extra invoice is that of VISIT_WITH_LATE_TEST, which isn't in the list: 15 + 1 = 16.
  expect(howMany('PatientInvoiceIssued')).toBe(TODAYS_VISITS.length + 1);
  // A revised report counts once, like one that was simply handed over: 3 + 1 = 4.
  expect(howMany('PatientInvoiceHandedOver')).toBe(
    TODAYS_VISITS.filter(({ fate }) => ['handed over', 'revised'].includes(fate)).length,
  );
  // This fails if the simulated clock is left in place after the history is made.
  expect(server.lab.now()).toBe(NOW.toISOString());
  const { audit, log } = server.lab;
  for (const times of [audit, log.entries].map(entries => entries.map(({ receivedAt }) => receivedAt))) {
    expect(times).toEqual(times.toSorted());
    // Readings of the simulated clock can run ahead of the steps, by 20 ms each. The minute kept
    // free before NOW has room for 3,000 of them.
    expect((times.at(-1) ?? '') <= NOW.toISOString()).toBe(true);
  }
});

test('every administration screen has data to show', async () => {
  const people = await anjali.listStaff();
  expect(people.filter(({ username }) => !username).map(({ name }) => name)).toEqual(['Bindu Kavalam', 'Prasad Kainady']);
  expect(people.filter(({ deactivatedAt }) => deactivatedAt).map(({ name }) => name)).toEqual([
    'Divya Pallippad',
    'Prasad Kainady',
  ]);
  expect(people.filter(({ worksAtOtherLabs }) => worksAtOtherLabs).map(({ name }) => name)).toEqual(['Suresh Vettath']);
  expect((await anjali.getCompany()).labs).toHaveLength(2);
  const kinase = (await anjali.listCatalogTests()).find(({ content }) => content.shortCode === 'CK');
  expect(kinase?.defaultSourceId).toBe(demoId('source', 'Chemistry analyser'));

  const { labComputers, minAppVersion } = await anjali.listLabComputers();
  expect(labComputers.filter(({ retiredAt }) => retiredAt)).toHaveLength(1);
  expect(labComputers.filter(({ blockedAt }) => blockedAt)).toHaveLength(1);
  // Computers that have no version are left out of the count.
  expect(labComputers.filter(({ appVersion }) => appVersion && minAppVersion && appVersion < minAppVersion)).toHaveLength(1);

  expect((await anjali.listCatalogTestUpdateReviews()).map(({ kind }) => kind).sort()).toEqual(['link', 'update']);
  const { letterheads } = await anjali.listLetterheads();
  // The order counts here: the first letterhead has only a draft, and the second is in use for
  // reports.
  expect(letterheads.map(({ inUse, hasDraft }) => [inUse.reports, hasDraft])).toEqual([
    [false, true],
    [true, false],
  ]);
});

test('one month is closed and has late entries, and the next month can be closed', async () => {
  const months = await anjali.months();
  expect(months.map(({ month, status }) => [month, status])).toEqual([
    ['2026-09', 'closed'],
    ['2026-10', 'closable'],
    ['2026-11', 'open'],
  ]);
  // October is closable although all three of these counts are above zero, so such warnings don't
  // keep a month from being closed.
  const warnings = months[1]?.warnings as NonNullable<MoneyMonth['warnings']>;
  expect([warnings.computersBehind.length, warnings.openFlags, warnings.waitingDiscounts].every(count => count > 0)).toBe(true);
  // An array in toMatchObject must have the same length, so this is the only late entry. 62,000
  // paise are 620 rupees.
  expect((await anjali.closedMonth('2026-09')).late).toMatchObject([{ details: 'Sample van', minusPaise: 62_000 }]);
  const { days, voided, byCategory } = await anjali.dayBook({ from: '2026-09-01', to: '2026-11-25' });
  // The set ignores how often a kind occurs, but each of the eight must occur and no other may.
  const kinds = new Set(days.flatMap(({ lines }) => lines.map(({ kind }) => kind)));
  expect([...kinds].sort()).toEqual([
    'expense',
    'income',
    'outlab-cost',
    'outlab-difference',
    'refund',
    'sale',
    'vendor-invoice',
    'vendor-payment',
  ]);
  expect(voided.length).toBeGreaterThan(0);
  expect(byCategory.map(({ kind }) => kind)).toContain('income');
});

test('clients owe money or have paid in advance, and one has a statement', async () => {
  const outstanding = await anjali.clientsOutstanding();
  const owing = (name: string) => outstanding.find(client => client.name === name);
  expect(Object.values(owing('Pampa Valley Hospital')?.buckets ?? {}).every(paise => paise > 0)).toBe(true);
  expect(owing('Thirumala Diagnostics')).toMatchObject({ inHandPaise: 1_000_000 });
  expect(await anjali.clientStatements(owing('Vembanad Nursing Home')?.clientId ?? '')).toMatchObject([{ month: '2026-09' }]);
  expect((await anjali.getClientsSetup()).rates.filter(({ item }) => item === null)).toHaveLength(1);
});

test('vendors are owed money or were paid in advance, and an outlab has charged more than its tests cost', async () => {
  const owed = Object.fromEntries((await anjali.vendors()).map(({ name, owedPaise }) => [name, owedPaise]));
  // A negative amount is money paid in advance: 1,500 rupees for Periyar Medical Supplies. Further
  // vendors may exist, as toMatchObject ignores other keys of an object.
  expect(owed).toMatchObject({
    'Malabar Reagents': 80_000,
    'Cochin Analyser Care': 420_000,
    'Periyar Medical Supplies': -150_000,
  });
  const { outlabs } = await anjali.outlabCosts({ from: '2026-09-01', to: '2026-09-30' });
  // The outlab charged 113,000 - 103,000 = 10,000 paise more than the tests cost.
  expect(outlabs).toMatchObject([{ invoices: [{ amountPaise: 113_000, ourCostPaise: 103_000 }] }]);
  const vendorId = outlabs[0]?.vendorId ?? '';
  expect((await anjali.vendorTab(vendorId, NOVEMBER)).notInvoiced?.lines.length).toBeGreaterThan(0);
});

test('discounts are waiting, approved and refused, and some drawers lacked cash', async () => {
  expect(await anjali.listDiscountRequests()).toHaveLength(2);
  const { discounts, undone } = await anjali.discountsAndRefunds({ from: '2026-10-01', to: '2026-11-25' });
  expect(new Set(discounts.map(({ status }) => status))).toEqual(new Set(['applied', 'approved', 'refused', 'waiting']));
  // This compares a list and not a set, so there must be exactly one of each. VISITS has one
  // cancelled visit and one with a refund.
  expect(undone.map(({ kind }) => kind).sort()).toEqual(['cancellation', 'refund']);
  const mismatches = await anjali.cashMismatches({ from: '2026-09-01', to: '2026-11-25' });
  expect(mismatches.map(({ at }) => at.slice(0, 10))).toContain('2026-11-25');
  expect(mismatches.some(({ countedPaise, expectedPaise }) => countedPaise < expectedPaise)).toBe(true);
});

test('flags of several areas are waiting, one of them on a record of a vendor', async () => {
  const flags = await anjali.listServerFlags();
  expect(new Set(flags.map(({ area }) => area))).toEqual(new Set(['cash', 'finance', 'invoice', 'lab', 'money']));
  // Both sets must match completely, so a new kind of flag that the history raises by accident
  // fails the test.
  expect(new Set(flags.map(({ code }) => code))).toEqual(
    new Set(['ACTOR_DEACTIVATED', 'ALREADY_VOIDED', 'EXPECTED_MISMATCH', 'LAB_TWO_CHAINS', 'PATIENT_PAYMENT_EXCEEDS_BALANCE']),
  );
  expect(flags.map(({ aggregateType }) => aggregateType)).toContain('vendor-entry-void');
});

test('some tests were late, with and without a reason, and one has no target', async () => {
  const { byTest, sloBreaches } = await anjali.turnaround(NOVEMBER);
  // In VISITS, a CBC that should take 4 hours is on the bench for 250 minutes and has a recorded
  // reason. Other late tests have none.
  expect(new Set(sloBreaches.map(({ reasons }) => reasons.length))).toEqual(new Set([0, 1]));
  for (const column of ['withinTarget', 'late', 'open', 'noTarget'] as const) {
    expect(byTest.some(row => row[column] > 0)).toBe(true);
  }
});

test.each([
  ['on a Monday, the first day of a month', '2027-03-01T08:03:00+05:30'],
  ['on a Sunday evening', '2026-11-22T19:00:00+05:30'],
  ['at night', '2026-12-03T01:00:00+05:30'],
  ['a few minutes after midnight on 29 February', '2028-02-29T00:04:00+05:30'],
])('a lab that is opened %s is well run, and has sales on each of the last 14 days', async (_, instant) => {
  const now = new Date(instant);
  // The date is cut from the text to get the day in India. At 01:00 on 3 December it is still 2
  // December in UTC, so toISOString would give the wrong day.
  const today = instant.slice(0, 10);
  const young = await startLabServer({ file: null, setup: demoSetup, clock: () => now });
  // Registered before the history is made, so that the server is closed even if that fails.
  onTestFinished(() => young.close());
  await addDemoHistory(young, now);
  const someone = await (await openDesk(young)).as('anjali');
  expect((await someone.months()).map(({ status }) => status)).toEqual(['closed', 'closable', 'open']);

  const { sloBreaches, byTest } = await someone.turnaround({ from: today, to: today });
  expect(sloBreaches).toHaveLength(1);
  expect(sum(byTest, ({ withinTarget }) => withinTarget)).toBeGreaterThan(5);

  // A date without a time is parsed as midnight UTC, so subtracting whole days keeps getUTCDay and
  // toISOString on the intended day. For 1 March 2027 the list runs from 28 February back to 16
  // February.
  const earlier = Array.from({ length: 13 }, (_, index) => new Date(Date.parse(today) - (index + 1) * DAY_MS));
  const salesOn = async (day: string) => (await someone.sales({ from: day, to: day, groupBy: 'none' })).total.netPaise;
  expect(await salesOn(today)).toBeGreaterThan(0);
  const sales = await Promise.all(
    earlier.map(async day => ({ isSunday: day.getUTCDay() === 0, paise: await salesOn(day.toISOString().slice(0, 10)) })),
  );
  // Thirteen days in a row contain one or two Sundays, so neither list is empty.
  const [sundays = [], others = []] = [true, false].map(isSunday =>
    sales.filter(day => day.isSunday === isSunday).map(({ paise }) => paise),
  );
  expect(Math.min(...sundays)).toBeGreaterThan(0);
  // Even the best Sunday must sell less than the weakest other day. Changing the tests of a single
  // visit in people.ts can break this.
  expect(Math.max(...sundays)).toBeLessThan(Math.min(...others));
});
