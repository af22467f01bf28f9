/*
 * Takes one lab with two counters from October to the start of December 2026, and checks closed
 * months, late records, drawer ledgers and refusals. The tests share the lab and its clock, so
 * they depend on their order: the first closes October, the refusals need November to be still
 * running, and the last closes November. The second counter doesn't sync its sale until October is
 * closed, which is what makes that sale late.
 */
import { randomUUID } from 'node:crypto';
import type { EntryInput } from '@orvane/application';
import { drawerLedgerRows, rangeInstants } from '@orvane/domain';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { addCounter, type DemoCounter, openCounter } from '../../test/counter.ts';
import { demoId } from '../demo/index.ts';

const OCTOBER = { from: '2026-10-01', to: '2026-10-31' };
const NOVEMBER = { from: '2026-11-01', to: '2026-11-30' };

let lab: DemoCounter;
/** A counter that doesn't sync for weeks. */
let away: Awaited<ReturnType<typeof addCounter>>;
let now = new Date('2026-10-30T10:00:00+05:30');
beforeAll(async () => {
  lab = await openCounter(now.toISOString());
  away = await addCounter(lab.server, 'B', { now: () => now });
});
afterAll(async () => {
  await away.close();
  await lab.close();
});

/**
 * Moves both clocks together. The second counter reads `now`, while the lab is told the time
 * separately, so setting just one would let them drift apart.
 */
function at(instant: string): void {
  now = new Date(instant);
  lab.at(instant);
}

/**
 * Builds a cash expense that isn't taken from the drawer. `fields` is spread last, so it can
 * override the defaults, as the drawer test does with `drawer: true`.
 */
const spent = (amountPaise: number, labBusinessDay: string, fields: Partial<EntryInput> = {}): EntryInput => ({
  kind: 'expense',
  labBusinessDay,
  categoryId: demoId('expense', 'tea'),
  payee: 'Jetty tea stall',
  amountPaise,
  modeCode: 'cash',
  drawer: false,
  note: null,
  vendorId: null,
  ...fields,
});

test('a month can be closed once it has ended, and later records for its days count on their arrival', async () => {
  const { anjali } = lab;
  const suresh = await lab.as('suresh');
  const patientId = await lab.register();
  const bloodCount = await lab.place(patientId, ['CBC'], [{ modeCode: 'cash', amountPaise: 35_000 }]);
  const tea = await lab.core.finance.recordEntry(suresh, spent(1000, '2026-10-30'));
  const slip = await lab.core.finance.recordEntry(suresh, spent(700, '2026-10-30'));
  await lab.core.finance.voidEntry(suresh, { target: 'voucher-entry', targetId: slip.id, reason: 'Typed twice' });
  // Once voided, this entry no longer decides the first month. Otherwise the list expected below
  // would start at 2016-10 instead of holding October 2026 alone.
  const longAgo = await lab.core.finance.recordEntry(suresh, spent(700, '2016-10-30'));
  await lab.core.finance.voidEntry(suresh, { target: 'voucher-entry', targetId: longAgo.id, reason: 'The wrong year' });
  await lab.sync();
  const lateSale = await away.place(await away.register(), ['FBS'], [{ modeCode: 'cash', amountPaise: 7000 }]);
  expect(await anjali.months()).toMatchObject([{ month: '2026-10', status: 'open' }]);
  await expect(anjali.closeMonth('2026-10')).rejects.toMatchObject({ code: 'MONTH_NOT_CLOSABLE' });

  at('2026-11-02T10:00:00+05:30');
  await lab.sync();
  const [october] = await anjali.months();
  expect(october).toMatchObject({ status: 'closable', warnings: { waitingDiscounts: 0, openFlags: 0 } });
  // Counter B hasn't synced since October ended. That is just a warning, so the month can still be
  // closed.
  expect(october?.warnings?.computersBehind.map(({ name }) => name)).toContain('Counter B');
  expect(await anjali.closeMonth('2026-10')).toMatchObject({ status: 'closed', closedByName: 'Anjali Varkala' });
  await expect(anjali.closeMonth('2026-10')).rejects.toMatchObject({ code: 'MONTH_NOT_CLOSABLE' });

  // The other counter syncs again, a forgotten expense is entered, the tea is voided, and an October invoice is cancelled.
  await away.sync();
  // October is closed when this arrives, so it counts on 2 November and keeps 31 October as the
  // day it belongs to.
  const power = await lab.core.finance.recordEntry(suresh, spent(2500, '2026-10-31', { categoryId: demoId('expense', 'power') }));
  // The tea already counts in closed October, so voiding it adds a reversing line in November and
  // leaves the old line alone.
  await lab.core.finance.voidEntry(suresh, { target: 'voucher-entry', targetId: tea.id, reason: 'Paid by someone else' });
  const forgotten = await lab.core.finance.recordEntry(suresh, spent(400, '2026-10-31'));
  // This expense counts in November, which is still open, so voiding it marks its one line as
  // voided and adds no reversal.
  await lab.core.finance.voidEntry(suresh, { target: 'voucher-entry', targetId: forgotten.id, reason: 'It was in there' });
  await lab.core.invoicing.cancel(await lab.as('anjali'), { patientInvoiceId: bloodCount, reason: 'Never collected' });
  await lab.sync();

  const frozen = await anjali.dayBook(OCTOBER);
  // The result is 35,000 for the blood count less 1000 for the tea. The slip of 700 was voided
  // before the month was closed, so it is listed but not counted. Nothing recorded later changes
  // these figures.
  expect(frozen).toMatchObject({ netPaise: 34_000, voided: [{ reason: 'Typed twice', minusPaise: 700 }] });
  // Other ids are allowed here, since the tea's reversal and the voided forgotten expense also
  // belong to October days but are listed in November.
  expect(frozen.countedElsewhere).toEqual(expect.arrayContaining([lateSale, power.id]));
  const late = { belongsDay: '2026-10-30' };
  const november = await anjali.dayBook(NOVEMBER);
  // The lines follow the server's log. The tea's reversal stays in the minus column as -1000,
  // because an expense isn't moved to the plus column when its sign changes.
  expect(november.days).toMatchObject([
    {
      day: '2026-11-02',
      lines: [
        { kind: 'sale', plusPaise: 7000, late, refs: [lateSale] },
        { kind: 'expense', minusPaise: 2500, late: { belongsDay: '2026-10-31' } },
        { kind: 'expense', minusPaise: -1000, late, refs: [tea.id] },
        // This cancellation belongs to November itself, though the invoice was sold in October.
        { kind: 'cancelled', minusPaise: 35_000, late: null },
      ],
    },
  ]);
  expect(november.voided).toMatchObject([{ reason: 'It was in there', late: { belongsDay: '2026-10-31' } }]);

  const closed = await anjali.closedMonth('2026-10');
  expect(closed).toMatchObject({ resultPaise: 34_000, lateVoided: [{ refs: [forgotten.id] }] });
  // The cancellation isn't among these, because its `late` is null.
  expect(closed.late.map(({ kind, day }) => [kind, day])).toEqual([
    ['sale', '2026-11-02'],
    ['expense', '2026-11-02'],
    ['expense', '2026-11-02'],
  ]);
  expect(closed.lateApart).toMatchObject([{ kind: 'payment', account: 'Drawer B', amountPaise: 7000, belongsDay: '2026-10-30' }]);
});

test('the drawer of a counter has the same lines on the server as on the counter', async () => {
  at('2026-11-03T09:00:00+05:30');
  const suresh = await lab.as('suresh');
  const { finance } = lab.core;
  await lab.place(await lab.register(), ['CBC'], [{ modeCode: 'cash', amountPaise: 35_000 }]);
  at('2026-11-03T10:00:00+05:30');
  await finance.recordEntry(suresh, spent(1800, '2026-11-03', { drawer: true, note: 'For the camp' }));
  at('2026-11-03T11:00:00+05:30');
  await finance.removeCash(suresh, { amountPaise: 20_000, note: 'To the bank' });
  at('2026-11-03T18:00:00+05:30');
  const { expectedPaise } = await finance.drawerNow(suresh);
  await finance.countCash(suresh, {
    countedPaise: expectedPaise - 200,
    reason: 'A note was torn',
    checkedById: demoId('staff', 'anjali'),
  });
  at('2026-11-03T19:00:00+05:30');
  // This sale puts a move after the count, so the comparison also covers how moves and counts are
  // ordered.
  await lab.place(await lab.register(), ['FBS'], [{ modeCode: 'cash', amountPaise: 7000 }]);
  await lab.sync();

  const { labComputerId, anjali } = lab;
  const range = rangeInstants({ from: '2026-11-03', to: '2026-11-03' }, 'Asia/Kolkata');
  const { counters, ...there } = await anjali.cashLedger({ labComputerId, ...range });
  const here = await finance.drawerLedgerHere(suresh, range);
  // Reduces each count to its counted amount before comparing. The other fields of its row, and
  // all other rows, are compared whole.
  const told = (rows: ReturnType<typeof drawerLedgerRows>) =>
    rows.map(row => ({ ...row, ...(row.kind === 'count' && { count: row.count.countedPaise }) }));
  expect(told(drawerLedgerRows(there))).toEqual(told(drawerLedgerRows(here)));
  expect(counters.map(({ code }) => code)).toEqual(['A', 'B']);
  expect(await anjali.cashLedger({ ...range })).toEqual({ broughtForwardPaise: 0, moves: [], counts: [], counters });

  expect(await anjali.cashMismatches(NOVEMBER)).toMatchObject([
    { labComputerInvoiceCode: 'A', countedBy: 'Suresh Vettath', checkedBy: 'Anjali Varkala', reason: 'A note was torn' },
  ]);
});

// The requests are wrapped in functions because this table is built before `beforeAll` has set
// `lab`. November is still running here, so there is no closing to show and it can't be closed
// yet. A random id matches no month and is refused with the same code.
test.each<[string, () => Promise<unknown>]>([
  ['FORBIDDEN', async () => (await lab.desk.as('meera')).dayBook(NOVEMBER)],
  ['FORBIDDEN', async () => (await lab.desk.as('meera')).cashMismatches(NOVEMBER)],
  ['NOT_FOUND', () => lab.anjali.closedMonth('2026-11')],
  ['MONTH_NOT_CLOSABLE', () => lab.anjali.closeMonth('2026-11')],
  ['MONTH_NOT_CLOSABLE', () => lab.anjali.closeMonth(randomUUID())],
  ['INVALID_REQUEST', () => lab.anjali.dayBook({ from: '2026-11-02', to: '2026-11-01' })],
])('%s', async (code, request) => {
  await expect(request()).rejects.toMatchObject({ code });
});

test('a vendor invoice voided after its month was closed still counts in that month, and shows the reason', async () => {
  const suresh = await lab.as('suresh');
  const vendorId = demoId('vendor', 'Malabar Reagents');
  const charge = { vendorId, labBusinessDay: '2026-11-03', amountPaise: 900, note: null };
  const { id: targetId } = await lab.core.finance.recordVendorInvoice(suresh, charge);
  await lab.sync();
  // November must have ended and October must already be closed, or November wouldn't be
  // `closable`.
  at('2026-12-01T10:00:00+05:30');
  await lab.anjali.closeMonth('2026-11');
  await lab.core.finance.voidEntry(suresh, { target: 'vendor-entry', targetId, reason: 'Typed twice' });
  await lab.sync();
  // The void came after the month was closed, so the line itself stays unvoided while the debt
  // still goes back to 0.
  expect(await lab.anjali.vendorTab(vendorId, NOVEMBER)).toMatchObject({
    owedPaise: 0,
    lines: [{ id: targetId, voided: false, voidReason: 'Typed twice' }],
  });
});
