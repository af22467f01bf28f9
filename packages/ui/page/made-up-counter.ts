// Prices, patients and invoicing rules of the made-up lab. The date is Sunday, 8 November 2026, and it is noon in Kerala.
import type { FoundItem, PatientInvoiceDraft, PatientInvoiceLine, PricedDraft } from '@orvane/application';
import { priceDraft, sellableItems } from '@orvane/application/invoicing';
import type { CatalogSnapshot, CatalogTestContent, InvoicingSetup, Package } from '@orvane/contracts';
import { catalogTest } from './made-up-catalog.ts';
import { channel, client } from './made-up-clients.ts';
import { INVOICING_SETUP, idOf, listedPatient } from './made-up-lab.ts';

/**
 * Kerala is 5 hours 30 minutes ahead of UTC, so 06:30 UTC is 12:00 there. Passing this fixed time
 * to priceDraft keeps quotes from depending on the real clock.
 */
const NOON = '2026-11-08T06:30:00.000Z';

/**
 * Prices are given in rupees and stored in paise, so 350 becomes 35_000. Numbers are moved up by
 * 300, and soldPackage has to use the same offset to find these tests.
 */
const sold = (number: number, shortCode: string, name: string, rupees: number, content: Partial<CatalogTestContent> = {}) => {
  const test = catalogTest(300 + number, shortCode, name, [], { pricePaise: rupees * 100 });
  // The order of the spreads matters: the catalogue's defaults come first, then serum and four
  // hours, then the caller's content. An explicit null therefore wins, as for the urine test,
  // which has no target time.
  return { ...test, content: { ...test.content, sampleType: 'Serum', sloMinutes: 240, ...content } };
};

/**
 * Takes the short numbers of the tests and keeps their order: [2, 1] becomes the ids of 302 and
 * 301. A number with no matching test isn't noticed here.
 */
const soldPackage = (number: number, shortCode: string, name: string, rupees: number, tests: readonly number[]): Package => ({
  id: idOf(300 + number),
  shortCode,
  name,
  pricePaise: rupees * 100,
  testIds: tests.map(test => idOf(300 + test)),
  active: true,
});

const EDTA = 'Whole blood (EDTA)';

/**
 * The code CBC belongs to both test 1 and package 7, so a code alone doesn't identify an item.
 * Target times run from null to 10_080 minutes, which is seven days.
 */
const CATALOG: CatalogSnapshot = {
  revision: '1',
  tests: [
    sold(1, 'CBC', 'Complete blood count', 350, { sampleType: EDTA }),
    sold(2, 'TSH', 'Thyroid stimulating hormone', 250),
    sold(3, 'FBS', 'Glucose, fasting', 70, {
      sampleType: 'Plasma (Fluoride)',
      fasting: 'required',
      preparation: 'Nothing but water for eight hours.',
      sloMinutes: 180,
    }),
    sold(4, 'LIPID', 'Lipid profile', 500, { fasting: 'preferred', sloMinutes: 300 }),
    sold(5, 'HIST', 'Histopathology of a large specimen with special stains and immunohistochemistry markers', 12_500, {
      sampleType: 'Tissue in formalin',
      sloMinutes: 10_080,
    }),
    sold(6, 'URE', 'Urine routine examination', 130, {
      sampleType: 'Urine',
      preparation: 'Midstream urine, brought within an hour.',
      sloMinutes: null,
    }),
  ],
  packages: [soldPackage(7, 'CBC', 'Complete checkup', 649, [2, 1]), soldPackage(8, 'BASIC', 'Basic checkup', 400, [1, 3])],
  pendingCatalogTestUpdateReviews: 0,
};

/**
 * FoundItem needs a matchedAlias, and null says that no alias led to the item. The list is built
 * once, so searches return the same objects each time.
 */
export const SOLD: readonly FoundItem[] = sellableItems(CATALOG).map(item => ({ ...item, matchedAlias: null }));

/** Finds items whose code starts with the text, and then those whose name contains it. */
export function findItems(query: string): FoundItem[] {
  // Both sides are put in lower case, so "cbc" finds CBC. An empty query matches every item and
  // returns the whole list in its own order.
  const needle = query.toLowerCase();
  const byCode = SOLD.filter(({ shortCode }) => shortCode.toLowerCase().startsWith(needle));
  const byName = SOLD.filter(({ name }) => name.toLowerCase().includes(needle));
  // A Set keeps the first place of each object, so matches by code stay in front. Duplicates
  // disappear only because both filters return the same objects from SOLD: "lipid" matches the
  // lipid profile by code and by name, yet gives it once.
  return [...new Set([...byCode, ...byName])];
}

/** Finds patients in a family whose members share one phone number. */
export function findPatients({ search = '' }: { search?: string }) {
  const family = [listedPatient(501, 'Asha Pillai', { lastVisitDay: '2026-10-01' }), listedPatient(502, 'Ravi Pillai')];
  // Name and phone form one text, so either can match. The first space in the phone number is
  // removed, which lets digits typed without a gap match. An empty search returns the whole
  // family.
  return family.filter(({ name, phone }) => `${name} ${phone?.replace(' ', '')}`.toLowerCase().includes(search.toLowerCase()));
}

/**
 * Empty contact fields, spread under each doctor below so that the doctor's own values win.
 */
const CONTACT = { contactPerson: null, phone: null, alternatePhone: null, email: null, address: null, note: null };

/**
 * Overrides the default channel of client(), because the hospital channel has the number 402 in
 * this setup. The 1000 basis points are 10% off.
 */
const OF_HOSPITALS = { patientInvoiceChannelId: idOf(402), percentOffBp: 1000 };

/**
 * The lists given here replace those of INVOICING_SETUP completely and aren't merged with them.
 * Channels, doctors, payment modes and discount reasons each include a hidden entry, and the
 * channels aren't in order of id, so a sorted list can be told from an unsorted one.
 */
export const COUNTER_SETUP: InvoicingSetup = {
  ...INVOICING_SETUP,
  patientInvoiceChannels: [
    channel(403, 'Home collection', { serviceChargePaise: 10_000 }),
    channel(401, 'Walk-in', { builtIn: true }),
    channel(402, 'Hospitals'),
    channel(404, 'Camps of last year', { hidden: true }),
  ],
  clients: [
    client(411, 'Vembanad Nursing Home', OF_HOSPITALS),
    client(412, 'Kayal Mother and Child Clinic', { ...OF_HOSPITALS, clientPays: false }),
  ],
  patientInvoiceDoctors: [
    { id: idOf(421), name: 'Dr Nila Karthikappally', hidden: false },
    { id: idOf(422), name: 'Dr Arun Mavelil', hidden: true },
  ].map(doctor => ({ ...CONTACT, qualification: null, registrationNumber: null, ...doctor })),
  paymentModes: [
    { code: 'upi', name: 'UPI', hidden: false },
    { code: 'cash', name: 'Cash', hidden: false },
    { code: 'card', name: 'Card', hidden: false },
    { code: 'coupon', name: 'Coupon', hidden: true },
  ],
  patientInvoiceDiscountReasons: [
    { code: 'senior', name: 'Senior citizen', hidden: false },
    { code: 'camp', name: 'Health camp', hidden: true },
  ],
};

/** Calculates the prices of a new invoice, for a user who may give discounts of up to 10%. */
export const quote = (draft: PatientInvoiceDraft): PricedDraft =>
  priceDraft({ discountLimitBp: 1000 }, draft, COUNTER_SETUP, CATALOG, new Date(NOON));

/**
 * The codes are short codes of items in SOLD, and duePaise is the part of the total that is still
 * unpaid.
 */
type Earlier = { patientId?: string; day?: string; codes?: string[]; duePaise?: number; cancelled?: boolean };

/** An invoice from an earlier day. By default it belongs to the patient with the number 501. */
export function earlierInvoice(
  number: number,
  { patientId = idOf(501), day = '2026-10-01', codes = ['CBC'], duePaise = 0, cancelled = false }: Earlier = {},
): PatientInvoiceLine {
  // Each code gives exactly one item. A code that isn't sold any more still gets a line, with the
  // id 999, a name such as "Old ESR" and a price of 100 paise, so that old invoices can hold items
  // missing from the catalogue.
  const items = codes.flatMap(code => {
    const item = SOLD.find(({ shortCode }) => shortCode === code);
    if (!item) return [{ kind: 'test' as const, itemId: idOf(999), shortCode: code, name: `Old ${code}`, pricePaise: 100 }];
    const { kind, itemId, shortCode, name, pricePaise } = item;
    return [{ kind, itemId, shortCode, name, pricePaise }];
  });
  // Starting from 0 makes an invoice without codes total 0. The codes TSH and FBS give 25_000 +
  // 7_000 = 32_000.
  const totalPaise = items.reduce((sum, { pricePaise }) => sum + pricePaise, 0);
  // Splits the day to build the invoice number, which has day, month and two digits of the year.
  // Number 7 on 2026-10-01 becomes R1-011026-1000-007. The day must be in year-month-day form,
  // since a missing part turns into an empty text.
  const [year = '', month = '', date = ''] = day.split('-');
  // There is no tax, discount or service charge, so gross and total are the same. The paid amount
  // is the total less duePaise, so duePaise must not exceed the total or the paid amount falls
  // below zero. Setting cancelled changes only that flag and leaves the amounts alone.
  return {
    patientName: 'Asha Pillai',
    patientPhone: '98470 12345',
    patientSex: 'female',
    patientAge: { value: 34, unit: 'years' },
    patientInvoice: {
      id: idOf(600 + number),
      labId: 'kayal',
      labComputerId: idOf(5),
      staffId: idOf(1),
      placedAt: `${day}T04:30:00.000Z`,
      labBusinessDay: day,
      number: `R1-${date}${month}${year.slice(2)}-1000-${String(number).padStart(3, '0')}`,
      patientId,
      patientInvoiceChannelId: idOf(401),
      clientId: null,
      clientPays: false,
      patientInvoiceDoctorId: null,
      patientInvoiceDoctorName: null,
      tags: [],
      items: items.map(item => ({ ...item, id: item.itemId, priority: 'routine', tags: [], sloMinutes: 240 })),
      discount: null,
      discountStatus: 'none',
      serviceChargePaise: 0,
      taxRateBp: 0,
      grossPaise: totalPaise,
      discountPaise: 0,
      taxPaise: 0,
      totalPaise,
      readyAt: null,
    },
    state: {
      discountStatus: 'none',
      totalPaise,
      paidPaise: totalPaise - duePaise,
      refundedPaise: 0,
      balanceDuePaise: duePaise,
      balanceForReleasePaise: duePaise,
      refundDuePaise: 0,
      cancelled,
      clientPays: false,
    },
  };
}
