// The made-up lab's day book, including entries that haven't been sent to the server.
import type { VoucherEntry } from '@orvane/application';
import type { ClosedMonth, DayBookLine, DayBookReport, MoneyMonth } from '@orvane/contracts';
import type { HeldInvoicingSetup } from '@orvane/requests';
import type { Answers } from './made-up-bridge.ts';
import { idOf } from './made-up-lab.ts';
import { invoiceRow, STATEMENT } from './made-up-money.ts';

/**
 * One signed amount fills two columns: -35_000 gives minus 35_000 and plus 0. An amount of 0 suits
 * payments that don't affect the result, with their sum in notInResultPaise. The running balance
 * isn't calculated here, so callers must supply it.
 */
export const line = (
  kind: DayBookLine['kind'],
  details: string,
  paise: number,
  change: Partial<DayBookLine> = {},
): DayBookLine => ({
  kind,
  plusPaise: Math.max(paise, 0),
  minusPaise: Math.max(-paise, 0),
  late: null,
  notInResultPaise: 0,
  details,
  refs: [],
  balancePaise: 0,
  ...change,
});

/**
 * An expense category by default. The key stays null except where an entry sets one, as the
 * vendors category does.
 */
const category = (number: number, name: string, change: object = {}) => ({
  id: idOf(number),
  kind: 'expense' as const,
  name,
  key: null,
  retired: false,
  ...change,
});
const mode = (code: string, name: string) => ({ code, name, hidden: false });
/**
 * The contact fields of a vendor, all empty, spread before the vendor's own values.
 */
const contact = { phone: null, email: null, address: null, gstin: null, contactPerson: null, note: null };

/**
 * The ids form a chain that must stay whole: vendor 521 belongs to vendor category 511, which
 * leads to voucher category 502. The office has one payment mode more than the counter, the bank
 * transfer.
 */
export const OFFICE_SETUP: HeldInvoicingSetup = {
  revision: 1,
  taxRateBp: 0,
  invoiceCode: 'R1',
  patientInvoiceChannels: [],
  clients: [],
  rates: [],
  patientInvoiceDoctors: [],
  tags: [],
  paymentModes: [mode('cash', 'Cash'), mode('upi', 'UPI')],
  officePaymentModes: [mode('cash', 'Cash'), mode('upi', 'UPI'), mode('bank', 'Bank transfer')],
  patientInvoiceDiscountReasons: [],
  voucherEntryCategories: [
    category(501, 'Tea and snacks'),
    category(502, 'Paid to vendors', { key: 'vendors' }),
    category(503, 'Rent received', { kind: 'income' }),
  ],
  vendorCategories: [{ id: idOf(511), name: 'Reagents', key: null, voucherEntryCategoryId: idOf(502), retired: false }],
  vendors: [{ ...contact, id: idOf(521), name: 'Malabar Reagents', categoryId: idOf(511), retired: false }],
};

/**
 * The minute comes from the number modulo 60, so 541 is recorded at 10:01 and 550 at 10:10.
 * Numbers from 540 to 599 therefore sort by time in the same order, while 600 starts again at
 * 10:00. The default is 35_000 paise in cash from the drawer.
 */
export const entry = (number: number, payee: string, change: Partial<VoucherEntry> = {}): VoucherEntry => ({
  id: idOf(number),
  kind: 'expense',
  labBusinessDay: '2026-11-08',
  recordedAt: `2026-11-08T10:${String(number % 60).padStart(2, '0')}:00.000Z`,
  labComputerId: idOf(900),
  categoryId: idOf(501),
  categoryName: 'Tea and snacks',
  payee,
  amountPaise: 35_000,
  modeCode: 'cash',
  drawer: true,
  note: null,
  vendorId: null,
  void: null,
  ...change,
});

/**
 * Entries 549 and 550 belong to October although they were recorded on 8 November. Entry 549 was
 * also voided on that later day, so the day it belongs to, the recording time and the time of
 * voiding can be told apart.
 */
export const ENTRIES = [
  entry(541, 'Ponnu Tea Stall'),
  entry(542, 'Alappuzha Stationers', { note: 'Printer paper', void: { reason: 'Typed twice', at: '2026-11-08T11:00:00.000Z' } }),
  entry(543, 'Kuttanad Electricals and General Repairs, Branch at the Old Bus Stand', { amountPaise: 123_450, drawer: false }),
  entry(549, 'Suresh Motors', {
    labBusinessDay: '2026-10-20',
    void: { reason: 'The owner paid for the bike himself', at: '2026-11-08T12:00:00.000Z' },
  }),
  entry(550, 'Kollam Gas', { labBusinessDay: '2026-10-12' }),
];

/**
 * The balances run on across the days: 845_000, unchanged by the vendor payment, then -205_000,
 * -170_000, -205_000 and -325_000. The totals follow from the same lines: 880_000 - 1_205_000 =
 * -325_000. Voided lines stay outside these sums. In the part kept apart, 880_000 - 12_500 unpaid
 * gives the 867_500 collected, so a changed line means changing several figures by hand.
 */
export const DAY_BOOK: DayBookReport = {
  days: [
    {
      day: '2026-11-07',
      lines: [
        line('sale', 'Sales paid by patients', 845_000, { refs: [idOf(1), idOf(2), idOf(9)], balancePaise: 845_000 }),
        line('vendor-payment', 'Malabar Reagents', 0, { notInResultPaise: 500_000, balancePaise: 845_000 }),
        line('vendor-invoice', 'Malabar Reagents · Invoice 118', -1_050_000, { balancePaise: -205_000 }),
      ],
    },
    {
      day: '2026-11-08',
      lines: [
        line('sale', 'Sales paid by patients', 35_000, { refs: [idOf(3)], balancePaise: -170_000 }),
        line('expense', 'Ponnu Tea Stall', -35_000, { refs: [idOf(541)], balancePaise: -205_000 }),
        line('expense', 'Suresh Motors · Courier bike', -120_000, {
          refs: [idOf(549)],
          late: { belongsDay: '2026-10-20' },
          balancePaise: -325_000,
        }),
      ],
    },
  ],
  plusPaise: 880_000,
  minusPaise: 1_205_000,
  netPaise: -325_000,
  byCategory: [
    { categoryId: idOf(503), name: 'Rent received', kind: 'income', amountPaise: 0 },
    { categoryId: idOf(501), name: 'Tea and snacks', kind: 'expense', amountPaise: 35_000 },
  ],
  sales: { patientPaysPaise: 880_000, clientPaysPaise: 0, taxPaise: 0 },
  voided: [
    {
      ...line('expense', 'Alappuzha Stationers', -20_000),
      day: '2026-11-07',
      reason: 'Paid from another lab’s drawer, by mistake',
    },
    {
      ...line('vendor-payment', 'Cochin Analyser Care', 0, { notInResultPaise: 40_000 }),
      day: '2026-11-08',
      reason: 'Paid twice',
    },
  ],
  apart: {
    patientUnpaidPaise: 12_500,
    clientsOwedPaise: 90_000,
    vendorsOwedPaise: 550_000,
    collectedOfSalesPaise: 867_500,
    paidToVendorsPaise: 500_000,
    vendorsUnbilledPaise: 0,
  },
  countedElsewhere: [],
  asOfSeq: '77',
};

/**
 * The status decides the closing time and the name together, so a month that isn't closed has null
 * for both. Values in change can still override them, as the warnings of a closable month do with
 * their null.
 */
export const month = (name: string, status: MoneyMonth['status'], change: Partial<MoneyMonth> = {}): MoneyMonth => ({
  month: name,
  status,
  closedAt: status === 'closed' ? '2026-11-02T19:00:00.000Z' : null,
  closedBy: null,
  closedByName: status === 'closed' ? 'Suresh Panicker' : null,
  warnings: null,
  ...change,
});

/**
 * The day of a late line is when it was entered, after the month closed, and belongsDay is the
 * September day it is about. The vendor payment of 50_000 appears in both late and lateApart with
 * the same days and refs, so the two must change together.
 */
export const CLOSED_SEPTEMBER: ClosedMonth = {
  month: '2026-09',
  closedAt: '2026-11-02T19:00:00.000Z',
  closedBy: idOf(206),
  closedByName: 'Suresh Panicker',
  accounts: [],
  resultPaise: 4_200_000,
  late: [
    { ...line('expense', 'Suresh Motors', -120_000, { late: { belongsDay: '2026-09-20' } }), day: '2026-11-04' },
    {
      ...line('vendor-payment', 'Malabar Reagents', 0, {
        notInResultPaise: 50_000,
        late: { belongsDay: '2026-09-28' },
        refs: [idOf(7)],
      }),
      day: '2026-11-05',
    },
  ],
  lateVoided: [
    { ...line('income', 'Rent', 99_000, { late: { belongsDay: '2026-09-01' } }), day: '2026-11-03', reason: 'Typed twice' },
  ],
  lateApart: [
    {
      kind: 'vendor-payment',
      day: '2026-11-05',
      belongsDay: '2026-09-28',
      details: 'Malabar Reagents',
      account: 'Bank',
      amountPaise: 50_000,
      reversal: false,
      refs: [idOf(7)],
    },
  ],
};

/**
 * Using satisfies checks the answers against the type and still keeps their exact shape for
 * importers. Nothing is stored here: after closeMonth or an entry is recorded, the lists that come
 * back are the same as before.
 */
export const DAY_BOOK_ANSWERS = {
  isCounter: true,
  invoicingSetup: OFFICE_SETUP,
  // Filters by the day an entry belongs to and not by when it was recorded. Asking for 2026-10-20
  // gives entry 549, and asking for 2026-11-08 gives 541, 542 and 543. A day without entries gives
  // an empty list.
  entriesForDay: day => ENTRIES.filter(({ labBusinessDay }) => labBusinessDay === day),
  dayBook: DAY_BOOK,
  moneyMonths: [
    month('2026-09', 'closed'),
    month('2026-10', 'closable', {
      warnings: {
        computersBehind: [{ id: idOf(901), name: 'Collection room', lastSyncedAt: null }],
        openFlags: 1,
        waitingDiscounts: 0,
      },
    }),
    month('2026-11', 'open'),
  ],
  closedMonth: CLOSED_SEPTEMBER,
  // Returns the requested month as closed, whatever its status is in moneyMonths, and leaves that
  // list unchanged.
  closeMonth: name => month(name, 'closed'),
  collectionStatement: { ...STATEMENT, invoices: [invoiceRow(1), invoiceRow(2, { cancelled: true })] },
  recordEntry: { id: idOf(560) },
  voidEntry: { id: idOf(561) },
  correctEntry: { voidId: idOf(562), id: idOf(563) },
} satisfies Answers;
