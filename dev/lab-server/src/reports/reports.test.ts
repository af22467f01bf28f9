/*
 * Checks the report figures against one shared demo lab. The setup places six invoices at the
 * counter, with discounts, refunds and a cancellation, and syncs them to the server, where the
 * administrator reads the reports. The tests share this lab and its clock, and some add records of
 * their own, so a changed amount or time in the setup affects expectations in several tests.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Administrator } from '../../test/administrator.ts';
import { type DemoCounter, openCounter } from '../../test/counter.ts';
import { demoId } from '../demo/index.ts';

const DAY = '2026-11-08';
const days = { from: DAY, to: DAY };
const cash = (amountPaise: number) => [{ modeCode: 'cash', amountPaise }];
/**
 * Basis points are hundredths of a percent: 1000 takes 10% off, so a price of 60,000 paise drops
 * by 6000 to 54,000.
 */
const off = (basisPoints: number, reasonCode: string | null) =>
  ({ discount: { kind: 'percent', basisPoints, reasonCode, note: null } }) as const;

let lab: DemoCounter;
let anjali: Administrator;
/** The ids of the test's invoices, named after what is special about each. */
const placed: Record<'alone' | 'package' | 'discounted' | 'waiting' | 'refused' | 'cancelled', string> = {
  alone: '',
  package: '',
  discounted: '',
  waiting: '',
  refused: '',
  cancelled: '',
};
beforeAll(async () => {
  lab = await openCounter(`${DAY}T08:00:00+05:30`);
  anjali = lab.anjali;
  const equipmentId = demoId('equipment', 'Cell counter, 5-part');
  // CBC is the only test given a cost here. The reports below therefore count the other tests as
  // having no cost.
  await anjali.addTestSourceRate({ testId: demoId('test', 'CBC'), equipmentId, costPaise: 9000, fromDay: DAY, note: null });
  const patientId = await lab.register();
  // Only the first invoice has a doctor and both tags. The package invoice shares the tag Camp,
  // which lets the tag report show an overlap.
  const doctor = { patientInvoiceDoctorId: demoId('doctor', 'Dr Biju Aruvikkara'), tags: ['Camp', 'Diabetic'] };
  placed.alone = await lab.place(patientId, ['CBC', 'FBS'], cash(42_000), doctor);
  placed.package = await lab.place(patientId, ['BASIC'], cash(64_900), { tags: ['Camp'] });
  placed.discounted = await lab.place(patientId, ['LFT'], cash(54_000), off(1000, 'senior'));
  // Half of 60,000 is taken off here and on the next invoice. This discount stays undecided, while
  // the next one is refused at the end of the setup.
  placed.waiting = await lab.place(patientId, ['LFT'], [], off(5000, null));
  placed.refused = await lab.place(patientId, ['LFT'], [], off(5000, 'staff'));
  placed.cancelled = await lab.place(patientId, ['TSH'], cash(25_000));
  const giver = await lab.as('anjali');
  const money = { modeCode: 'upi', reason: 'Sample was clotted' };
  // This refund comes before the cancellation, so it gets a line of its own and lowers the amount
  // of the cancellation's line.
  await lab.core.invoicing.givePatientRefund(giver, { ...money, patientInvoiceId: placed.cancelled, amountPaise: 3000 });
  // Moving the clock puts the later refunds and the cancellation clearly after the first refund.
  // The report sorts by instant and splits refunds into those before and after the cancellation.
  lab.at(`${DAY}T09:00:00+05:30`);
  await lab.core.invoicing.givePatientRefund(giver, { ...money, patientInvoiceId: placed.alone, amountPaise: 7000 });
  await lab.core.invoicing.cancel(giver, { patientInvoiceId: placed.cancelled, reason: 'Came back too late' });
  // Given after the cancellation, so it appears as money paid back on the cancellation's line and
  // not as a separate refund.
  await lab.core.invoicing.givePatientRefund(giver, { ...money, patientInvoiceId: placed.cancelled, amountPaise: 10_000 });
  // The invoices were placed at the counter, so they are synced before the administrator decides
  // on one of them.
  await lab.sync();
  await anjali.decideDiscount(placed.refused, 'refused');
});
afterAll(() => lab.close());

test('sales are reported by doctor, client, item, department and tag', async () => {
  const doctors = await anjali.patientInvoiceDoctors(days);
  // The cancelled invoice adds to the count of five but not to the sales. The refused discount
  // leaves its invoice at the full 60,000.
  expect(
    doctors.map(({ patientInvoiceDoctor, patientInvoiceCount, netPaise }) => [
      patientInvoiceDoctor,
      patientInvoiceCount,
      netPaise,
    ]),
  ).toEqual([
    ['Dr Biju Aruvikkara', 1, 42_000],
    ['No doctor', 5, 64_900 + 54_000 + 30_000 + 60_000],
  ]);
  expect(await anjali.clients(days)).toMatchObject([{ client: 'No client', totalCount: 6, creditCount: 0, creditPaise: 0 }]);
  const { groups } = await anjali.sales({ ...days, groupBy: 'tag' });
  // An invoice counts once under each of its tags. The first one adds its 42,000 to both groups,
  // so Camp has 42,000 + 64,900 = 106,900, and the groups can't be added up to a total.
  expect(groups.map(({ label, figures }) => [label, figures.netPaise])).toEqual([
    ['Camp', 106_900],
    ['Diabetic', 42_000],
  ]);
  expect((await anjali.sales({ ...days, groupBy: 'none', tag: 'Diabetic' })).total.netPaise).toBe(42_000);
  // Items are reported at their price before discount, so the three invoices share one line: 3 ×
  // 60,000 = 180,000.
  expect(await anjali.tests(days)).toContainEqual({
    name: 'Liver function tests',
    count: 3,
    amountPaise: 180_000,
    patientInvoiceIds: [placed.discounted, placed.waiting, placed.refused],
  });

  const { rows, discountPaise } = await anjali.departmentSales(days);
  // The applied 6000 and the waiting 30,000. The refused discount adds nothing.
  expect(discountPaise).toBe(36_000);
  // Department sales are before discount, and a package's price stays in the row for packages. BIO
  // has 7000 for FBS and 180,000 for three LFT. The package's cost of 9000 comes from its CBC, and
  // the package counts as lacking a cost because its other tests have none.
  expect(rows).toMatchObject([
    { code: 'HAEM', testCount: 1, packageTestCount: 2, salesPaise: 35_000, costPaise: 9000, noCostCount: 0 },
    { code: 'BIO', testCount: 4, packageTestCount: 2, salesPaise: 187_000, costPaise: 0, noCostCount: 4 },
    { code: 'CLP', testCount: 0, packageTestCount: 1, salesPaise: 0 },
    { name: 'Packages', testCount: 1, salesPaise: 64_900, costPaise: 9000, noCostCount: 1 },
  ]);
  const { tests, packages } = await anjali.priceAndCost(days);
  expect([...tests, ...packages].map(({ shortCode, pricePaise, costPaise }) => [shortCode, pricePaise, costPaise])).toEqual([
    ['CBC', 35_000, 9000],
    ['FBS', 7000, 0],
    ['LFT', 180_000, 0],
    ['BASIC', 64_900, 9000],
  ]);
});

test('costs are shown only to people who may see them', async () => {
  const { roles } = lab.server.lab.setup;
  const [reader] = [
    {
      id: demoId('role', 'reader'),
      name: 'Reader',
      permissions: ['finance-reports.view'],
      discountLimitBp: 0,
      refundLimitPaise: 0,
    },
  ];
  // The role is put straight into the server's lab. It may view finance reports but has no
  // permission for costs.
  lab.server.lab.set('roles', [...roles, reader]);
  const { id } = await anjali.createStaff({ name: 'Nila', staffRoleIds: [reader.id] });
  await anjali.createLogin(id, { username: 'nila', password: 'first-password' });
  // Clears `mustChange` on the logins, so that the new user can work with the first password.
  lab.server.lab.change({
    people: lab.server.company.setup.people.map(one =>
      one.login ? { ...one, login: { ...one.login, mustChange: false } } : one,
    ),
  });
  const nila = await lab.desk.as('nila', 'first-password');
  const { rows } = await nila.departmentSales(days);
  // The count of tests without a cost is 0 as well, although the administrator sees 4 for BIO. It
  // would otherwise reveal something about costs.
  expect(rows.map(({ costPaise, noCostCount }) => [costPaise, noCostCount])).toEqual(Array(4).fill([null, 0]));
  // Each request is wrapped in a function, so it starts only in the loop, where its rejection is
  // awaited at once.
  for (const refused of [
    () => nila.priceAndCost(days),
    () => nila.outlabCosts(days),
    () => nila.paidOut(days),
    () => nila.dayBook(days),
  ]) {
    await expect(refused()).rejects.toMatchObject({ code: 'FORBIDDEN' });
  }
});

test('discounts show who allowed them, and cancellations show how the money was paid back', async () => {
  const { discounts, undone, ...sums } = await anjali.discountsAndRefunds(days);
  // The first sum leaves out the cancelled invoice: 35,000 + 187,000 + 64,900 = 286,900. The
  // second includes its 25,000, because the cancellation is listed separately under `undone`.
  expect(sums).toMatchObject({
    salesBeforeDiscountPaise: 286_900,
    salesPaise: 42_000 + 64_900 + 54_000 + 30_000 + 60_000 + 25_000,
  });
  // An applied discount needed no decision, so `decidedBy` is null, as it is for the one still
  // waiting.
  expect(
    discounts.map(({ status, discountPaise, reasonName, decidedBy }) => [status, discountPaise, reasonName, decidedBy]),
  ).toEqual([
    ['applied', 6000, 'Senior citizen', null],
    ['waiting', 30_000, null, null],
    ['refused', 30_000, 'Staff family', 'Anjali Varkala'],
  ]);
  // The cancelled invoice cost 25,000, of which 3000 was refunded earlier, so the cancellation
  // undoes 22,000. Of this, 10,000 was paid back and 12,000 is still owed. Only the cancellation's
  // line shows the debt.
  expect(undone).toMatchObject([
    { kind: 'refund', patientInvoiceId: placed.cancelled, amountPaise: 3000, owedBackPaise: 0 },
    { kind: 'refund', patientInvoiceId: placed.alone, amountPaise: 7000, owedBackPaise: 0, by: 'Anjali Varkala' },
    {
      kind: 'cancellation',
      patientInvoiceId: placed.cancelled,
      amountPaise: 22_000,
      paidBack: [{ mode: 'UPI', amountPaise: 10_000 }],
      owedBackPaise: 12_000,
    },
  ]);
});

test('money paid out is listed on its own day, with the person who entered it', async () => {
  const suresh = await lab.as('suresh');
  const power = demoId('expense', 'power');
  const entry = { kind: 'expense', labBusinessDay: DAY, categoryId: power, payee: 'Power board', note: 'October' } as const;
  await lab.core.finance.recordEntry(suresh, { ...entry, amountPaise: 320_000, modeCode: 'bank', drawer: false, vendorId: null });
  await lab.sync();
  // The administrator reads the report, but `enteredBy` must name the person who recorded the
  // expense.
  expect((await anjali.paidOut(days)).lines).toMatchObject([
    {
      payee: 'Power board',
      categoryName: 'Electricity and water',
      modeName: 'Bank transfer',
      vendorName: null,
      enteredBy: 'Suresh Vettath',
    },
  ]);
});

test('turnaround is measured from the collection to the release, and an open test is late once it is due', async () => {
  const { lab: bench } = lab.core;
  // The first two are signed-in staff who act in the lab, while the third is just an id, used to
  // name the collector.
  const [faiz, lekha, jomon] = [await lab.as('faiz'), await lab.as('lekha'), demoId('staff', 'jomon')];
  const testsOf = (id: string) => lab.store.tx.lab.ordersOfPatientInvoice(id).flatMap(({ tests }) => tests);
  // Both invoices contain a single LFT, so the first test of each is the one wanted.
  const [liver, later] = [placed.discounted, placed.refused].map(id => testsOf(id)[0]?.id ?? '');
  const labTestIds = [liver ?? '', later ?? ''];
  await bench.collect(await lab.as('jomon'), { labTestIds, collectedBy: jomon, collectedAt: `${DAY}T09:00:00+05:30` });
  lab.at(`${DAY}T12:00:00+05:30`);
  // Reads the test's latest record again for each step, because saving and submitting add records
  // and an id read earlier would no longer be the latest.
  const seen = async () => ({ labTestId: liver ?? '', expectedLatestId: (await bench.test(faiz, liver ?? '')).state.latestId });
  const results = [{ code: 'TP', value: '7.1', calculatedOverride: false, markOverride: null }];
  await bench.save(lekha, { ...(await seen()), results, remark: '' });
  await bench.submit(lekha, { tests: [await seen()] });
  await lab.core.session.login('rekha', 'try-orvane-now');
  await bench.approve(await lab.as('rekha'), { tests: [await seen()], secret: 'try-orvane-now' });
  // The second test was collected at 09:00 too but never released. Late in the evening it is past
  // its target, so a reason can be recorded for it.
  lab.at(`${DAY}T23:30:00+05:30`);
  await bench.sloBreachReason(lekha, { labTestId: later ?? '', reason: 'Analyser was down' });
  await lab.sync();
  const { byDepartment, byTest, sloBreaches } = await anjali.turnaround(days);
  // Each record of a test is at least a millisecond later than the one before, even if the clock stands still.
  const minutes = expect.closeTo(180);
  // Only one test was released, three hours after its collection, so the median and the slowest
  // time are both 180 minutes. The overdue test counts as `open`, not `late`, and is listed among
  // the breaches.
  const liverTests = { withinTarget: 1, late: 0, open: 1, noTarget: 0, medianMinutes: minutes, slowestMinutes: minutes };
  expect(byTest).toEqual([{ name: 'Liver function tests', ...liverTests }]);
  expect(byDepartment).toEqual([{ name: 'Biochemistry', ...liverTests }]);
  expect(sloBreaches).toMatchObject([{ labTestId: later, reasons: ['Analyser was down'] }]);
});
