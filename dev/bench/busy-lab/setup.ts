// The setup of the made-up lab for benchmarks: four hundred tests with one to five parameters, and the settings for billing and
// reports.
import type { CatalogParameter, CatalogSnapshot, CatalogTest, InvoicingSetup, ReportSetup } from '@orvane/contracts';

const TESTS = 400;
/** The time within which each test should be finished, in minutes. */
export const SLO_MINUTES = 240;

/**
 * Builds an id in the form of a UUID from two numbers in hexadecimal: `id(7, 255)` is
 * `00000007-0000-4000-8000-0000000000ff`. The same numbers give the same id again, so one record
 * can refer to another without looking it up. Different `kind`s keep records with the same `n`
 * apart.
 */
export const id = (kind: number, n: number): string =>
  `${kind.toString(16).padStart(8, '0')}-0000-4000-8000-${n.toString(16).padStart(12, '0')}`;

export const LAB = id(1, 1);
export const COUNTER = id(2, 1);
export const CHANNEL = id(3, 1);
export const SOURCE = id(4, 1);
export const staff = (n: number) => id(5, n);

/**
 * The rules cover children up to 12 years (11 to 14.5), then women (12 to 15.5) and men (13 to
 * 16.5). The made-up result 13.4 lies within all three ranges. Rule ids depend on `order` alone:
 * the parameter with `order` 2 has rules 6 to 8 in any test.
 */
const parameter = (order: number): CatalogParameter => ({
  code: `P${order + 1}`,
  name: `Parameter ${order + 1}`,
  order,
  resultType: 'number',
  options: [],
  unit: 'g/dL',
  unitAssumed: false,
  method: 'Automated',
  methodAssumed: false,
  decimals: 1,
  referenceText: '12.0 to 15.5',
  referenceTextAssumed: false,
  formula: null,
  fixedNote: '',
  conditionalNotes: [],
  hidden: false,
  rules: [11, 12, 13].map((low, n) => ({
    id: id(6, order * 3 + n),
    sex: n === 0 ? null : n === 1 ? 'female' : 'male',
    ageFrom: n === 0 ? null : { value: 12, unit: 'years' },
    ageTo: n === 0 ? { value: 12, unit: 'years' } : null,
    low,
    high: low + 3.5,
    assumed: false,
    verified: true,
    verifiedAt: '2025-01-01T00:00:00.000Z',
    verifiedBy: staff(1),
  })),
});

/**
 * Price and number of parameters follow from `n`: test 3 costs 11,500 paise and has four
 * parameters.
 */
const test = (n: number): CatalogTest => ({
  id: id(7, n),
  masterCatalogTestId: null,
  masterVersion: null,
  pricePaise: 10_000 + n * 500,
  active: true,
  overridden: [],
  defaultSourceId: SOURCE,
  content: {
    name: `Test ${n}`,
    departmentCode: 'BIO',
    shortCode: `T${n}`,
    sampleType: 'Serum',
    sloMinutes: SLO_MINUTES,
    parameters: Array.from({ length: 1 + (n % 5) }, (_, order) => parameter(order)),
  },
});

export const catalog: CatalogSnapshot = {
  revision: '1',
  pendingCatalogTestUpdateReviews: 0,
  departments: [{ code: 'BIO', name: 'Biochemistry' }],
  tests: Array.from({ length: TESTS }, (_, n) => test(n)),
  packages: [],
};

/**
 * Without tax or a service charge, an invoice's total is just the sum of its prices. The visits in
 * `work.ts` are written on this assumption.
 */
export const invoicingSetup: InvoicingSetup = {
  revision: 1,
  taxRateBp: 0,
  invoiceCode: 'R1',
  patientInvoiceChannels: [{ id: CHANNEL, name: 'Walk-in', builtIn: true, hidden: false, serviceChargePaise: null }],
  clients: [],
  rates: [],
  patientInvoiceDoctors: [],
  tags: [],
  paymentModes: [{ code: 'cash', name: 'Cash', hidden: false }],
  patientInvoiceDiscountReasons: [],
};

/**
 * `waiting.ts` saves a copy with manual approval for its measurement, and saves this one again
 * when it closes.
 */
export const reportSetup: ReportSetup = {
  revision: '1',
  approvalMode: 'automatic',
  letterhead: null,
  headerAssetId: null,
  footerAssetId: null,
  departments: [],
  sources: [{ id: SOURCE, kind: 'in-house', name: 'Analyser', equipmentId: id(8, 1), vendorId: null, retired: false }],
};
