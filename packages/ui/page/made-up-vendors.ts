// The made-up lab's vendors: an outlab, a supplier that was paid in advance, and a retired vendor that is still owed money.
import type { VendorBalance, VendorTab } from '@orvane/contracts';
import type { Answers } from './made-up-bridge.ts';
import { DAY_BOOK_ANSWERS, OFFICE_SETUP } from './made-up-day-book.ts';
import { idOf } from './made-up-lab.ts';

/**
 * The key "outlab" marks this category, while the supplier category below has no key.
 * `VENDOR_ANSWERS` lists the same id, 512.
 */
const OUTLAB = { categoryId: idOf(512), categoryName: 'Outlab', categoryKey: 'outlab' };
const SUPPLIER = { categoryId: idOf(511), categoryName: 'Reagents', categoryKey: null };

/**
 * A positive `owedPaise` is money the lab owes. The third vendor's -50,000 paise means that 500
 * rupees were paid in advance.
 */
export const VENDORS: VendorBalance[] = [
  {
    ...OUTLAB,
    id: idOf(601),
    name: 'Cochin Reference Laboratory',
    owedPaise: 1_050_000,
    contactPerson: 'Dr Latha Kurup',
    phone: '0484 255 0100',
    note: 'Courier at 6',
    lastInvoiceDay: '2026-11-02',
  },
  { ...SUPPLIER, id: idOf(602), name: 'Malabar Reagents', owedPaise: 490_000, lastInvoiceDay: '2026-11-05' },
  { ...SUPPLIER, id: idOf(603), name: 'Alappuzha Scientific and Surgical Instruments Trading Company', owedPaise: -50_000 },
  { ...SUPPLIER, id: idOf(604), name: 'Old Town Press', owedPaise: 120_000, retired: true },
];

/**
 * Takes its types from `VendorTab`, so a change in the contract shows up here. By default a line
 * is neither voided, late nor a reversal.
 */
const line = (
  number: number,
  kind: VendorTab['lines'][number]['kind'],
  amountPaise: number,
  change: Partial<VendorTab['lines'][number]> = {},
): VendorTab['lines'][number] => ({
  id: idOf(number),
  kind,
  day: '2026-11-02',
  amountPaise,
  note: null,
  voided: false,
  invoiceNumber: null,
  periodFrom: null,
  periodTo: null,
  late: false,
  reversal: false,
  ...change,
});

/**
 * The amounts must add up: 200,000 brought forward, plus the invoice of 1,050,000, minus the
 * payment of 200,000, gives the 1,050,000 owed. The voided 40,000 doesn't count, and neither do
 * the 45,000 not invoiced yet. The id, name and amount owed repeat the first row of `VENDORS`, so
 * change both together.
 */
export const VENDOR_TAB: VendorTab = {
  id: idOf(601),
  name: 'Cochin Reference Laboratory',
  owedPaise: 1_050_000,
  broughtForwardPaise: 200_000,
  lines: [
    line(611, 'vendor-opening-balance', 0),
    line(612, 'vendor-invoice', 1_050_000, {
      invoiceNumber: 'CRL/118',
      periodFrom: '2026-10-01',
      periodTo: '2026-10-31',
      statementTotalPaise: 1_000_000,
    }),
    line(613, 'vendor-invoice', 40_000, { voided: true, voidReason: 'Wrong vendor' }),
    line(614, 'vendor-payment', 200_000, { note: 'Bank transfer', day: '2026-11-06' }),
  ],
  notInvoiced: {
    totalPaise: 45_000,
    lines: [
      {
        labTestId: idOf(621),
        patientInvoiceNumber: 'R1-081126-1001-001',
        testName: 'Anti-nuclear antibody by immunofluorescence',
        patientInvoiceDay: '2026-11-08',
        costPaise: 45_000,
      },
    ],
  },
};

/**
 * Most answers are fixed values, and the functions only build a response from their arguments.
 * Nothing is stored, so a saved change doesn't alter `VENDORS` or `VENDOR_TAB`. The outlab
 * category is put before those of `OFFICE_SETUP`, and `?? []` covers a setup without categories.
 */
export const VENDOR_ANSWERS = {
  vendors: VENDORS,
  vendorCategories: [
    { id: idOf(512), name: 'Outlab', key: 'outlab', voucherEntryCategoryId: null, retired: false },
    ...(OFFICE_SETUP.vendorCategories ?? []),
  ],
  invoicingSetup: OFFICE_SETUP,
  moneyMonths: DAY_BOOK_ANSWERS.moneyMonths,
  vendorTab: VENDOR_TAB,
  // Returns the id of the first vendor, whichever vendor was saved.
  saveVendor: ({ name, phone, retired }) => ({ id: idOf(601), name, phone, retired }),
  recordVendorInvoice: { id: idOf(631) },
  setVendorOpeningBalance: { id: idOf(632) },
  voidEntry: { id: idOf(633) },
  vendorTestCosts: [
    {
      testId: idOf(641),
      shortCode: 'ANA',
      testName: 'Anti-nuclear antibody by immunofluorescence',
      costPaise: 45_000,
      fromDay: '2026-04-01',
      isDefault: true,
    },
    { testId: idOf(642), shortCode: 'HLA', testName: 'HLA-B27', costPaise: null, fromDay: null, isDefault: true },
  ],
  // Repeats the requested vendor id and dates, but the name and lines stay the same for any
  // request. The total is the 45,000 of the first line, whose invoice is cancelled. The second
  // line has no cost, so it adds nothing and is counted in `unpricedCount` instead. Both test ids
  // also appear in `vendorTestCosts`.
  vendorOutlabStatement: (vendorId, { from, to }) => ({
    vendorId,
    vendorName: 'Cochin Reference Laboratory',
    from,
    to,
    lines: [
      {
        labTestId: idOf(651),
        patientInvoiceId: idOf(1),
        patientInvoiceNumber: 'R1-081126-1001-001',
        patientInvoiceDay: '2026-11-08',
        patientName: 'Zara Varma',
        testId: idOf(641),
        testName: 'Anti-nuclear antibody by immunofluorescence',
        costPaise: 45_000,
        patientInvoiceCancelled: true,
      },
      {
        labTestId: idOf(652),
        patientInvoiceId: idOf(2),
        patientInvoiceNumber: 'R1-081126-1002-002',
        patientInvoiceDay: '2026-11-08',
        patientName: 'Anil Kurian',
        testId: idOf(642),
        testName: 'HLA-B27',
        costPaise: null,
        patientInvoiceCancelled: false,
      },
    ],
    totalPaise: 45_000,
    unpricedCount: 1,
  }),
} satisfies Answers;
