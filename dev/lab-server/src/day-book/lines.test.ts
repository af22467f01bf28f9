/*
 * Checks the amounts of day book lines for refunds, cancelled invoices and the invoices of an
 * outside lab. Each test opens its own lab and records through it. Then `told` syncs and reads the
 * day book for both days, so the tests don't depend on each other's records.
 */
import { expect, test } from 'vitest';
import { draftOf } from '../../../../packages/application/test/lab.ts';
import { CHITRA, TESTS, VENDORS } from '../../../../packages/application/test/small-lab.ts';
import { openBookLab } from '../../test/book-lab.ts';
import { dayBook } from './report.ts';

const FIRST = '2025-03-10';
const NEXT = '2025-03-11';
const reason = 'As it happened';

/** The day, kind and amount of each day book line on the two days. */
function told(lab: ReturnType<typeof openBookLab>) {
  lab.sync();
  const { days } = dayBook(lab.books(), { from: FIRST, to: NEXT });
  // Subtracting the columns gives back the signed amount, whichever column the line is shown in.
  return days.flatMap(({ day, lines }) => lines.map(({ kind, plusPaise, minusPaise }) => [day, kind, plusPaise - minusPaise]));
}

// Both cases come to zero: 12,600 - 5000 - 7600 for the next day, and 0 - 5000 + 5000 for the same
// day, where the sale drops to 0 but keeps its line.
test.each([
  [
    'the next day',
    NEXT,
    [
      [FIRST, 'sale', 12_600],
      [FIRST, 'refund', -5000],
      [NEXT, 'cancelled', -7600],
    ],
  ],
  [
    'on its own day',
    FIRST,
    [
      [FIRST, 'sale', 0],
      [FIRST, 'refund', -5000],
      [FIRST, 'cancelled', 5000],
    ],
  ],
])('if an invoice is cancelled %s, the refunds that reduced its sale are taken into account', async (_, day, lines) => {
  const lab = openBookLab();
  const ctx = lab.as(CHITRA);
  const paid = { modeCode: 'cash', amountPaise: 12_600 };
  const { patientInvoiceId } = await lab.place(draftOf(await lab.register(), [TESTS.urine], { patientPayments: [paid] }));
  await lab.giveRefund.execute(ctx, { ...paid, patientInvoiceId, amountPaise: 5000, reason });
  lab.clock.set(`${day}T12:00:00+05:30`);
  await lab.cancel.execute(ctx, { patientInvoiceId, reason });
  // This refund doesn't reduce sales any more, since the money already belongs to the patient.
  await lab.giveRefund.execute(ctx, { ...paid, patientInvoiceId, amountPaise: 7600, reason });
  expect(told(lab)).toEqual(lines);
  lab.close();
});

test('the second invoice of an outlab covers only tests that the first one did not', async () => {
  const lab = openBookLab();
  const ctx = lab.as(CHITRA);
  const patientId = await lab.register();
  const charge = async (amountPaise: number) => {
    // Both vendor invoices claim the same period, so the period alone can't tell which tests each
    // one covers.
    const period = { periodFrom: FIRST, periodTo: FIRST };
    await lab.office.recordVendorInvoice(ctx, {
      vendorId: VENDORS.outlab,
      labBusinessDay: FIRST,
      amountPaise,
      note: null,
      ...period,
    });
  };
  await lab.place(draftOf(patientId, [TESTS.lipids]));
  await charge(42_000);
  await lab.place(draftOf(patientId, [TESTS.lipids]));
  await charge(40_000);
  // Each order costs 41,000, so the differences are 41,000 - 42,000 = -1000 and 41,000 - 40,000 =
  // 1000. If the second invoice covered both orders, its difference would be 82,000 - 40,000 =
  // 42,000.
  expect(told(lab)).toEqual([
    [FIRST, 'sale', 126_000],
    [FIRST, 'outlab-cost', -82_000],
    [FIRST, 'outlab-difference', -1000],
    [FIRST, 'outlab-difference', 1000],
  ]);
  lab.close();
});
