// Checks with random payments, refunds and cancellations at two counters that drawers, statements and invoices show the same
// sums.
import { DomainError } from '@orvane/domain';
import * as fc from 'fast-check';
import { expect, test } from 'vitest';
import { GetPatientInvoice } from '../src/index.ts';
import { draftOf, openTestLab } from './lab.ts';
import { CATEGORIES, CHITRA, COUNTER, OTHER_COMPUTER, TESTS } from './small-lab.ts';

/**
 * Both counters work on the same store, so a command at one must not change the drawer of the
 * other.
 */
const COUNTERS = [COUNTER, OTHER_COMPUTER];
const TODAY = '2025-03-10';
/**
 * The offset is that of Asia/Kolkata, the lab's time zone, and the range ends at the last
 * millisecond of the day.
 */
const DAY = { from: `${TODAY}T00:00:00+05:30`, to: `${TODAY}T23:59:59.999+05:30` };
const reason = 'As it happens';

/**
 * Haemoglobin costs 15,000 paise before discount and tax, so an amount of up to 12,000 can be a
 * part payment or, after a large discount, more than is due.
 */
const acts = fc.record({
  what: fc.constantFrom('place', 'pay', 'refund', 'cancel', 'spend', 'take out', 'count'),
  counter: fc.constantFrom(...COUNTERS),
  modeCode: fc.constantFrom('cash', 'upi'),
  amountPaise: fc.integer({ min: 1, max: 12_000 }),
  discountBp: fc.integer({ min: 0, max: 5000 }),
  /** Selects one of the invoices placed so far. */
  nth: fc.nat(),
});
type Act = typeof acts extends fc.Arbitrary<infer One> ? One : never;

/**
 * Gives each random run a new database and empty notes, so no run depends on the one before. 1825
 * basis points of 15,000 paise is 2,737.5, so tax brings rounding into the sums.
 */
function openDay() {
  const lab = openTestLab({ invoicing: { taxRateBp: 1825 } });
  // `as` fills in `COUNTER`, so the computer's id must come after the spread to replace it. Chitra
  // has no limit for refunds.
  const at = (labComputerId: string) => ({ ...lab.as(CHITRA), labComputerId });
  const invoices: string[] = [];
  /** The sums that each drawer should show, counted independently of the application. */
  const notes = new Map(COUNTERS.map(counter => [counter, { drawer: 0, fromPatients: 0, spent: 0 }]));
  // Returns the object in the map itself, which `perform` then changes. The fallback only
  // satisfies the type, because both counters have an entry.
  const noteOf = (counter: string) => notes.get(counter) ?? { drawer: 0, fromPatients: 0, spent: 0 };

  // Each note changes only after its command has succeeded. A refused command throws first and
  // leaves the notes as they were.
  async function perform(patientId: string, { what, counter, modeCode, amountPaise, discountBp, nth }: Act): Promise<void> {
    const [ctx, note] = [at(counter), noteOf(counter)];
    // With three invoices, an `nth` of 7 selects index 1. With none, the remainder is NaN and the
    // id is an empty string.
    const money = { patientInvoiceId: invoices[nth % invoices.length] ?? '', modeCode, amountPaise };
    const took = (paise: number) => {
      if (modeCode !== 'cash') return;
      note.drawer += paise;
      note.fromPatients += paise;
    };
    switch (what) {
      case 'place': {
        const discount = { kind: 'percent', basisPoints: discountBp, reasonCode: null, note: null } as const;
        const fields = { discount, patientPayments: [{ modeCode, amountPaise }] };
        invoices.push((await lab.place(draftOf(patientId, [TESTS.haemoglobin], fields), ctx)).patientInvoiceId);
        return took(amountPaise);
      }
      case 'pay':
        await lab.takePayment.execute(ctx, money);
        return took(amountPaise);
      case 'refund':
        await lab.giveRefund.execute(ctx, { ...money, reason });
        return took(-amountPaise);
      // Cancelling moves no cash by itself. The drawer changes only when a refund is given.
      case 'cancel':
        await lab.cancel.execute(ctx, { ...money, reason });
        return;
      case 'spend': {
        const rent = { kind: 'expense', categoryId: CATEGORIES.rent, payee: 'Landlord', note: null, vendorId: null } as const;
        await lab.office.recordEntry(ctx, { ...rent, amountPaise, modeCode: 'cash', drawer: true, labBusinessDay: TODAY });
        note.drawer -= amountPaise;
        note.spent += amountPaise;
        return;
      }
      // Removed cash lowers the drawer but is not spending, so `spent` stays the same.
      case 'take out':
        await lab.office.removeCash(ctx, { amountPaise, note: null });
        note.drawer -= amountPaise;
        return;
      case 'count': {
        const count = { countedPaise: amountPaise, reason, checkedById: null };
        // The answer holds the sum expected before the count. If the note is 5,000 and 4,200 is
        // counted, 5,000 is expected here and 4,200 from then on.
        expect(await lab.office.countCash(ctx, count)).toMatchObject({ expectedPaise: note.drawer });
        note.drawer = amountPaise;
      }
    }
  }
  return { lab, at, invoices, noteOf, perform };
}

/** Ignores refused commands. If one of them changed something, the sums at the end would be wrong. */
function refused(error: unknown): void {
  // A failed `expect` inside `perform` is not a `DomainError`, so it still fails the test.
  if (!(error instanceof DomainError)) throw error;
}

test('all sums of a day agree, and everything is paid back if every invoice is cancelled', async () => {
  await fc.assert(
    fc.asyncProperty(fc.array(acts, { minLength: 5, maxLength: 30 }), async day => {
      const { lab, at, invoices, noteOf, perform } = openDay();
      const patientId = await lab.register();
      for (const act of day) {
        lab.clock.tick(1);
        await perform(patientId, act).catch(refused);
      }

      let spent = 0;
      for (const counter of COUNTERS) {
        const note = noteOf(counter);
        spent += note.spent;
        expect(await lab.office.drawerNow(at(counter))).toMatchObject({ expectedPaise: note.drawer });
        const { summary } = await lab.office.statementHere(at(counter), DAY);
        // With 10,000 taken in cash, 3,000 spent and 2,000 removed, the drawer holds 5,000 but net
        // cash is 7,000.
        expect(summary.netCashPaise).toBe(note.fromPatients - note.spent);
      }

      const invoice = new GetPatientInvoice(lab.store.unitOfWork);
      for (const patientInvoiceId of invoices) {
        await lab.cancel.execute(at(COUNTER), { patientInvoiceId, reason }).catch(refused);
        // Must be read after the cancellation, which can raise the refund that is due.
        const { refundDuePaise: amountPaise } = (await invoice.execute(lab.as(), patientInvoiceId)).state;
        if (amountPaise > 0)
          await lab.giveRefund.execute(at(COUNTER), { patientInvoiceId, modeCode: 'upi', amountPaise, reason });
      }
      const { summary } = await lab.office.statementLab(at(COUNTER), DAY);
      // Adding `spent` back leaves the patients' cash. If 10,000 was paid in cash and refunded by
      // UPI, both sides are 10,000.
      expect(summary.netCashPaise + spent + summary.onlineTotalPaise).toBe(summary.patientRefunds.digitalPaise);
      expect(summary).toMatchObject({ patientInvoiceCount: 0, netPaise: 0, stillUnpaidPaise: 0 });
      lab.close();
    }),
    { numRuns: 25 },
  );
});
