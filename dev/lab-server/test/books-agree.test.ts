// Makes random events in a lab over some months, and checks that all reports, accounts and closed months agree about the money.
import { DomainError, sum } from '@orvane/domain';
import * as fc from 'fast-check';
import { expect, test } from 'vitest';
import { draftOf } from '../../../packages/application/test/lab.ts';
import {
  CATEGORIES,
  CHANNELS,
  CHECKUP,
  CHITRA,
  CLIENTS,
  SOURCES,
  TESTS,
  VENDORS,
} from '../../../packages/application/test/small-lab.ts';
import { monthOf } from '../src/books/closed-months.ts';
import { dayBookLines } from '../src/day-book/lines.ts';
import { daysOf } from '../src/day-book/months.ts';
import { dayBook } from '../src/day-book/report.ts';
import { expectAgreement, expectMoneyAccounted } from './agreement.ts';
import { type BookLab, openBookLab } from './book-lab.ts';

const HOUR = 3_600_000;
const reason = 'As it happens';

/**
 * Every act carries values for all fields, whatever its kind, and `perform` reads just the ones
 * that its kind needs. 'place' stands in the list twice so that it is drawn more often, because
 * payments, refunds, cancellations and moves need an invoice to work on.
 */
const acts = fc.record({
  what: fc.constantFrom(
    'place',
    'place',
    'place for a client',
    'pay',
    'refund',
    'cancel',
    'decide',
    'move',
    'spend',
    'earn',
    'pay a vendor',
    'charge',
    'void',
    'client pays',
    'opening',
    'void opening',
    'sync',
    'close',
  ),
  hours: fc.constantFrom(0, 1, 5, 24, 60),
  items: fc.subarray([TESTS.haemoglobin, TESTS.glucose, TESTS.lipids, TESTS.urine, CHECKUP], { minLength: 1 }),
  amountPaise: fc.integer({ min: 1, max: 9000 }),
  discountBp: fc.constantFrom(0, 500, 4000),
  /** Chooses one of the records made so far. */
  nth: fc.nat(),
  yes: fc.boolean(),
});
/**
 * Takes the type of one generated act out of the arbitrary, so a change to `acts` reaches
 * `perform` without a second definition.
 */
type Act = typeof acts extends fc.Arbitrary<infer One> ? One : never;

const HOSPITAL = { clientId: CLIENTS.hospital, patientInvoiceChannelId: CHANNELS.hospitals };

/** Opens a lab for several months of random events: commands at the counter, and entries that the office makes on the server. */
async function openLife() {
  // The lists below hold the ids of what has been made so far. An id is added only after its
  // command or write has succeeded, so a refused act leaves no id behind.
  const lab = openBookLab();
  const patientId = await lab.register();
  const invoices: string[] = [];
  const entries: string[] = [];
  const charges: string[] = [];
  const openings: string[] = [];
  // The next month to close. It starts with the month in which the lab opens and moves on by one
  // with each closing, so months are closed in order and none is skipped.
  let toClose = monthOf(lab.today());

  /** A day up to three weeks before today. */
  const earlier = (nth: number) => new Date(Date.parse(lab.today()) - (nth % 21) * 24 * HOUR).toISOString().slice(0, 10);
  // The remainder fits any random number to the current length of the list: with three ids, 7
  // picks index 1. An empty list gives no id, and the DomainError makes the test pass over the act
  // like any other refused event.
  const nthOf = (ids: string[], nth: number): string => {
    const found = ids[nth % ids.length];
    if (!found) throw new DomainError('NONE', 'There is none yet');
    return found;
  };

  async function perform({ what, items, amountPaise, discountBp, nth, yes }: Act): Promise<void> {
    const ctx = lab.as(CHITRA);
    const money = { modeCode: yes ? 'cash' : 'upi', amountPaise };
    // `yes` sets both the payment mode and `drawer`, so a cash entry is always marked as a drawer
    // entry and a UPI entry never is.
    const entry = { ...money, payee: 'Someone', note: null, drawer: yes, labBusinessDay: earlier(nth) };
    switch (what) {
      case 'place': {
        const discount = discountBp
          ? ({ kind: 'percent', basisPoints: discountBp, reasonCode: null, note: null } as const)
          : null;
        const { patientInvoiceId } = await lab.place(
          draftOf(patientId, items, { discount, patientPayments: yes ? [money] : [] }),
        );
        invoices.push(patientInvoiceId);
        return;
      }
      case 'place for a client':
        invoices.push((await lab.place(draftOf(patientId, items, HOSPITAL))).patientInvoiceId);
        return;
      case 'pay':
        await lab.takePayment.execute(ctx, { ...money, patientInvoiceId: nthOf(invoices, nth) });
        return;
      case 'refund':
        await lab.giveRefund.execute(ctx, { ...money, reason, patientInvoiceId: nthOf(invoices, nth) });
        return;
      case 'cancel':
        await lab.cancel.execute(ctx, { patientInvoiceId: nthOf(invoices, nth), reason });
        return;
      case 'decide': {
        // The books are read from the server's log, so this finds only invoices that a 'sync' has
        // already brought there. An invoice still waiting in the outbox can't be decided yet.
        const waiting = lab.books().patientInvoices.filter(invoice => invoice.money.discountStatus === 'pending');
        const patientInvoiceId = nthOf(
          waiting.map(({ id }) => id),
          nth,
        );
        const decision = yes ? 'approved' : 'refused';
        lab.write('PatientInvoiceDiscountDecided', { patientInvoiceId, decision, labBusinessDay: lab.today() });
        return;
      }
      case 'move': {
        const tests = lab.store.tx.lab.ordersOfPatientInvoice(nthOf(invoices, nth)).flatMap(order => order.tests);
        const glucose = tests.find(({ content }) => content.testId === TESTS.glucose)?.id ?? '';
        // The lab's rates give glucose a cost at the outside lab only, so the choice of source
        // matters for the cost of the test.
        await lab.move.execute(ctx, { labTestIds: [glucose], sourceId: yes ? SOURCES.outlab : SOURCES.bench });
        return;
      }
      case 'spend':
        entries.push(
          (await lab.office.recordEntry(ctx, { ...entry, kind: 'expense', categoryId: CATEGORIES.rent, vendorId: null })).id,
        );
        return;
      case 'earn':
        entries.push(
          (await lab.office.recordEntry(ctx, { ...entry, kind: 'income', categoryId: CATEGORIES.scrap, vendorId: null })).id,
        );
        return;
      case 'pay a vendor': {
        const paid = { ...entry, kind: 'expense', categoryId: CATEGORIES.vendors, vendorId: VENDORS.outlab } as const;
        entries.push((await lab.office.recordEntry(ctx, paid)).id);
        return;
      }
      case 'charge': {
        // The period can't run backwards: it starts 20 days before today, and `earlier` never goes
        // back further than that. With `nth` 41 the remainder is 20, and the period is a single
        // day.
        const period = yes ? { periodFrom: earlier(20), periodTo: earlier(nth) } : {};
        const vendorId = nth % 3 ? VENDORS.outlab : VENDORS.plumber;
        const charge = { vendorId, labBusinessDay: lab.today(), amountPaise, note: null };
        // Only the outside lab's charges can have a period or be marked as for tests. For example,
        // `nth` 10 gives a charge from the outside lab that is not for tests, and `nth` 9 gives
        // one from the plumber.
        const sent = vendorId === VENDORS.outlab ? { ...charge, ...period, forTests: nth % 5 > 0 } : charge;
        charges.push((await lab.office.recordVendorInvoice(ctx, sent)).id);
        return;
      }
      case 'void':
        // The id stays in its list after voiding, so a later act can try to void the same record
        // again.
        if (yes) await lab.office.voidEntry(ctx, { target: 'voucher-entry', targetId: nthOf(entries, nth), reason });
        else await lab.office.voidEntry(ctx, { target: 'vendor-entry', targetId: nthOf(charges, nth), reason });
        return;
      case 'client pays': {
        const id = lab.ids.next();
        const payment = { id, clientId: CLIENTS.hospital, amountPaise, modeCode: 'bank', paidOn: earlier(nth), note: null };
        // The payment's own id is also passed as the aggregate id. Without it, `write` would use
        // the id of the log entry.
        lab.write('ClientPaymentRecorded', payment, id);
        return;
      }
      case 'opening': {
        const id = lab.ids.next();
        lab.write('ClientOpeningBalanceSet', { id, clientId: CLIENTS.hospital, amountPaise, asOf: earlier(nth), note: null }, id);
        openings.push(id);
        return;
      }
      case 'void opening': {
        const openingId = nthOf(openings, nth);
        // `lab.write` adds to the log without any check, so taking the id out of the list is what
        // keeps an opening balance from being voided twice.
        openings.splice(openings.indexOf(openingId), 1);
        lab.write('ClientOpeningBalanceVoided', { openingId, reason, labBusinessDay: lab.today() });
        return;
      }
      case 'sync':
        lab.sync();
        return;
      case 'close':
        // Only a month that is over can be closed. Months are compared as text, which works
        // because the year comes first and the month has two digits.
        if (toClose >= monthOf(lab.today())) return;
        // Nothing is synced before closing. Work still in the outbox reaches the log after the
        // closing, and this is one way to get the late entries that `expectFrozen` looks at.
        lab.closeMonth(toClose);
        // Four days after the 28th is in the next month, however long this one is: 2025-02-28
        // leads to 2025-03-04, and 2025-03-28 to 2025-04-01.
        toClose = monthOf(new Date(Date.parse(`${toClose}-28`) + 4 * 24 * HOUR).toISOString());
    }
  }
  return { lab, perform };
}

/**
 * Checks that a closed month keeps its result. If late entries are added, and those for earlier months removed, the result must
 * be the same as if no month had ever been closed.
 */
function expectFrozen(lab: BookLab): void {
  const books = lab.books();
  // Reads the same log without its closings, to get the result that each month would have if
  // entries were never late.
  const neverClosed = lab.books('MonthClosed');
  // Keeps the late lines that are not voided, each with the month that counts it and the month it
  // belongs to.
  const late = dayBookLines(books).flatMap(({ day, late, voided, amountPaise }) =>
    late && voided === null ? [{ countedIn: monthOf(day), belongsTo: monthOf(late.belongsDay), amountPaise }] : [],
  );
  for (const { month, resultPaise } of books.records.closings) {
    // Calculating the month again from the full log must still give the result stored at its
    // closing.
    expect(dayBook(books, daysOf(month)).netPaise).toBe(resultPaise);
    const cameLater = late.filter(({ belongsTo }) => belongsTo === month);
    const ofEarlierMonths = late.filter(({ countedIn }) => countedIn === month);
    // For example, a month closed at 10,000 paise. Later, 500 came in for it and was counted in
    // another month, while 300 of its own result belongs to an earlier month. Without closings it
    // would show 10,000 + 500 - 300 = 10,200.
    const withItsOwn = resultPaise + paiseOf(cameLater) - paiseOf(ofEarlierMonths);
    expect(withItsOwn).toBe(dayBook(neverClosed, daysOf(month)).netPaise);
  }
}

const paiseOf = (lines: readonly { amountPaise: number }[]) => sum(lines, ({ amountPaise }) => amountPaise);

test('the books of any months agree with each other', async () => {
  await fc.assert(
    fc.asyncProperty(fc.array(acts, { minLength: 20, maxLength: 80 }), async life => {
      const { lab, perform } = await openLife();
      for (const act of life) {
        // The extra millisecond moves the clock even when an act has 0 hours, so no two acts
        // happen at the same instant.
        lab.clock.tick(act.hours * HOUR + 1);
        await perform(act).catch(error => {
          // A refused event must not have changed anything. If it did, the sums below won't agree.
          if (!(error instanceof DomainError)) throw error;
        });
      }
      // Brings in what is still in the outbox. Otherwise the books would lack the last events at
      // the counter.
      lab.sync();
      const books = lab.books();
      expectMoneyAccounted(books);
      expectFrozen(lab);
      // A full month, a range that cuts through two months, and a single day. The second range
      // also crosses 1 April, when the outside lab's rate for lipids changes.
      for (const days of [
        { from: '2025-03-01', to: '2025-03-31' },
        { from: '2025-03-10', to: '2025-04-12' },
        { from: lab.today(), to: lab.today() },
      ]) {
        expectAgreement(books, days);
      }
      lab.close();
    }),
    // The printed seed is enough to repeat a failure. Looking for a shorter example would take too long.
    { numRuns: 40, endOnFailure: true },
  );
});
