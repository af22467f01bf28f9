// The demo lab's billing setup: how patients come to the lab, clients with their rates, doctors, payment modes, vendors, and
// categories of expenses and income.
import type { Client, InvoicingSetup, Vendor } from '@orvane/contracts';
import { testId } from './catalog/index.ts';
import { demoId } from './ids.ts';

/**
 * Spread into clients and vendors. It has no `phone`, which both builders take as an argument and
 * set themselves.
 */
const noContact = { contactPerson: null, alternatePhone: null, email: null, address: null, note: null };

/**
 * The channel ids are constants because the list of channels and the clients both use them, and a
 * client must point to a channel in that list.
 */
const WALK_IN = demoId('channel', 'walk-in');
const HOSPITALS = demoId('channel', 'hospitals');
const LABS = demoId('channel', 'labs');
const HOME = demoId('channel', 'home');

/**
 * The id is made from the name. The special rates below find a client by building the same id
 * again, so a renamed client must be renamed there too. `percentOffBp` is in basis points,
 * hundredths of a percent: 2000 is 20%.
 */
const client = (name: string, channel: string, clientPays: boolean, percentOffBp: number | null, phone: string): Client => ({
  id: demoId('client', name),
  patientInvoiceChannelId: channel,
  name,
  clientPays,
  percentOffBp,
  hidden: false,
  ...noContact,
  phone,
});

const clients = [
  client('Vembanad Nursing Home', HOSPITALS, true, 2000, '0484 555 0112'),
  client('Pampa Valley Hospital', HOSPITALS, true, 2500, '0469 555 0137'),
  client('Kayal Mother and Child Clinic', HOSPITALS, false, 1000, '0477 555 0149'),
  client('Thirumala Diagnostics', LABS, true, 3500, '0481 555 0163'),
];

/**
 * Doctors also get their id from the name, so no two may have the same one. The contact fields and
 * the registration number are left null.
 */
const doctor = (name: string, qualification: string) => ({
  id: demoId('doctor', name),
  name,
  hidden: false,
  phone: null,
  alternatePhone: null,
  email: null,
  address: null,
  note: null,
  qualification,
  registrationNumber: null,
});

/**
 * The keys go into the ids, and the values are only labels. The vendor categories refer to
 * `outlab`, `reagents` and `repairs` by key, so a label can be changed freely but a changed key
 * breaks that link.
 */
const EXPENSES = {
  rent: 'Rent',
  power: 'Electricity and water',
  salaries: 'Salaries',
  reagents: 'Reagents and kits',
  outlab: 'Outlab charges',
  travel: 'Travel',
  tea: 'Tea and snacks',
  repairs: 'Repairs',
  vendors: 'Vendors',
};
const INCOME = { scrap: 'Scrap sold', interest: 'Bank interest', camps: 'Health camps' };
/**
 * The kind is part of the id, so an expense and an income category could share a key without
 * clashing. Only `vendors` keeps its key in the record; the others get null.
 */
const categories = (kind: 'expense' | 'income', named: Record<string, string>) =>
  Object.entries(named).map(([key, name]) => ({
    id: demoId(kind, key),
    kind,
    name,
    key: key === 'vendors' ? key : null,
    retired: false,
  }));

/**
 * Used both by the vendors and by the list of vendor categories, so that the two agree. The
 * service category has no constant, and its id is built the same way in both places.
 */
const OUTLAB = demoId('vendor-category', 'outlab');
const SUPPLIER = demoId('vendor-category', 'supplier');

/**
 * `categoryId` must be the id of one of the vendor categories below, not of an expense category.
 */
const vendor = (name: string, categoryId: string, phone: string): Vendor => ({
  id: demoId('vendor', name),
  name,
  retired: false,
  categoryId,
  ...noContact,
  phone,
});

/**
 * Exported so that other code can refer to this vendor. It is also the first entry in the list of
 * vendors, so its id exists in the setup.
 */
export const OUTLAB_VENDOR = vendor('Sahyadri Reference Laboratory', OUTLAB, '0422 555 0171');

/**
 * Leaves out `revision` and `invoiceCode`, which whoever uses this setup has to add. Amounts are
 * in paise: the home collection charge of 10_000 is 100 rupees, and the special vitamin D price of
 * 65_000 is 650 rupees against the usual 1200. A rate can also be a discount in basis points: 4000
 * is 40%, which takes the thyroid panel from 480 to 288 rupees. Each rate needs a client from
 * `clients` and a test from the catalog, as both are referred to by id only. Each vendor category
 * points to the expense category for its payments, so those keys must exist in `EXPENSES`.
 */
export const demoInvoicing: Omit<InvoicingSetup, 'revision' | 'invoiceCode'> = {
  taxRateBp: 0,
  patientInvoiceChannels: [
    { id: WALK_IN, name: 'Walk-in', builtIn: true, hidden: false, serviceChargePaise: null },
    { id: HOSPITALS, name: 'Hospitals', builtIn: false, hidden: false, serviceChargePaise: null },
    { id: LABS, name: 'Other labs', builtIn: false, hidden: false, serviceChargePaise: null },
    { id: HOME, name: 'Home collection', builtIn: false, hidden: false, serviceChargePaise: 10_000 },
  ],
  clients,
  rates: [
    {
      clientId: demoId('client', 'Vembanad Nursing Home'),
      itemKind: 'test',
      itemId: testId('CBC'),
      rate: { kind: 'price', pricePaise: 24_000 },
    },
    {
      clientId: demoId('client', 'Vembanad Nursing Home'),
      itemKind: 'test',
      itemId: testId('RFT'),
      rate: { kind: 'price', pricePaise: 38_000 },
    },
    {
      clientId: demoId('client', 'Pampa Valley Hospital'),
      itemKind: 'test',
      itemId: testId('TFT'),
      rate: { kind: 'percent-off', basisPoints: 4000 },
    },
    {
      clientId: demoId('client', 'Thirumala Diagnostics'),
      itemKind: 'test',
      itemId: testId('VITD'),
      rate: { kind: 'price', pricePaise: 65_000 },
    },
  ],
  patientInvoiceDoctors: [
    doctor('Dr Nila Karthikappally', 'MD General Medicine'),
    doctor('Dr Arun Mavelil', 'MD Paediatrics'),
    doctor('Dr Sherin Ponnani', 'MS Gynaecology'),
    doctor('Dr Biju Aruvikkara', 'MBBS'),
    doctor('Dr Hana Edakkad', 'DM Endocrinology'),
  ],
  tags: ['Diabetic', 'Staff family', 'Home collection', 'Camp'].map(name => ({ id: demoId('tag', name), name, hidden: false })),
  paymentModes: [
    { code: 'cash', name: 'Cash', hidden: false },
    { code: 'upi', name: 'UPI', hidden: false },
    { code: 'card', name: 'Card', hidden: false },
    { code: 'bank', name: 'Bank transfer', hidden: false, atCounter: false },
    { code: 'cheque', name: 'Cheque', hidden: false, atCounter: false },
  ],
  patientInvoiceDiscountReasons: [
    { code: 'senior', name: 'Senior citizen', hidden: false },
    { code: 'staff', name: 'Staff family', hidden: false },
    { code: 'doctor', name: 'Asked by the doctor', hidden: false },
    { code: 'camp', name: 'Health camp', hidden: false },
  ],
  voucherEntryCategories: [...categories('expense', EXPENSES), ...categories('income', INCOME)],
  vendorCategories: [
    { id: OUTLAB, name: 'Outlab', key: 'outlab', voucherEntryCategoryId: demoId('expense', 'outlab'), retired: false },
    { id: SUPPLIER, name: 'Supplier', key: 'supplier', voucherEntryCategoryId: demoId('expense', 'reagents'), retired: false },
    {
      id: demoId('vendor-category', 'service'),
      name: 'Service',
      key: null,
      voucherEntryCategoryId: demoId('expense', 'repairs'),
      retired: false,
    },
  ],
  vendors: [
    OUTLAB_VENDOR,
    vendor('Malabar Reagents', SUPPLIER, '0495 555 0128'),
    vendor('Periyar Medical Supplies', SUPPLIER, '0484 555 0185'),
    vendor('Cochin Analyser Care', demoId('vendor-category', 'service'), '0484 555 0190'),
  ],
};
