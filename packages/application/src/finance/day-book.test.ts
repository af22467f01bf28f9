import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { expectRefusal, openTestLab, type TestLab } from '../../test/lab.ts';
import { BINU, CATEGORIES, COUNTER, id, OTHER_COMPUTER, VENDORS } from '../../test/small-lab.ts';
import type { EntryInput } from './day-book.ts';

let lab: TestLab;

const TODAY = '2025-03-10';

beforeEach(() => {
  lab = openTestLab();
  // Shortly after midnight in the lab, where a new day has begun. In UTC it is still the day before.
  lab.clock.set(`${TODAY}T00:10:00+05:30`);
});
afterEach(() => lab.close());

const entry = (fields: Partial<EntryInput> = {}): EntryInput => ({
  kind: 'expense',
  labBusinessDay: TODAY,
  categoryId: CATEGORIES.rent,
  payee: 'Landlord',
  amountPaise: 10_000,
  modeCode: 'cash',
  drawer: true,
  note: null,
  vendorId: null,
  ...fields,
});

const record = async (fields?: Partial<EntryInput>, ctx = lab.as()) => (await lab.office.recordEntry(ctx, entry(fields))).id;
const voidIt = (targetId: string, reason = 'Typed twice', ctx = lab.as()) =>
  lab.office.voidEntry(ctx, { target: 'voucher-entry', targetId, reason });
const entries = () => lab.office.entriesForDay(lab.as(), TODAY);
const elsewhere = () => ({ ...lab.as(), labComputerId: OTHER_COMPUTER });

describe('an expense or income', () => {
  test('is stored with trimmed texts, and added to the outbox', async () => {
    const entryId = await record({ payee: ' Landlord ', note: ' ' });
    const stored = { payee: 'Landlord', note: null, drawer: true, amountPaise: 10_000, labBusinessDay: TODAY };
    expect(await entries()).toMatchObject([{ ...stored, id: entryId, categoryName: 'Rent', void: null, labComputerId: COUNTER }]);
    expect(lab.store.outbox.pending()).toMatchObject([
      { type: 'VoucherEntryRecorded', aggregateType: 'voucher-entry', aggregateId: entryId, payload: stored },
    ]);
  });

  test.each<[string, Partial<EntryInput>]>([
    ['paid by bank transfer, which the counter does not take', { modeCode: 'bank', drawer: false }],
    ['of an earlier day', { labBusinessDay: '2025-01-01' }],
    ['paid to a vendor', { categoryId: CATEGORIES.vendors, vendorId: VENDORS.plumber }],
    ['an income', { kind: 'income', categoryId: CATEGORIES.scrap }],
  ])('is accepted: %s', async (_, fields) => {
    await record(fields);
  });

  test.each<[string, Partial<EntryInput>]>([
    ['CATEGORY_NOT_FOUND', { categoryId: CATEGORIES.retired, modeCode: 'none' }],
    ['PAYMENT_MODE_NOT_FOUND', { modeCode: 'cheque', vendorId: id(9) }],
    ['VENDOR_NOT_FOUND', { vendorId: VENDORS.retired, payee: '' }],
    ['PAYEE_REQUIRED', { payee: ' ', amountPaise: 0 }],
    ['CATEGORY_KIND', { kind: 'income' }],
    ['VENDOR_REQUIRED', { categoryId: CATEGORIES.vendors }],
    ['VENDOR_NOT_ALLOWED', { kind: 'income', categoryId: CATEGORIES.scrap, vendorId: VENDORS.plumber }],
    ['AMOUNT', { amountPaise: 0 }],
    ['FUTURE_DAY', { labBusinessDay: '2025-03-11' }],
    ['DRAWER_NOT_CASH', { modeCode: 'upi' }],
    ['INVALID_INPUT', { payee: 'Land\tlord' }],
    ['INVALID_INPUT', { note: 'x'.repeat(501) }],
  ])('is refused with %s', (code, fields) => expectRefusal(lab, code, () => record(fields)));

  test('can use a drawer only on a counter computer', async () => {
    lab.close();
    lab = openTestLab({ invoicing: { invoiceCode: null } });
    await expectRefusal(lab, 'NOT_A_COUNTER', () => record());
    await record({ drawer: false });
  });
});

describe('a void', () => {
  test('keeps the entry, adds the reason, and is possible only once', async () => {
    const entryId = await record();
    const { id: voidId } = await voidIt(entryId, ' Typed twice ');
    expect(await entries()).toMatchObject([{ id: entryId, void: { reason: 'Typed twice' } }]);
    expect(lab.store.outbox.pending().at(-1)).toMatchObject({
      type: 'VoucherEntryVoided',
      aggregateType: 'voucher-entry-void',
      aggregateId: voidId,
      payload: { voucherEntryId: entryId, reason: 'Typed twice', labBusinessDay: TODAY },
    });
    await expectRefusal(lab, 'ALREADY_VOIDED', () => voidIt(entryId));
  });

  test("takes back another computer's entry unless it went through that computer's drawer", async () => {
    const [drawer, bank] = [await record({}, elsewhere()), await record({ drawer: false }, elsewhere())];
    await expectRefusal(lab, 'VOID_ELSEWHERE', () => voidIt(drawer));
    await voidIt(bank);
  });

  test('is refused without a reason, a target or the permission', async () => {
    const entryId = await record();
    await expectRefusal(lab, 'REASON_REQUIRED', () => voidIt(id(9), ' '));
    await expectRefusal(lab, 'TARGET_NOT_FOUND', () => voidIt(id(9)));
    await expectRefusal(lab, 'INVALID_INPUT', () => voidIt(entryId, 'a\tb'));
    await expectRefusal(lab, 'FORBIDDEN', () => voidIt(entryId, '', { ...lab.as(), permissions: [] }));
  });
});

describe('a correction', () => {
  const correct = (targetId: string, fields: Partial<EntryInput>, reason = 'Wrong amount') =>
    lab.office.correctEntry(lab.as(), { targetId, reason, replacement: entry(fields) });

  const expected = async () => (await lab.office.drawerNow(lab.as())).expectedPaise;
  const countedYesterday = async () => {
    await lab.office.countCash(lab.as(), { countedPaise: 500_000, reason: 'First', checkedById: null });
    lab.clock.set('2025-03-11T09:00:00+05:30');
  };

  test('voids the entry and records the new one, in one unit', async () => {
    const entryId = await record();
    const { voidId, id: newId } = await correct(entryId, { amountPaise: 9000 });
    expect(await entries()).toMatchObject([
      { id: entryId, void: { reason: 'Wrong amount' } },
      { id: newId, amountPaise: 9000, void: null },
    ]);
    expect(lab.store.outbox.pending().slice(1)).toMatchObject([{ aggregateId: voidId }, { aggregateId: newId }]);
    expect(lab.store.db.prepare('SELECT count(DISTINCT unit_id) AS units FROM outbox').get()).toEqual({ units: 2 });
    expect(await expected()).toBe(-9000);
  });

  test.each([
    ['cash that the count found missing is not subtracted again', {}],
    ['an entry later marked as paid from the drawer is not subtracted again', { was: { drawer: false } }],
    ['an entry no longer marked as paid from the drawer adds nothing', { becomes: { drawer: false } }],
  ])('after a count: %s', async (_, { was = {}, becomes = {} }: { was?: object; becomes?: object }) => {
    const entryId = await record(was);
    const madeAt = lab.clock.now().toISOString();
    await countedYesterday();
    const { id: newId } = await correct(entryId, { payee: 'Landlady', ...becomes });
    expect(await expected()).toBe(500_000);
    expect(lab.store.outbox.pending().slice(-2)).toMatchObject([
      { type: 'VoucherEntryVoided', occurredAt: lab.clock.now().toISOString() },
      { aggregateId: newId, occurredAt: madeAt },
    ]);
  });

  test('cannot take counted cash out of the drawer again, by a later day or by a change to the bank and back', async () => {
    const entryId = await record();
    await countedYesterday();
    const today = { labBusinessDay: '2025-03-11' };
    await expectRefusal(lab, 'COUNTED_SINCE', () => correct(entryId, today));
    await expectRefusal(lab, 'COUNTED_SINCE', () => correct(entryId, { ...today, drawer: false }));
    const { id: outside } = await correct(entryId, { drawer: false });
    await expectRefusal(lab, 'COUNTED_SINCE', () => correct(outside, today));
    await correct(outside, {});
    expect(await expected()).toBe(500_000);
  });

  test('may keep a vendor retired since, but cannot choose another retired one', async () => {
    const vendors = { categoryId: CATEGORIES.vendors, drawer: false };
    const entryId = await record({ ...vendors, vendorId: VENDORS.plumber });
    lab.finance.setup = {
      current: async () => {
        const held = await lab.counter.setup.current();
        return held && { ...held, vendors: held.vendors?.map(vendor => ({ ...vendor, retired: true })) };
      },
    };
    await expectRefusal(lab, 'VENDOR_NOT_FOUND', () => correct(entryId, { ...vendors, vendorId: VENDORS.outlab }));
    await correct(entryId, { ...vendors, vendorId: VENDORS.plumber });
  });

  test('changes nothing if the new entry or the void is refused', async () => {
    const entryId = await record();
    await expectRefusal(lab, 'PAYEE_REQUIRED', () => correct(id(9), { payee: '' }, ''));
    await expectRefusal(lab, 'REASON_REQUIRED', () => correct(entryId, {}, ''));
    await expectRefusal(lab, 'TARGET_NOT_FOUND', () => correct(id(9), {}));
  });
});

describe("a vendor's account", () => {
  const charge = (fields: Partial<Parameters<TestLab['office']['recordVendorInvoice']>[1]> = {}) =>
    lab.office.recordVendorInvoice(lab.as(), {
      vendorId: VENDORS.outlab,
      labBusinessDay: TODAY,
      amountPaise: 50_000,
      note: null,
      ...fields,
    });
  const opening = (amountPaise: number, ctx = lab.as()) =>
    lab.office.setVendorOpeningBalance(ctx, { vendorId: VENDORS.plumber, asOf: '2024-12-31', amountPaise, note: ' ' });

  test('sends a charge without its empty fields', async () => {
    await charge({ invoiceNumber: ' F-1 ', periodFrom: '2025-02-01', periodTo: '2025-02-01', voucherEntryCategoryId: null });
    await charge({ invoiceNumber: ' ', vendorId: VENDORS.uncategorised, forTests: false });
    await charge({ voucherEntryCategoryId: CATEGORIES.rent });
    const base = { labBusinessDay: TODAY, amountPaise: 50_000, note: null };
    expect(lab.store.outbox.pending().map(({ type, payload }) => [type, payload])).toEqual([
      [
        'VendorInvoiceReceived',
        { ...base, vendorId: VENDORS.outlab, invoiceNumber: 'F-1', periodFrom: '2025-02-01', periodTo: '2025-02-01' },
      ],
      ['VendorInvoiceReceived', { ...base, vendorId: VENDORS.uncategorised, forTests: false }],
      ['VendorInvoiceReceived', { ...base, vendorId: VENDORS.outlab, voucherEntryCategoryId: CATEGORIES.rent }],
    ]);
  });

  test.each<[string, Parameters<typeof charge>[0]]>([
    ['VENDOR_NOT_FOUND', { vendorId: VENDORS.retired, amountPaise: 0 }],
    ['AMOUNT', { amountPaise: 0, periodFrom: TODAY }],
    ['PERIOD_INVALID', { periodFrom: TODAY }],
    ['PERIOD_INVALID', { periodFrom: TODAY, periodTo: '2025-03-09' }],
    ['NOT_AN_OUTLAB', { vendorId: VENDORS.plumber, periodFrom: TODAY, periodTo: TODAY }],
    ['CATEGORY_NOT_FOUND', { voucherEntryCategoryId: CATEGORIES.scrap, labBusinessDay: '2025-03-09' }],
    ['CATEGORY_NOT_FOUND', { voucherEntryCategoryId: CATEGORIES.retired }],
    ['LAB_BUSINESS_DAY_MISMATCH', { labBusinessDay: '2025-03-09' }],
    ['INVALID_INPUT', { invoiceNumber: 'x'.repeat(61) }],
  ])('refuses a charge with %s', (code, fields) => expectRefusal(lab, code, () => charge(fields)));

  test("leaves it to the lab's server whether a vendor of an unknown category is an outlab", async () => {
    lab.close();
    lab = openTestLab({ invoicing: { vendorCategories: [] } });
    await charge({ vendorId: VENDORS.plumber, periodFrom: TODAY, periodTo: TODAY });
  });

  test('starts with an opening balance, which only users who may change the lab’s settings can void before it is sent', async () => {
    await expectRefusal(lab, 'AMOUNT', () => opening(-1));
    await expectRefusal(lab, 'FORBIDDEN', () => opening(0, lab.as(BINU)));
    const { id: openingId } = await opening(0);
    const undo = (targetId: string) =>
      lab.office.voidEntry(lab.as(BINU), { target: 'vendor-entry', targetId, reason: 'Wrong vendor' });
    await expectRefusal(lab, 'FORBIDDEN', () => undo(openingId));
    // An opening balance that was already sent isn't on this computer any more, so the lab's server checks its void.
    await undo(id(9));
    expect(lab.store.outbox.pending().at(-1)).toMatchObject({ type: 'VendorEntryVoided', payload: { vendorEntryId: id(9) } });
  });
});
