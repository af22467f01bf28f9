/*
 * Checks the vendor requests against a demo lab that is opened at 10:00 on 2026-11-08. The first
 * test enters patient invoices, a vendor's invoice and a payment, and expects the same money in
 * the vendor's account, the statement, the day book and the outlab costs. The others save vendors
 * and categories, or expect a refusal that leaves the setup as it was. They share one lab, so
 * whatever a test saves is still there for the tests after it.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Administrator } from '../../test/administrator.ts';
import { type DemoCounter, openCounter } from '../../test/counter.ts';
import { demoId } from '../demo/index.ts';

const OUTLAB = demoId('vendor', 'Sahyadri Reference Laboratory');
const SUPPLIER = demoId('vendor', 'Malabar Reagents');
const DAY = '2026-11-08';
const days = { from: DAY, to: DAY };

let lab: DemoCounter;
let anjali: Administrator;
beforeAll(async () => {
  lab = await openCounter(`${DAY}T10:00:00+05:30`);
  anjali = lab.anjali;
  // HPE gets no rate here, which is why the reports below count one unpriced test and add nothing
  // for it.
  for (const [shortCode, costPaise] of Object.entries({ VITD: 60_000, B12: 40_000 })) {
    await anjali.addTestSourceRate({ testId: demoId('test', shortCode), vendorId: OUTLAB, costPaise, fromDay: DAY, note: null });
  }
});
afterAll(() => lab.close());

test('the invoice of an outlab covers the tests of its period, and only the difference is counted on its day', async () => {
  const suresh = await lab.as('suresh');
  const { finance } = lab.core;
  await lab.place(await lab.register(), ['VITD', 'B12']);
  await lab.place(await lab.register(), ['VITD', 'HPE']);
  // The first two patient invoices contain VITD and B12, then VITD and HPE. Their cost is 60,000 +
  // 40,000 + 60,000 + 0 = 160,000 paise, against the 170,000 that the outlab charges.
  const charge = { vendorId: OUTLAB, labBusinessDay: DAY, note: null, periodFrom: DAY, periodTo: DAY };
  const { id } = await finance.recordVendorInvoice(suresh, { ...charge, amountPaise: 170_000, invoiceNumber: 'SRL/81' });
  // This test has the same day as the vendor's invoice but is entered after it. `coveredTests`
  // takes only patient invoices with an earlier position in the log, so these 40,000 paise stay
  // uninvoiced.
  await lab.place(await lab.register(), ['B12']);
  await finance.recordEntry(suresh, {
    kind: 'expense',
    labBusinessDay: DAY,
    categoryId: demoId('expense', 'outlab'),
    payee: 'Sahyadri',
    amountPaise: 200_000,
    modeCode: 'bank',
    drawer: false,
    note: null,
    vendorId: OUTLAB,
  });
  // The entries above are made at the counter, but the administrator's reports come from the
  // server, so they must be synced first.
  await lab.sync();

  const tab = await anjali.vendorTab(OUTLAB, days);
  // The invoice of 170,000 less the payment of 200,000 leaves -30,000, so the vendor owes the lab.
  // The statement total goes by the period alone, so it includes the late B12: 160,000 + 40,000 =
  // 200,000. A payment has no period and therefore no such total.
  expect(tab).toMatchObject({
    owedPaise: -30_000,
    broughtForwardPaise: 0,
    lines: [
      { id, kind: 'vendor-invoice', invoiceNumber: 'SRL/81', statementTotalPaise: 200_000 },
      { kind: 'vendor-payment', amountPaise: 200_000, statementTotalPaise: null },
    ],
    notInvoiced: { totalPaise: 40_000, lines: [{ testName: 'Vitamin B12' }] },
  });
  expect(await anjali.vendorOutlabStatement({ vendorId: OUTLAB, ...days })).toMatchObject({
    totalPaise: 200_000,
    unpricedCount: 1,
  });

  const { days: shown, apart, byCategory } = await anjali.dayBook(days);
  // The payment doesn't lower the result, because the cost of the tests and the difference already
  // did.
  expect(shown[0]?.lines.filter(({ kind }) => kind !== 'sale')).toMatchObject([
    { kind: 'outlab-cost', minusPaise: 200_000, details: 'Sahyadri Reference Laboratory · Tests sent out' },
    // The invoice is ₹100 higher than the cost of the tests that it covers.
    { kind: 'outlab-difference', minusPaise: 10_000 },
    { kind: 'vendor-payment', notInResultPaise: 200_000, minusPaise: 0 },
  ]);
  // The lab has overpaid this vendor, and that counts as 0 owed, not as a negative debt.
  expect(apart).toMatchObject({ paidToVendorsPaise: 200_000, vendorsOwedPaise: 0, vendorsUnbilledPaise: 40_000 });
  // The 200,000 for tests and the difference of 10,000 equal the invoice of 170,000 plus the
  // 40,000 not yet invoiced.
  expect(byCategory).toMatchObject([{ name: 'Outlab charges', kind: 'expense', amountPaise: 210_000 }]);

  expect(await anjali.outlabCosts(days)).toMatchObject({
    outlabs: [
      { testCount: 5, unpricedCount: 1, costPaise: 200_000, invoices: [{ amountPaise: 170_000, ourCostPaise: 200_000 }] },
    ],
  });
});

test('a vendor is added as an outlab, moves to another category, and keeps the fields that were not sent', async () => {
  // Relies on the order of the categories, with the one for outlabs first and the one for
  // suppliers second.
  const [outlabs, supplier] = await anjali.vendorCategories();
  const vendor = { id: randomUUID(), name: 'Kuttanad Lab', phone: '0477 555 0166', note: null, retired: false };
  expect(await anjali.saveVendor({ ...vendor, email: 'lab@kuttanad.example' })).toEqual({
    id: vendor.id,
    name: vendor.name,
    phone: vendor.phone,
    retired: false,
  });
  const found = async () => (await anjali.vendors()).find(({ id }) => id === vendor.id);
  expect(await found()).toMatchObject({ categoryId: outlabs?.id, categoryKey: 'outlab', owedPaise: 0 });
  // The email isn't sent again, so it must come from the saved vendor. The move is allowed because
  // no test runs at this new vendor.
  await anjali.saveVendor({ ...vendor, categoryId: supplier?.id });
  expect(await found()).toMatchObject({ categoryName: 'Supplier', email: 'lab@kuttanad.example' });

  const category = { id: randomUUID(), name: 'Courier', voucherEntryCategoryId: demoId('expense', 'travel'), retired: false };
  expect(await anjali.saveVendorCategory(category)).toEqual({ ...category, key: null });
});

const vendor = { id: OUTLAB, name: 'Sahyadri', phone: null, note: null, retired: false };
/**
 * Has no name, so that each case below gives one. With the current name, "Outlab", the request
 * isn't a renaming, and the refusal must come from the other changed field.
 */
const outlabCategory = { id: demoId('vendor-category', 'outlab'), voucherEntryCategoryId: null, retired: false };
// The requests are functions because this table is built before `beforeAll` has set `lab` and
// `anjali`.
test.each<[string, () => Promise<unknown>]>([
  ['FORBIDDEN', async () => (await lab.desk.as('meera')).vendors()],
  ['NOT_FOUND', () => anjali.vendorTab(randomUUID(), days)],
  ['NOT_AN_OUTLAB', () => anjali.vendorOutlabStatement({ vendorId: SUPPLIER, ...days })],
  ['CATEGORY_NOT_FOUND', () => anjali.saveVendor({ ...vendor, categoryId: randomUUID() })],
  ['VENDOR_IN_USE_AS_OUTLAB', () => anjali.saveVendor({ ...vendor, categoryId: demoId('vendor-category', 'supplier') })],
  ['BUILT_IN_CATEGORY', () => anjali.saveVendorCategory({ ...outlabCategory, name: 'Far labs' })],
  ['BUILT_IN_CATEGORY', () => anjali.saveVendorCategory({ ...outlabCategory, name: 'Outlab', retired: true })],
  [
    'VOUCHER_ENTRY_CATEGORY_NOT_FOUND',
    () => anjali.saveVendorCategory({ ...outlabCategory, name: 'Outlab', voucherEntryCategoryId: demoId('income', 'scrap') }),
  ],
])('%s', async (code, request) => {
  const before = lab.server.lab.setup.invoicing;
  await expect(request()).rejects.toMatchObject({ code });
  // Compares the object itself, not its contents, because a successful save replaces `invoicing`
  // with a new object.
  expect(lab.server.lab.setup.invoicing).toBe(before);
});
