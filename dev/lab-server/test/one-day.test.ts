// Tests every report of the lab's server on the events of one day at one counter.
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type DemoCounter, openCounter } from './counter.ts';

const YESTERDAY = '2026-11-07';
const TODAY = '2026-11-08';
const day = { from: TODAY, to: TODAY };
const reason = 'The patient could not stay';

let lab: DemoCounter;
// The tests share this one lab and only read from it, so all their figures come from the events
// below.
beforeAll(async () => {
  lab = await openCounter(`${YESTERDAY}T10:00:00+05:30`);
  const { core } = lab;
  const patientId = await lab.register();
  const cash = (amountPaise: number) => [{ modeCode: 'cash', amountPaise }];
  // Cancels an invoice and pays money back in cash, whatever the patient paid with. It is used
  // here for invoices paid in cash, with the full amount.
  const undo = async (patientInvoiceId: string, amountPaise: number) => {
    const anjali = await lab.as('anjali');
    await core.invoicing.cancel(anjali, { patientInvoiceId, reason });
    await core.invoicing.givePatientRefund(anjali, { patientInvoiceId, modeCode: 'cash', amountPaise, reason });
  };

  const bloodCount = await lab.place(patientId, ['CBC'], cash(35_000));
  lab.at(`${YESTERDAY}T18:00:00+05:30`);
  // The count matches the 35,000 taken, so today's drawer starts from that amount.
  await core.finance.countCash(await lab.as('anjali'), { countedPaise: 35_000, reason: null, checkedById: null });

  lab.at(`${TODAY}T09:00:00+05:30`);
  await lab.place(patientId, ['LFT'], cash(60_000));
  await lab.place(patientId, ['FBS'], [{ modeCode: 'card', amountPaise: 7000 }]);
  // Yesterday's invoice is cancelled today. This separates the reports that go by the day of sale
  // from those that go by the day of cancellation.
  await undo(bloodCount, 35_000);
  const haemoglobin = await lab.place(patientId, ['HB'], cash(8000));
  lab.at(`${TODAY}T09:30:00+05:30`);
  await undo(haemoglobin, 8000);
  // The server's reports see the counter's work only after this sync.
  await lab.sync();
});
afterAll(() => lab.close());

test('the statement counts valid invoices, and its cash is the money taken less refunds', async () => {
  const range = { from: `${TODAY}T00:00:00+05:30`, to: `${TODAY}T23:59:59.999+05:30` };
  const { summary, invoices } = await lab.anjali.collectionStatement(range);
  // Net is 60,000 + 7,000 from the two valid invoices. Net cash is 60,000 + 8,000 taken, less
  // 35,000 + 8,000 refunded, which leaves 25,000.
  expect(summary).toMatchObject({ netPaise: 67_000, netCashPaise: 25_000, onlineTotalPaise: 7000, patientInvoiceCount: 2 });
  expect(invoices.map(({ cancelled }) => cancelled)).toEqual([false, false, true]);
  // The counter's own offline statement must equal the server's statement of that counter.
  const { labComputerId } = lab;
  const here = await lab.core.finance.statementHere(await lab.as('anjali'), range);
  expect((await lab.anjali.collectionStatement({ ...range, labComputerId })).summary).toEqual(here.summary);
});

test('the expected cash in the drawer continues from the last count', async () => {
  const here = await lab.core.finance.drawerNow(await lab.as('anjali'));
  // 35,000 counted + 60,000 + 8,000 - 35,000 - 8,000 = 60,000. The card payment of 7,000 never
  // enters the drawer.
  expect(here.expectedPaise).toBe(60_000);
});

test('sales are reduced by the cancellations of today, and payments count on their own day', async () => {
  const { groups, total } = await lab.anjali.sales({ ...day, groupBy: 'none' });
  expect(groups[0]?.patientInvoiceIds).toHaveLength(3);
  // Here the invoice cancelled on the same day counts on both sides: sales of 75,000 less
  // cancellations of 43,000 give 32,000.
  expect(total).toMatchObject({
    netPaise: 32_000,
    collectedByMode: { cash: 68_000, card: 7000 },
    refundedPaise: 43_000,
    cancellationsPaise: 43_000,
  });
  const byDay = await lab.anjali.sales({ from: YESTERDAY, to: TODAY, groupBy: 'day' });
  // Yesterday keeps its 35,000 although that sale was cancelled later, because the cancellation
  // lowers today's figure.
  expect(byDay.groups.map(({ key, label, figures }) => [key, label, figures.netPaise])).toEqual([
    [YESTERDAY, '07-Nov-2026', 35_000],
    [TODAY, '08-Nov-2026', 32_000],
  ]);
});

test('the day book counts valid sales, and reverses the cancelled sale of yesterday', async () => {
  const { days, netPaise } = await lab.anjali.dayBook(day);
  // The 8,000 sold and cancelled today appears in neither line. Only yesterday's sale needs a
  // reversal, so 67,000 - 35,000 gives the same 32,000 as the sales report.
  expect(days[0]?.lines).toMatchObject([
    { kind: 'sale', details: 'Sales', plusPaise: 67_000, balancePaise: 67_000 },
    { kind: 'cancelled', minusPaise: 35_000, balancePaise: 32_000 },
  ]);
  expect(days[0]?.lines[0]?.refs).toHaveLength(3);
  expect(netPaise).toBe(32_000);
});
