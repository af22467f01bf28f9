// The cash drawer of the made-up lab: an evening with payments, a refund, and counts that did and didn't match.
import type { CollectionStatement } from '@orvane/contracts';
import type { Answers } from './made-up-bridge.ts';
import { at } from './made-up-invoices.ts';
import { idOf } from './made-up-lab.ts';
import { invoiceRow, STATEMENT } from './made-up-money.ts';

/**
 * Counts and removals refer to these two people by id, and `CASH_ANSWERS` returns the same list as
 * `staff`, so their names can be found.
 */
export const COUNTER_STAFF = [
  { id: idOf(204), name: 'Meera Chirakkal' },
  { id: idOf(206), name: 'Suresh Panicker' },
];

/**
 * The difference isn't stored; it follows from the two amounts.
 */
const count = (number: number, time: string, expectedPaise: number, countedPaise: number, reason: string | null = null) => ({
  id: idOf(number),
  labComputerId: idOf(900),
  at: at(time),
  expectedPaise,
  countedPaise,
  reason,
  countedBy: idOf(204),
  checkedBy: idOf(206),
});

/**
 * The expected amounts follow from the ledger below. By 13:00 it is 100,000 + 35,000 + 60,000 -
 * 10,000 = 185,000, which matches. The payment of 75,000 makes 260,000 by 18:30, but 255,000 is
 * counted. Change a movement and these must change too.
 */
const COUNTS = [count(801, '13:00', 185_000, 185_000), count(802, '18:30', 260_000, 255_000, 'A fifty was given as a hundred')];

/**
 * The amount is positive for each kind, so the kind alone tells whether cash came in or went out.
 */
const move = (
  kind: 'payment' | 'refund' | 'removal' | 'expense' | 'income',
  amountPaise: number,
  time: string,
  details: string | null = null,
) => ({ kind, amountPaise, at: at(time), details });

const DRAWER_LEDGER = {
  broughtForwardPaise: 100_000,
  moves: [
    move('payment', 35_000, '09:15'),
    move('payment', 60_000, '09:40'),
    move('refund', 10_000, '11:20'),
    move('payment', 75_000, '14:05'),
    move('payment', 20_000, '18:40'),
    move('expense', 20_000, '18:50', 'Ponnu Tea Stall · Tea and snacks for the evening shift, with two visitors from Alappuzha'),
    move('removal', 150_000, '19:10', 'To the bank'),
  ],
  counts: COUNTS,
};

/**
 * The totals are typed in, not added up, so they must be kept in step by hand. Cash at invoicing
 * is 210,000 less 70,000 on credit, or 140,000. Adding 75,000 collected later and taking off
 * 10,000 refunded and 20,000 spent gives the net cash of 185,000. The summary is spread separately
 * so that the fields not named here survive.
 */
const EVENING: CollectionStatement = {
  ...STATEMENT,
  invoices: [
    invoiceRow(1),
    invoiceRow(2, { clientName: 'Kuttanad Health Centre', credit: true, receivedPaise: 0 }),
    invoiceRow(3),
  ],
  pendingCollected: [
    {
      patientPaymentId: idOf(811),
      patientInvoiceId: idOf(4),
      number: 'R1-071126-1010-004',
      patientName: 'Anil Kurian',
      takenAt: at('14:05'),
      modeCode: 'cash',
      olderPatientInvoice: true,
      cashPaise: 75_000,
      digitalPaise: 0,
    },
  ],
  counts: COUNTS,
  removals: [
    { id: idOf(821), labComputerId: idOf(900), at: at('19:10'), amountPaise: 150_000, note: 'To the bank', removedBy: idOf(206) },
  ],
  summary: {
    ...STATEMENT.summary,
    patientInvoiceCount: 3,
    netPaise: 210_000,
    creditPaise: 70_000,
    cashAtInvoicingPaise: 140_000,
    pendingCollected: { cashPaise: 75_000, digitalPaise: 0, olderPatientInvoicesPaise: 75_000 },
    patientRefunds: { cashPaise: 10_000, digitalPaise: 0 },
    drawerExpensesPaise: 20_000,
    stillUnpaidPaise: 12_500,
    netCashPaise: 185_000,
  },
};

/**
 * The first is the computer on which the counts and the removal above were made.
 */
const COUNTERS = [
  { id: idOf(900), code: 'R1' },
  { id: idOf(901), code: 'R2' },
];

/**
 * The drawer goes on from what was last counted, not from what was expected: 255,000 + 20,000 -
 * 20,000 - 150,000 = 105,000.
 */
export const CASH_ANSWERS = {
  isCounter: true,
  drawer: { expectedPaise: 105_000, lastCount: COUNTS[1] ?? null, events: [] },
  drawerLedger: DRAWER_LEDGER,
  cashMismatches: [
    {
      id: idOf(840),
      labComputerInvoiceCode: 'R2',
      at: '2026-11-08T04:30:00.000Z',
      expectedPaise: 420_000,
      countedPaise: 415_000,
      reason: 'Wrong change',
      countedBy: 'Suresh Panicker',
      checkedBy: null,
    },
  ],
  cashLedger: { broughtForwardPaise: 0, moves: [], counts: [], counters: COUNTERS },
  staff: COUNTER_STAFF,
  statementHere: EVENING,
  // A count that falls short gives a negative difference: 100,000 counted gives -5,000. The
  // expected amount must equal that of `drawer` above, and a count doesn't change the drawer.
  countCash: ({ countedPaise }) => ({ expectedPaise: 105_000, countedPaise, differencePaise: countedPaise - 105_000 }),
  removeCash: { id: idOf(830) },
} satisfies Answers;
