import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { SqliteSyncStore } from '../../../../src/core/repositories/sync-store.ts';
import { afterAMinute, draftOf, expectRefusal, openTestLab, type TestLab } from '../../test/lab.ts';
import { BINU, CATEGORIES, COUNTER, OTHER_COMPUTER, TESTS } from '../../test/small-lab.ts';

let lab: TestLab;

beforeEach(() => {
  lab = openTestLab();
});
afterEach(() => lab.close());

const count = (countedPaise: number, reason: string | null = null) =>
  lab.office.countCash(lab.as(), { countedPaise, reason, checkedById: null });
const expected = async () => (await lab.office.drawerNow(lab.as())).expectedPaise;

/** Places an invoice of ₹600 with one payment. */
async function invoicePaid(modeCode: string, amountPaise: number, ctx = lab.as()): Promise<string> {
  const patientPayments = [{ modeCode, amountPaise }];
  const draft = draftOf(await lab.register(), [TESTS.lipids], { patientPayments });
  return (await lab.place(draft, ctx)).patientInvoiceId;
}

const rent = { kind: 'expense', categoryId: CATEGORIES.rent, modeCode: 'cash', drawer: true, vendorId: null } as const;
const spend = (amountPaise: number, fields: { drawer?: boolean; note?: string } = {}) =>
  lab.office.recordEntry(lab.as(), {
    ...rent,
    labBusinessDay: '2025-03-10',
    payee: 'Landlord',
    amountPaise,
    note: null,
    ...fields,
  });

describe('a cash drawer', () => {
  test('should hold the cash taken on this computer less the cash paid out, until a count sets the amount', async () => {
    const invoice = await invoicePaid('cash', 50_000);
    await invoicePaid('upi', 60_000);
    await invoicePaid('cash', 60_000, { ...lab.as(), labComputerId: OTHER_COMPUTER });
    await lab.giveRefund.execute(lab.as(), { patientInvoiceId: invoice, modeCode: 'cash', amountPaise: 5000, reason: 'x' });
    await spend(2000);
    await spend(700, { drawer: false });
    await lab.office.removeCash(lab.as(), { amountPaise: 10_000, note: ' To the bank ' });
    expect(await expected()).toBe(33_000);

    lab.clock.tick();
    await expectRefusal(lab, 'REASON_REQUIRED', () => count(32_999, '  '));
    expect(await count(32_999, 'A coin rolled away')).toEqual({
      expectedPaise: 33_000,
      countedPaise: 32_999,
      differencePaise: -1,
    });
    expect(await lab.office.drawerNow(lab.as())).toMatchObject({
      expectedPaise: 32_999,
      events: [],
      lastCount: { countedPaise: 32_999, labComputerId: COUNTER },
    });
    expect(await count(32_999)).toMatchObject({ differencePaise: 0 });
  });

  test('may be expected to hold less than zero after a removal', async () => {
    await lab.office.removeCash(lab.as(), { amountPaise: 500, note: null });
    expect(await expected()).toBe(-500);
  });

  test('records cash that moved while a count was being saved as moved after the count', async () => {
    await count(0);
    lab.finance.uow = afterAMinute(lab, lab.finance.uow);
    await lab.office.removeCash(lab.as(), { amountPaise: 500, note: null });
    await spend(300);
    expect(await expected()).toBe(-800);
  });

  test.each([
    ['moves in the same millisecond as a count', 0],
    ['moves after a count, with the clock set back', -20 * 60_000],
  ])('expects all cash that %s, until the next count', async (_, ms) => {
    lab.clock.set('2025-03-11T00:10:00+05:30');
    await count(0);
    lab.clock.tick(ms);
    const invoice = await invoicePaid('cash', 10_000);
    await lab.takePayment.execute(lab.as(), { patientInvoiceId: invoice, modeCode: 'cash', amountPaise: 20_000 });
    await lab.giveRefund.execute(lab.as(), { patientInvoiceId: invoice, modeCode: 'cash', amountPaise: 5000, reason: 'x' });
    await lab.office.removeCash(lab.as(), { amountPaise: 1000, note: null });
    await spend(300);
    expect(await expected()).toBe(23_700);
    const cash = lab.store.tx.patientInvoices.events(invoice);
    expect(cash.map(({ labBusinessDay }) => labBusinessDay)).toEqual(['2025-03-11', '2025-03-11', '2025-03-11']);

    expect(await count(23_700)).toMatchObject({ differencePaise: 0 });
    expect(await expected()).toBe(23_700);
    await spend(700);
    expect(await expected()).toBe(23_000);
  });

  test('counts cash taken before the clock was set back in the next count, and only there', async () => {
    await invoicePaid('cash', 10_000);
    lab.clock.set('2025-03-10T00:10:00+05:30');
    expect(await expected()).toBe(10_000);
    expect(await count(10_000)).toMatchObject({ differencePaise: 0 });
    await spend(300);
    expect(await expected()).toBe(9700);
  });

  test('does not change the times of invoices and online payments', async () => {
    await count(0);
    lab.clock.tick(-60_000);
    const invoice = await invoicePaid('upi', 10_000);
    const at = lab.clock.now().toISOString();
    expect(lab.store.tx.patientInvoices.findPatientInvoice(invoice)).toMatchObject({ placedAt: at });
    expect(lab.store.tx.patientInvoices.events(invoice)).toMatchObject([{ occurredAt: at }]);
  });

  test('has a ledger that includes the first instant of its range', async () => {
    lab.clock.set('2025-03-10T23:59:59.999+05:30');
    await invoicePaid('cash', 10_000);
    lab.clock.set('2025-03-11T00:00:00+05:30');
    await count(9000, 'Short');
    await spend(1000, { note: 'March' });
    lab.clock.set('2025-03-11T09:00:00+05:30');
    await invoicePaid('cash', 20_000);

    const day = { from: '2025-03-11T00:00:00+05:30', to: '2025-03-11T23:59:59+05:30' };
    expect(await lab.office.drawerLedgerHere(lab.as(), day)).toMatchObject({
      broughtForwardPaise: 10_000,
      moves: [
        { kind: 'expense', amountPaise: 1000, details: 'Landlord · March' },
        { kind: 'payment', amountPaise: 20_000 },
      ],
      counts: [{ countedPaise: 9000, reason: 'Short' }],
    });
  });

  test.each([
    ['2025-05-09T03:30:00Z', '2025-11-09', true],
    ['2025-11-08T10:00:00Z', '2025-11-09', false],
    // Computers that joined before `set_up_at` existed have the time of a later sync there.
    ['2025-05-09T03:30:00Z', '2025-10-01', false],
  ])(
    'has a ledger if 8 November is noted as the joining, records from before %s were removed, and cash was counted on %s: %s',
    async (removed, countedOn, isComplete) => {
      const insert = lab.store.db.prepare('INSERT INTO local_state (key, value) VALUES (?, ?)');
      insert.run('set_up_at', '2025-11-08T09:00:00Z');
      insert.run('removed_before', removed);
      lab.clock.set(`${countedOn}T09:00:00+05:30`);
      await count(10_000, 'Float');
      const ledger = lab.office.drawerLedgerHere(lab.as(), { from: '2025-09-01T00:00:00Z', to: '2025-11-30T00:00:00Z' });
      if (isComplete) expect(await ledger).toMatchObject({ broughtForwardPaise: 0, counts: [{}] });
      else await expect(ledger).rejects.toMatchObject({ code: 'DRAWER_NOT_HELD' });
    },
  );

  test('has a ledger and a statement only for days whose records are all still on this computer', async () => {
    const countedOn = async (day: string) => {
      lab.clock.set(`${day}T09:00:00+05:30`);
      await count(10_000, 'Float');
    };
    await countedOn('2025-03-10');
    await countedOn('2025-03-11');
    await countedOn('2025-11-08');
    // The first count isn't sent yet, so it stays when the other records of its days are removed.
    lab.store.db.exec('DELETE FROM outbox WHERE seq > 1');
    lab.store.holding.removeOld(lab.clock.now());
    await countedOn('2025-12-01');
    const ledgerOf = (from: string, to: string) => lab.office.drawerLedgerHere(lab.as(), { from, to });
    for (const month of ['2025-03', '2025-04']) {
      const ledger = ledgerOf(`${month}-01T00:00:00Z`, `${month}-30T00:00:00Z`);
      await expect(ledger).rejects.toMatchObject({ code: 'DRAWER_NOT_HELD' });
    }
    expect(await ledgerOf('2025-12-01T00:00:00Z', '2025-12-31T00:00:00Z')).toMatchObject({ broughtForwardPaise: 10_000 });

    for (const statement of [lab.office.statementHere, lab.office.statementLab]) {
      const march = statement(lab.as(), { from: '2025-03-11T00:00:00Z', to: '2025-03-12T00:00:00Z' });
      await expect(march).rejects.toMatchObject({ code: 'DAYS_NOT_HELD' });
      await statement(lab.as(), { from: '2025-12-01T00:00:00Z', to: '2025-12-31T00:00:00Z' });
    }
  });

  test('a new computer has no records of old days, so it refuses a statement of the whole lab, but not of itself', async () => {
    const sync = new SqliteSyncStore(lab.store.db, lab.store.unitOfWork, lab.clock, '1.0.0');
    await sync.markSetUp('2025-11-08T09:00:00Z');
    const day = (date: string) => ({ from: `${date}T00:00:00Z`, to: `${date}T23:59:59Z` });
    await expect(lab.office.statementLab(lab.as(), day('2025-05-08'))).rejects.toMatchObject({ code: 'DAYS_NOT_HELD' });
    await lab.office.statementLab(lab.as(), day('2025-05-09'));
    await lab.office.statementHere(lab.as(), day('2025-05-08'));
    await lab.office.drawerLedgerHere(lab.as(), day('2025-05-08'));
  });

  test('sends each count and removal as stored, with the lab’s date, and starts a sync only for these', async () => {
    lab.clock.set('2025-03-11T00:10:00+05:30');
    const { id } = await lab.office.removeCash(lab.as(), { amountPaise: 500, note: ' ' });
    await count(0, 'Empty');
    await expected();
    expect(lab.syncs()).toBe(2);
    expect(lab.store.outbox.pending()).toMatchObject([
      {
        aggregateType: 'cash-drawer-removal',
        aggregateId: id,
        type: 'CashDrawerCashRemoved',
        payload: { amountPaise: 500, note: null, labBusinessDay: '2025-03-11' },
      },
      {
        aggregateType: 'cash-drawer-count',
        type: 'CashDrawerCounted',
        payload: { expectedPaise: -500, countedPaise: 0, reason: 'Empty', checkedById: null, labBusinessDay: '2025-03-11' },
      },
    ]);
  });
});

describe('a refusal writes nothing', () => {
  const range = { from: '2025-03-10T00:00:00Z', to: '2025-03-10T00:00:00Z' };

  test.each<[string, () => Promise<unknown>]>([
    ['AMOUNT', () => count(0.5)],
    ['NEGATIVE_COUNT', () => count(-1, 'Owed')],
    ['REASON_REQUIRED', () => count(1)],
    ['INVALID_INPUT', () => count(1, 'line\nbreak')],
    ['AMOUNT', () => lab.office.removeCash(lab.as(), { amountPaise: 0, note: null })],
    ['INVALID_INPUT', () => lab.office.removeCash(lab.as(), { amountPaise: 1, note: 'a\tb' })],
    ['FORBIDDEN', () => lab.office.removeCash(lab.as(BINU), { amountPaise: 0, note: null })],
    ['FORBIDDEN', () => lab.office.countCash(lab.as(BINU), { countedPaise: 0, reason: null, checkedById: null })],
    ['FORBIDDEN', () => lab.office.drawerNow(lab.as(BINU))],
    ['FORBIDDEN', () => lab.office.statementLab({ ...lab.as(), permissions: ['cash-drawers.count'] }, range)],
  ])('%s', (code, command) => expectRefusal(lab, code, command));

  test('on a computer that is no counter, which still has a statement', async () => {
    lab.close();
    lab = openTestLab({ invoicing: { invoiceCode: null } });
    await expectRefusal(lab, 'NOT_A_COUNTER', () => count(0.5));
    await expectRefusal(lab, 'NOT_A_COUNTER', expected);
    expect(await lab.office.isCounterComputer(lab.as())).toBe(false);
    expect(await lab.office.statementHere(lab.as(), range)).toMatchObject({ invoices: [] });
  });
});

test('a statement separates money received at invoicing from money collected later, for this computer and the whole lab', async () => {
  const invoice = await invoicePaid('cash', 10_000);
  await invoicePaid('upi', 60_000, { ...lab.as(), labComputerId: OTHER_COMPUTER });
  lab.clock.tick(1);
  await lab.takePayment.execute(lab.as(), { patientInvoiceId: invoice, modeCode: 'cash', amountPaise: 20_000 });
  const day = { from: '2025-03-10T00:00:00+05:30', to: '2025-03-10T23:59:59+05:30' };
  const here = {
    patientInvoiceCount: 1,
    cashAtInvoicingPaise: 10_000,
    onlineAtInvoicingPaise: 0,
    pendingCollected: { cashPaise: 20_000 },
    stillUnpaidPaise: 30_000,
    netCashPaise: 30_000,
  };
  expect(await lab.office.statementHere(lab.as(), day)).toMatchObject({ summary: here });
  expect(await lab.office.statementLab(lab.as(), day)).toMatchObject({
    summary: { ...here, patientInvoiceCount: 2, onlineAtInvoicingPaise: 60_000 },
  });
});
