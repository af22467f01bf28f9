/*
 * Tests collectionStatement with small hand-made records, and then with random ones. The helpers
 * build records that fall on one computer and, unless a test says otherwise, inside one fixed time
 * range, so each test spells out only what matters to it. The first tests trace how a payment's
 * time, computer and mode decide where its money is counted, and how a cancellation moves it. The
 * random test then checks that the statements of the computers add up and that net cash equals
 * what the drawer should hold.
 */
import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import {
  collectionStatement,
  type EntryOfStatement,
  type InvoiceOfStatement,
  type PaymentOfStatement,
  type StatementInput,
} from './collection-statement.ts';
import { type DrawerMove, drawerExpected } from './drawer.ts';
import { isCash } from './money-records.ts';

/**
 * Gives a UTC time on one fixed day. The milliseconds let a test place a record just after an
 * invoice or just past the end of the range.
 */
const at = (hour: number, milliseconds = 0) => new Date(Date.UTC(2025, 2, 10, hour, 0, 0, milliseconds)).toISOString();

/** An invoice of 1000 with a discount of 100, a service charge of 50 and a tax of 45. */
const invoice = (id: string, placedAt: string, more: Partial<InvoiceOfStatement> = {}): InvoiceOfStatement => ({
  id,
  number: `${id}-001`,
  patientName: 'Asha',
  clientName: null,
  items: [{ name: 'Haemoglobin' }],
  grossPaise: 1000,
  discountPaise: 100,
  taxPaise: 45,
  totalPaise: 995,
  serviceChargePaise: 50,
  clientPays: false,
  staffName: 'Ravi',
  placedAt,
  labComputerId: 'here',
  cancellation: null,
  ...more,
});
/**
 * The id is built from the invoice and the amount, so two payments of the same amount for one
 * invoice would share an id. Fields in `more` replace the defaults.
 */
const payment = (
  patientInvoiceId: string,
  amountPaise: number,
  takenAt: string,
  more: Partial<PaymentOfStatement> = {},
): PaymentOfStatement => ({
  id: `${patientInvoiceId} ${amountPaise}`,
  patientInvoiceId,
  amountPaise,
  modeCode: 'cash',
  takenAt,
  labComputerId: 'here',
  ...more,
});
/**
 * By default, this is cash in the drawer at 12, which is inside the range. Setting `modeCode`
 * alone leaves `drawer` true, so a test of other money must set both.
 */
const entry = (kind: EntryOfStatement['kind'], amountPaise: number, more: Partial<EntryOfStatement> = {}): EntryOfStatement => ({
  kind,
  amountPaise,
  modeCode: 'cash',
  drawer: true,
  void: null,
  recordedAt: at(12),
  labComputerId: 'here',
  ...more,
});
const cancelledAt = (hour: number, labComputerId = 'here') => ({ at: at(hour), reason: 'Wrong patient', labComputerId });

/**
 * The range runs from 9 to 18, and both ends belong to it. The tests therefore use 8 for a time
 * before it and 19 for a time after it.
 */
const nothing: StatementInput = {
  from: at(9),
  to: at(18),
  labComputerId: 'here',
  patientInvoices: [],
  patientPayments: [],
  patientRefunds: [],
  entries: [],
  counts: [],
  removals: [],
};
const statement = (records: Partial<StatementInput>) => collectionStatement({ ...nothing, ...records });

describe('an invoice on the statement', () => {
  it('shows money received at invoicing, and lists later payments separately', () => {
    // 15:30 at +05:30 is 10:00 UTC, so the first payment has the same time as the invoice, though
    // the texts differ. The second comes one millisecond later, which is enough to count as a
    // later payment.
    const result = statement({
      patientInvoices: [invoice('A', '2025-03-10T15:30:00+05:30')],
      patientPayments: [payment('A', 400, at(10)), payment('A', 300, at(10, 1), { modeCode: 'upi' })],
    });
    // The total before the discount is 1000 + 50 + 45 = 1095, and 995 after it. Only the 400 paid
    // at invoicing is subtracted, so 595 is pending even though 300 more came in during the range.
    expect(result.invoices).toEqual([
      {
        patientInvoiceId: 'A',
        number: 'A-001',
        patientName: 'Asha',
        clientName: null,
        items: ['Haemoglobin'],
        totalPaise: 1095,
        discountPaise: 100,
        netPaise: 995,
        receivedPaise: 400,
        pendingPaise: 595,
        staffName: 'Ravi',
        placedAt: '2025-03-10T15:30:00+05:30',
        credit: false,
        cancelled: false,
      },
    ]);
    expect(result.pendingCollected).toMatchObject([
      { olderPatientInvoice: false, cashPaise: 0, digitalPaise: 300, number: 'A-001' },
    ]);
    // The pending amount stays at 595, as it was at invoicing, while the unpaid amount also
    // subtracts the later payment: 995 - 400 - 300 = 295.
    expect(result.summary).toMatchObject({
      patientInvoiceCount: 1,
      cashAtInvoicingPaise: 400,
      pendingMarkedPaise: 595,
      pendingCollected: { cashPaise: 0, digitalPaise: 300, olderPatientInvoicesPaise: 0 },
      stillUnpaidPaise: 295,
      onlineTotalPaise: 300,
      netCashPaise: 400,
    });
  });

  it('is not counted as billed once it is cancelled, but its cash is still counted in the drawer', () => {
    const patientInvoices = [invoice('A', at(10), { cancellation: cancelledAt(11) })];
    const patientPayments = [payment('A', 400, at(10)), payment('A', 300, at(10), { modeCode: 'upi' })];
    const result = statement({ patientInvoices, patientPayments });
    expect(result.invoices).toMatchObject([{ cancelled: true }]);
    expect(result.cancelled).toMatchObject([{ patientInvoiceId: 'A', netPaise: 995, reason: 'Wrong patient', at: at(11) }]);
    // The 400 in cash and 300 by UPI move from the amounts at invoicing to `cancelledPaid`. The
    // net cash and online totals keep them, because the money was still received.
    expect(result.summary).toMatchObject({
      patientInvoiceCount: 0,
      netPaise: 0,
      cashAtInvoicingPaise: 0,
      onlineAtInvoicingPaise: 0,
      cancelledPaid: { cashPaise: 400, digitalPaise: 300 },
      stillUnpaidPaise: 0,
      netCashPaise: 400,
      onlineTotalPaise: 300,
    });

    // This range ends at 10, before the cancellation at 11, so the same invoice still counts as
    // billed.
    const before = statement({ patientInvoices, patientPayments, to: at(10) });
    expect(before.cancelled).toEqual([]);
    expect(before.summary).toMatchObject({ patientInvoiceCount: 1, cashAtInvoicingPaise: 400 });
  });

  it('counts as credit when the client pays', () => {
    const result = statement({ patientInvoices: [invoice('A', at(10), { clientPays: true })] });
    expect(result.invoices).toMatchObject([{ credit: true, pendingPaise: 0 }]);
    expect(result.summary).toMatchObject({ creditPaise: 995, stillUnpaidPaise: 0, pendingMarkedPaise: 0 });
  });

  it('does not reduce what others owe when it is paid above its total', () => {
    const result = statement({
      patientInvoices: [invoice('A', at(10)), invoice('B', at(10)), invoice('C', at(8))],
      patientPayments: [payment('A', 1200, at(11)), payment('C', 40, at(11)), payment('C', 60, at(11), { modeCode: 'upi' })],
    });
    // A is overpaid by 205, but its unpaid amount stops at 0, so B's 995 remains whole. C was
    // placed at 8, before the range, so it adds nothing to the unpaid amount, and only its 40 + 60
    // counts as money for older invoices.
    expect(result.summary).toMatchObject({
      stillUnpaidPaise: 995,
      creditPaise: 0,
      pendingCollected: { cashPaise: 1240, digitalPaise: 60, olderPatientInvoicesPaise: 100 },
    });
  });

  it('from another computer appears only if this computer took money for it or cancelled it', () => {
    // A was made there but cancelled here, and B the other way round. C is older than the range,
    // and "lost" is a payment whose invoice isn't in the input.
    const result = statement({
      patientInvoices: [
        invoice('A', at(10), { labComputerId: 'there', cancellation: cancelledAt(12) }),
        invoice('B', at(10), { cancellation: cancelledAt(11, 'there') }),
        invoice('C', at(8)),
        invoice('D', at(10)),
      ],
      patientPayments: [
        payment('C', 100, at(11)),
        payment('lost', 50, at(10)),
        payment('D', 400, at(12), { labComputerId: 'there' }),
        payment('D', 90, at(19)),
      ],
    });
    // B stays in the invoice list, marked as cancelled, but its cancellation belongs to the other
    // computer's statement. The payment for "lost" comes before C's because the rows are sorted by
    // time, not by input order.
    expect(result.invoices.map(row => row.patientInvoiceId)).toEqual(['B', 'D']);
    expect(result.cancelled.map(row => row.patientInvoiceId)).toEqual(['A']);
    expect(result.pendingCollected).toMatchObject([
      { patientInvoiceId: 'lost', number: '', patientName: '', olderPatientInvoice: true },
      { patientInvoiceId: 'C', olderPatientInvoice: true, cashPaise: 100 },
    ]);
    // The unpaid amount is reduced by payments on other computers, but not by payments after the range.
    expect(result.summary).toMatchObject({ stillUnpaidPaise: 595, pendingCollected: { olderPatientInvoicesPaise: 150 } });
  });
});

it('cash refunds and drawer entries change the net cash, but voided entries and digital refunds do not', () => {
  const refund = { amountPaise: 20, modeCode: 'cash', givenAt: at(18), labComputerId: 'here' };
  // The entry of 1000 is left out although it was voided at 23, after the range. The last three
  // entries never touch the drawer.
  const { summary } = statement({
    patientRefunds: [refund, { ...refund, amountPaise: 7, modeCode: 'upi' }, { ...refund, givenAt: at(18, 1) }],
    entries: [
      entry('expense', 100),
      entry('income', 30),
      entry('expense', 1000, { void: { at: at(23) } }),
      entry('expense', 5, { drawer: false }),
      entry('expense', 6, { drawer: false, modeCode: 'upi' }),
      entry('income', 8, { drawer: false }),
    ],
  });
  // Net cash is 0 - 20 - 100 + 30 = -90. The refund at 18 counts, but the one a millisecond later
  // doesn't. Outside the drawer, only the cash expense of 5 is reported.
  expect(summary).toMatchObject({
    patientRefunds: { cashPaise: 20, digitalPaise: 7 },
    drawerExpensesPaise: 100,
    drawerIncomePaise: 30,
    outsideDrawerExpensesPaise: 5,
    onlineTotalPaise: 0,
    netCashPaise: -90,
  });
});

it('lists the counts and removals of this computer, including those at the first and last instant of the range', () => {
  const made = (id: string, when: string, labComputerId = 'here') => ({ id, at: when, labComputerId });
  // The records are out of order on purpose, so the expected result also proves that the rows are
  // sorted by time.
  const all = [
    made('last', at(18)),
    made('after', at(18, 1)),
    made('there', at(12), 'there'),
    made('first', at(9)),
    made('before', at(8)),
  ];
  const count = { expectedPaise: 0, countedPaise: 0, reason: null, countedBy: 'Ravi', checkedBy: null };
  const removal = { amountPaise: 500, note: null, removedBy: 'Ravi' };
  const { counts, removals } = statement({
    counts: all.map(one => ({ ...one, ...count })),
    removals: all.map(one => ({ ...one, ...removal })),
  });
  expect([counts, removals].map(rows => rows.map(({ id }) => id))).toEqual([
    ['first', 'last'],
    ['first', 'last'],
  ]);
});

it('agrees with the drawer, and the statements of all computers add up to that of the lab', async () => {
  // Only a few times are used, so that many payments have the same time as their invoice.
  const hour = fc.constantFrom(8, 10, 12, 19).map(value => at(value));
  const computer = fc.constantFrom('here', 'there');
  const money = {
    amountPaise: fc.integer({ min: 1, max: 1000 }),
    modeCode: fc.constantFrom('cash', 'upi'),
    labComputerId: computer,
  };
  // No invoice has the id "lost", so random payments also cover the case of a missing invoice.
  const invoiceId = fc.constantFrom('A', 'B', 'C', 'lost');
  const records = fc.record({
    patientInvoices: fc
      .tuple(hour, hour, hour, fc.option(fc.record({ at: hour, reason: fc.constant(null), labComputerId: computer })))
      .map(([a, b, c, cancellation]) => [
        invoice('A', a),
        invoice('B', b, { cancellation }),
        invoice('C', c, { labComputerId: 'there' }),
      ]),
    patientPayments: fc.array(fc.record({ id: fc.uuid(), patientInvoiceId: invoiceId, takenAt: hour, ...money })),
    patientRefunds: fc.array(fc.record({ givenAt: hour, ...money })),
    entries: fc
      .array(fc.record({ kind: fc.constantFrom('expense', 'income'), recordedAt: hour, ...money }))
      .map(entries => entries.map(one => ({ ...one, drawer: isCash(one.modeCode), void: null }))),
  });
  await fc.assert(
    fc.property(records, records => {
      // The computer's id is removed from the input for the first statement, which makes it cover
      // the whole lab.
      const [lab, here, there] = [undefined, 'here', 'there'].map(labComputerId => {
        const { labComputerId: _, ...whole } = nothing;
        return collectionStatement({ ...whole, ...records, ...(labComputerId && { labComputerId }) }).summary;
      });
      if (!lab || !here || !there) throw new Error('three statements');
      // The unpaid amounts add up too, because each invoice belongs to one computer, and its
      // statement subtracts payments from both.
      for (const key of ['netCashPaise', 'onlineTotalPaise', 'netPaise', 'stillUnpaidPaise', 'cashAtInvoicingPaise'] as const) {
        expect(here[key] + there[key], key).toBe(lab[key]);
      }

      // Turns the records into drawer moves and applies the statement's limits again: this
      // computer, cash only, both ends included. The times can be compared as text because `at`
      // writes them all in the same UTC format.
      const moves: Omit<DrawerMove, 'details'>[] = [
        ...records.patientPayments.map(one => ({ ...one, kind: 'payment' as const, at: one.takenAt })),
        ...records.patientRefunds.map(one => ({ ...one, kind: 'refund' as const, at: one.givenAt })),
        ...records.entries.map(one => ({ ...one, at: one.recordedAt })),
      ].filter(one => one.labComputerId === 'here' && isCash(one.modeCode) && one.at >= nothing.from && one.at <= nothing.to);
      expect(here.netCashPaise).toBe(drawerExpected(null, moves));
    }),
  );
});

it('is all zeros and empty lists when nothing happened', () => {
  const { summary, ...lists } = statement({});
  expect(Object.values(lists)).toEqual([[], [], [], [], []]);
  // Some figures are nested, such as the cash and digital parts of the refunds. They are flattened
  // so that none escapes the check for zero.
  const figures = Object.values(summary).flatMap(value => (typeof value === 'number' ? value : Object.values(value)));
  expect(new Set(figures)).toEqual(new Set([0]));
});
