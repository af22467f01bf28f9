// The made-up lab's invoicing setup. It stores changes, so that they show when the scene reloads its data.
import type { InvoicingSetup, PatientInvoiceDoctor, VoucherEntryCategory } from '@orvane/contracts';
import type { Answers } from './made-up-bridge.ts';
import { channel } from './made-up-clients.ts';
import { INVOICING_SETUP, idOf } from './made-up-lab.ts';

/**
 * Builds a lab's invoicing setup and answers the requests that read and change it. The builders
 * make single entries, SETUP combines them with the base setup, and setupAnswers keeps a current
 * setup that getInvoicingSetup returns. Changes to the tax rate, tags, payment modes and doctors
 * replace that setup, so the next read includes them.
 */
export const category = (number: number, name: string, change: Partial<VoucherEntryCategory> = {}): VoucherEntryCategory => ({
  id: idOf(number),
  kind: 'expense',
  name,
  key: null,
  retired: false,
  ...change,
});

export const doctor = (number: number, name: string, change: Partial<PatientInvoiceDoctor> = {}): PatientInvoiceDoctor => ({
  id: idOf(number),
  name,
  hidden: false,
  ...change,
});

/**
 * Whatever isn't listed here, such as the tags, comes from INVOICING_SETUP. Vendor categories
 * point to voucher entry categories by id, so the numbers must stay in step: 721 points to 711,
 * 723 to the retired 714, and 722 to none.
 */
export const SETUP: InvoicingSetup = {
  ...INVOICING_SETUP,
  taxRateBp: 1250,
  patientInvoiceChannels: [
    channel(701, 'Walk-in', { builtIn: true }),
    channel(702, 'Home collection', { serviceChargePaise: 42_050 }),
    channel(703, 'Camps', { serviceChargePaise: 0, hidden: true }),
  ],
  paymentModes: [
    { code: 'cash', name: 'Cash', hidden: false },
    { code: 'upi', name: 'UPI', hidden: false, atCounter: true },
    { code: 'NEFT', name: 'Bank transfer', hidden: false, atCounter: false },
    { code: 'CHEQUE', name: 'Cheque', hidden: true },
  ],
  patientInvoiceDiscountReasons: [
    { code: 'CAMP', name: 'Health camp', hidden: false },
    { code: 'SENIOR', name: 'Senior citizen', hidden: false },
  ],
  voucherEntryCategories: [
    category(711, 'Vendors', { key: 'vendors' }),
    category(712, 'Rent'),
    category(713, 'Other'),
    category(714, 'Old expenses', { retired: true }),
    category(715, 'Bank interest', { kind: 'income' }),
  ],
  vendorCategories: [
    { id: idOf(721), name: 'Outlab', key: 'outlab', voucherEntryCategoryId: idOf(711), retired: false },
    { id: idOf(722), name: 'Supplier', key: 'supplier', voucherEntryCategoryId: null, retired: false },
    { id: idOf(723), name: 'Repairs', key: null, voucherEntryCategoryId: idOf(714), retired: true },
  ],
  patientInvoiceDoctors: [
    doctor(731, 'Dr Latha Kurup', { qualification: 'MD', phone: '98470 12345', registrationNumber: 'TCMC 1122' }),
    doctor(732, 'Dr Anil Thomas'),
    doctor(733, 'Dr Thekkekuttukaranveettil Muhammed Abdurahiman Kunjalikutty', { phone: '0484 255 0100', hidden: true }),
  ],
};

export function setupAnswers(setup: InvoicingSetup = SETUP): Answers {
  // Each call holds its own setup. Changes replace this variable, so the shared SETUP stays the
  // same for other scenes.
  let held = setup;
  // The merge is shallow: a list in the patch replaces the whole list, so callers pass it
  // complete.
  const change = (patch: Partial<InvoicingSetup>) => {
    held = { ...held, ...patch };
    return held;
  };
  return {
    getInvoicingSetup: () => held,
    setTaxRate: taxRateBp => change({ taxRateBp }),
    // A tag without an id gets 790. Any tag with the same id is removed first, so saving an
    // existing tag moves it to the end, and a second tag saved without an id takes the place of
    // the first.
    saveTag: ({ id = idOf(790), name, hidden }) =>
      change({ tags: [...held.tags.filter(one => one.id !== id), { id, name, hidden }] }),
    // Modes are matched by code, not id. As with tags, a saved mode ends up last.
    savePaymentMode: mode => change({ paymentModes: [...held.paymentModes.filter(({ code }) => code !== mode.code), mode] }),
    savePatientInvoiceDiscountReason: () => held,
    savePatientInvoiceChannel: () => held,
    // Responds with the saved category alone, not the setup. The null key comes before the spread,
    // so a key in the request wins.
    saveVoucherEntryCategory: ({ id = idOf(791), ...saved }) => ({ id, key: null, ...saved }),
    saveVendorCategory: ({ id = idOf(792), ...saved }) => ({ id, key: null, ...saved }),
    savePatientInvoiceDoctor({ id = idOf(793), ...saved }) {
      // Unlike tags, an existing doctor keeps their place: saving 732 leaves it second of three.
      // The entry is replaced whole, so a phone missing from the request is gone afterwards. An
      // unknown id, or the default 793, is added at the end.
      const before = held.patientInvoiceDoctors;
      const made = { id, ...saved };
      return change({
        patientInvoiceDoctors: before.some(one => one.id === id)
          ? before.map(one => (one.id === id ? made : one))
          : [...before, made],
      });
    },
  };
}
