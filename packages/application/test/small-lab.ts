// The setup of a small lab for automated tests: its laboratory tests, prices, clients and staff.
import type {
  CatalogParameter,
  CatalogSnapshot,
  CatalogTest,
  CatalogTestContent,
  Directory,
  InvoicingSetup,
  LabRule,
  ReportSetup,
} from '@orvane/contracts';

/** Creates a readable id: `id(7)` ends in 7. */
export const id = (n: number): string => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`;

/**
 * Numbers are grouped by kind, and each may be used only once in this file. Keep new ones at
 * 1,000,000 or below, because `idsInARow` in `lab.ts` starts just above that.
 */
export const LAB = id(1);
/**
 * Nothing in the setup below refers to this lab.
 */
export const OTHER_LAB = id(2);
/** The front desk's computer. It has a cash drawer, and its invoice numbers begin with C1. */
export const COUNTER = id(11);
/**
 * A second computer in the same lab. `as` in `lab.ts` always fills in `COUNTER`, so a test must
 * replace `labComputerId` to act here.
 */
export const OTHER_COMPUTER = id(12);

/**
 * The ids of staff members. `directory` below holds their permissions, and their limits for discounts and refunds. A missing
 * limit means 0, and null means no limit.
 */
export const ASHA = id(21);
/**
 * Has a single permission, for voucher entries, and neither limit.
 */
export const BINU = id(22);
/**
 * Has the same permissions as Asha. She is also the signatory of reports and the verifier of every
 * reference rule.
 */
export const CHITRA = id(23);

/**
 * The key `outlab` also occurs in `VENDORS` and `VENDOR_CATEGORIES`, with a different id in each.
 * `reportSetup` links this source to the vendor.
 */
export const SOURCES = { analyser: id(31), bench: id(32), outlab: id(33), retired: id(34) };

/** The first four tests cost ₹150, ₹80, ₹600 and ₹120, in this order. `old` is no longer sold. */
export const TESTS = { haemoglobin: id(101), glucose: id(102), lipids: id(103), urine: id(104), old: id(105) };
/** A package of two tests, haemoglobin and glucose, for ₹200. */
export const CHECKUP = id(111);

/**
 * All clients below belong to `hospitals`, which also has a service charge of ₹50. `draftOf` uses
 * `walkIn` with no client.
 */
export const CHANNELS = { walkIn: id(201), hospitals: id(202), hidden: id(203) };
/** The hospital pays for its patients. The clinic's patients pay their own bills. */
export const CLIENTS = { hospital: id(211), clinic: id(212), hidden: id(213) };
/**
 * The only doctor in the setup, and a hidden one. A test that needs a visible doctor must pass its
 * own list.
 */
export const DOCTOR = id(221);

/**
 * `scrap` is the only income category. The others are for expenses.
 */
export const CATEGORIES = { rent: id(301), vendors: id(302), scrap: id(303), retired: id(304) };
/**
 * `uncategorised` has no `categoryId` field at all, while `retired` still has the category of
 * outlabs.
 */
export const VENDORS = { outlab: id(311), plumber: id(312), retired: id(313), uncategorised: id(314) };
const VENDOR_CATEGORIES = { outlab: id(321), repairs: id(322) };

/**
 * Ends one cholesterol rule and begins the next, so the two meet at 18 years without a gap: the
 * upper limit is 170 before and 200 after.
 */
const GROWN = { value: 18, unit: 'years' } as const;

/**
 * Only the fields that matter need to be given: `rule(903, { low: 70, high: 100 })` leaves sex and
 * age null. The number becomes the rule's id, so it must not repeat.
 */
function rule(n: number, fields: Partial<LabRule>): LabRule {
  // `fields` comes last and replaces any default, even with an explicit undefined.
  return {
    id: id(n),
    sex: null,
    ageFrom: null,
    ageTo: null,
    low: null,
    high: null,
    assumed: false,
    verified: true,
    verifiedAt: '2025-01-01T00:00:00.000Z',
    verifiedBy: CHITRA,
    ...fields,
  };
}

/**
 * The defaults describe a number in mg/dL. A parameter of another type must also replace the unit,
 * as Protein does with an empty one.
 */
function parameter(code: string, name: string, fields: Partial<CatalogParameter> = {}): CatalogParameter {
  return {
    code,
    name,
    order: 0,
    resultType: 'number',
    options: [],
    unit: 'mg/dL',
    unitAssumed: false,
    method: '',
    methodAssumed: false,
    decimals: null,
    referenceText: '',
    referenceTextAssumed: false,
    formula: null,
    fixedNote: '',
    conditionalNotes: [],
    hidden: false,
    rules: [],
    ...fields,
  };
}

/**
 * `name` is the one part of the content without a default, so the type demands it.
 */
function test(testId: string, pricePaise: number, content: Partial<CatalogTestContent> & { name: string }): CatalogTest {
  // `content` can't reach the outer fields. That is why the old test is made inactive by spreading
  // the result and replacing `active`.
  return {
    id: testId,
    masterCatalogTestId: null,
    masterVersion: null,
    pricePaise,
    active: true,
    overridden: [],
    defaultSourceId: SOURCES.analyser,
    content: { departmentCode: 'BIO', shortCode: '', sampleType: 'Serum', sloMinutes: null, parameters: [], ...content },
  };
}

/**
 * Each lab opened without its own catalog gets this same object, so a test should change a copy.
 * The package costs ₹30 less than its two tests, which cost ₹230 together. For LDL, a TC of 200,
 * HDL of 50 and TG of 150 give 200 - 50 - 30 = 120. The spaces around the sample type of the urine
 * test are part of the data.
 */
export const catalog: CatalogSnapshot = {
  revision: 'catalog-1',
  pendingCatalogTestUpdateReviews: 0,
  departments: [
    { code: 'HAE', name: 'Haematology' },
    { code: 'BIO', name: 'Biochemistry' },
  ],
  tests: [
    test(TESTS.haemoglobin, 15_000, {
      name: 'Haemoglobin',
      shortCode: 'HB',
      departmentCode: 'HAE',
      sampleType: 'EDTA blood',
      sloMinutes: 60,
      aliases: ['Hgb'],
      parameters: [
        parameter('HB', 'Haemoglobin', {
          unit: 'g/dL',
          decimals: 1,
          rules: [rule(901, { sex: 'male', low: 13, high: 17 }), rule(902, { sex: 'female', low: 12, high: 15 })],
        }),
      ],
    }),
    test(TESTS.glucose, 8000, {
      name: 'Fasting glucose',
      shortCode: 'FBS',
      sampleType: 'Fluoride plasma',
      sloMinutes: 120,
      fasting: 'required',
      preparation: 'Nothing but water for eight hours.',
      parameters: [parameter('GLU', 'Glucose', { rules: [rule(903, { low: 70, high: 100 })] })],
    }),
    test(TESTS.lipids, 60_000, {
      name: 'Lipid profile',
      shortCode: 'LIP',
      sloMinutes: 240,
      fasting: 'preferred',
      parameters: [
        parameter('TC', 'Total cholesterol', {
          rules: [rule(904, { ageTo: GROWN, high: 170 }), rule(905, { ageFrom: GROWN, high: 200 })],
        }),
        parameter('HDL', 'HDL cholesterol', { order: 1 }),
        parameter('TG', 'Triglycerides', { order: 2 }),
        parameter('LDL', 'LDL cholesterol', { order: 3, resultType: 'calculated', formula: 'TC - HDL - TG / 5', decimals: 0 }),
      ],
    }),
    test(TESTS.urine, 12_000, {
      name: 'Urine protein',
      shortCode: 'UPR',
      sampleType: ' Urine ',
      parameters: [
        parameter('PRO', 'Protein', { resultType: 'choice', options: ['Nil', 'Trace', '+'], normalOptions: ['Nil'], unit: '' }),
      ],
    }),
    { ...test(TESTS.old, 5000, { name: 'Old test', shortCode: 'OLD', sloMinutes: 720 }), active: false },
  ],
  packages: [
    {
      id: CHECKUP,
      shortCode: 'CHK',
      name: 'Check-up',
      pricePaise: 20_000,
      testIds: [TESTS.haemoglobin, TESTS.glucose],
      active: true,
    },
  ],
};

/**
 * `openTestLab` replaces whole top-level fields, so a test that passes `clients` loses all the
 * clients listed here. The hospital's rates are a fixed ₹111 for haemoglobin and 25% off glucose,
 * which takes 8,000 paise down to 6,000. Hidden and retired entries stay in the lists because
 * older records can still refer to them.
 */
export const invoicingSetup: InvoicingSetup = {
  revision: 1,
  taxRateBp: 0,
  invoiceCode: 'C1',
  patientInvoiceChannels: [
    { id: CHANNELS.walkIn, name: 'Walk-in', builtIn: true, hidden: false, serviceChargePaise: null },
    { id: CHANNELS.hospitals, name: 'Hospitals', builtIn: false, hidden: false, serviceChargePaise: 5000 },
    { id: CHANNELS.hidden, name: 'Camp', builtIn: false, hidden: true, serviceChargePaise: null },
  ],
  clients: [
    client(CLIENTS.hospital, 'City Hospital', { clientPays: true, percentOffBp: 1000 }),
    client(CLIENTS.clinic, 'Hill Clinic', {}),
    client(CLIENTS.hidden, 'Closed Clinic', { hidden: true }),
  ],
  rates: [
    {
      clientId: CLIENTS.hospital,
      itemKind: 'test',
      itemId: TESTS.haemoglobin,
      rate: { kind: 'price', pricePaise: 11_100 },
    },
    {
      clientId: CLIENTS.hospital,
      itemKind: 'test',
      itemId: TESTS.glucose,
      rate: { kind: 'percent-off', basisPoints: 2500 },
    },
  ],
  patientInvoiceDoctors: [{ id: DOCTOR, name: 'Dr Devi', hidden: true }],
  tags: [],
  paymentModes: [
    { code: 'cash', name: 'Cash', hidden: false },
    { code: 'upi', name: 'UPI', hidden: false, atCounter: true },
    { code: 'cheque', name: 'Cheque', hidden: true },
    { code: 'bank', name: 'Bank transfer', hidden: false, atCounter: false },
  ],
  patientInvoiceDiscountReasons: [{ code: 'staff', name: 'Staff family', hidden: true }],
  voucherEntryCategories: [
    { id: CATEGORIES.rent, kind: 'expense', name: 'Rent', key: null, retired: false },
    { id: CATEGORIES.vendors, kind: 'expense', name: 'Vendors', key: 'vendors', retired: false },
    { id: CATEGORIES.scrap, kind: 'income', name: 'Scrap sold', key: null, retired: false },
    { id: CATEGORIES.retired, kind: 'expense', name: 'Horses', key: null, retired: true },
  ],
  vendors: [
    { id: VENDORS.outlab, name: 'Far Lab', retired: false, phone: null, categoryId: VENDOR_CATEGORIES.outlab },
    { id: VENDORS.plumber, name: 'Plumber', retired: false, phone: null, categoryId: VENDOR_CATEGORIES.repairs },
    { id: VENDORS.retired, name: 'Old Lab', retired: true, phone: null, categoryId: VENDOR_CATEGORIES.outlab },
    { id: VENDORS.uncategorised, name: 'Grocer', retired: false, phone: null },
  ],
  vendorCategories: [
    { id: VENDOR_CATEGORIES.outlab, name: 'Outlabs', key: 'outlab', voucherEntryCategoryId: null, retired: false },
    { id: VENDOR_CATEGORIES.repairs, name: 'Repairs', key: null, voucherEntryCategoryId: null, retired: false },
  ],
};

/**
 * Must stay a function declaration. `invoicingSetup` calls it further up while the module loads,
 * which works only because declarations are hoisted.
 */
function client(clientId: string, name: string, fields: Partial<InvoicingSetup['clients'][number]>) {
  return {
    id: clientId,
    patientInvoiceChannelId: CHANNELS.hospitals,
    name,
    clientPays: false,
    percentOffBp: null,
    hidden: false,
    ...fields,
  };
}

/**
 * The name differs from Chitra's name in `directory`, so a test can tell which of the two records
 * a printed name came from.
 */
export const SIGNATORY = { id: id(41), name: 'Dr Chitra', qualifications: 'MD', signatureAssetId: id(42), staffId: CHITRA };

/**
 * The department codes must match those in `catalog`. Glucose has the bench as its default source
 * here, although its catalog entry names the analyser.
 */
export const reportSetup: ReportSetup = {
  revision: 'report-1',
  approvalMode: 'manual',
  letterhead: null,
  headerAssetId: null,
  footerAssetId: null,
  departments: [
    { code: 'HAE', patientInvoiceReportSignatories: [SIGNATORY] },
    { code: 'BIO', patientInvoiceReportSignatories: [SIGNATORY] },
  ],
  patientInvoiceReportSignatories: [SIGNATORY],
  sources: [
    { id: SOURCES.analyser, kind: 'in-house', name: 'Analyser', equipmentId: id(51), vendorId: null, retired: false },
    { id: SOURCES.bench, kind: 'in-house', name: 'Bench', equipmentId: id(52), vendorId: null, retired: false },
    { id: SOURCES.outlab, kind: 'outlab', name: 'Far Lab', equipmentId: null, vendorId: VENDORS.outlab, retired: false },
    { id: SOURCES.retired, kind: 'in-house', name: 'Old analyser', equipmentId: id(53), vendorId: null, retired: true },
  ],
  testSources: [
    { testId: TESTS.glucose, defaultSourceId: SOURCES.bench, sourceIds: [SOURCES.bench, SOURCES.outlab, SOURCES.retired] },
  ],
};

/**
 * Asha and Chitra share this one array, so a change to it affects both.
 */
const EVERYTHING = [
  'patients.read',
  'patients.write',
  'patient-invoices.manage',
  'patient-payments.manage',
  'patient-invoice-reports.print',
  'work-invoice-list.view',
  'lab-test-samples.manage',
  'lab-test-results.enter',
  'lab-test-sources.change',
  'voucher-entries.manage',
  'cash-drawers.count',
  'cash-drawers.remove',
  'finance-reports.view',
  'lab-settings.manage',
];

/**
 * Asha's limits are 10% for discounts, which is 1,500 paise on haemoglobin, and ₹500 for refunds.
 * `as` in `lab.ts` reads the limits from the database but the permissions from the directory
 * object, so changing only one of them has no effect on the other.
 */
export const directory: Directory = {
  version: 'staff-1',
  staff: [
    {
      id: ASHA,
      name: 'Asha',
      deactivatedAt: null,
      permissions: EVERYTHING,
      discountLimitBp: 1000,
      refundLimitPaise: 50_000,
    },
    { id: BINU, name: 'Binu', deactivatedAt: null, permissions: ['voucher-entries.manage'] },
    { id: CHITRA, name: 'Chitra', deactivatedAt: null, permissions: EVERYTHING, refundLimitPaise: null },
  ],
  settings: { offlineDays: 7, lockMinutes: 10, timeZone: 'Asia/Kolkata' },
};
