// The routes for billing lists, such as doctors, payment modes and categories.
import {
  type InvoicingSetup,
  patientInvoiceChannelSchema,
  patientInvoiceDiscountReasonSchema,
  patientInvoiceDoctorSchema,
  paymentModeSchema,
  type SavedCategory,
  type SaveVoucherEntryCategoryRequest,
  savePatientInvoiceChannelRequestSchema,
  savePatientInvoiceDiscountReasonRequestSchema,
  savePatientInvoiceDoctorRequestSchema,
  savePaymentModeRequestSchema,
  saveTagRequestSchema,
  saveVoucherEntryCategoryRequestSchema,
  setTaxRateRequestSchema,
  tagSchema,
} from '@orvane/contracts';
import { PERMISSION_SETS } from '@orvane/domain';
import type { z } from 'zod';
import { findChangedFields } from '../audit.ts';
import { conflict } from '../refusal.ts';
import { type Ask, get, noInput, post, put, type Route } from '../routes.ts';
import { replaceRow } from '../rows.ts';
import { invoicing } from '../snapshots.ts';

const { settings } = PERMISSION_SETS;

interface List {
  /** What one row of the list is called in URLs and in the audit log, such as "tag". */
  name: string;
  list: 'patientInvoiceChannels' | 'patientInvoiceDoctors' | 'tags' | 'paymentModes' | 'patientInvoiceDiscountReasons';
  key: 'id' | 'code';
  sent: z.ZodType<object>;
  row: z.ZodType<Record<string, unknown>>;
}

const LISTS: List[] = [
  {
    name: 'patient-invoice-channel',
    list: 'patientInvoiceChannels',
    key: 'id',
    sent: savePatientInvoiceChannelRequestSchema,
    row: patientInvoiceChannelSchema,
  },
  {
    name: 'patient-invoice-doctor',
    list: 'patientInvoiceDoctors',
    key: 'id',
    sent: savePatientInvoiceDoctorRequestSchema,
    row: patientInvoiceDoctorSchema,
  },
  { name: 'tag', list: 'tags', key: 'id', sent: saveTagRequestSchema, row: tagSchema },
  { name: 'payment-mode', list: 'paymentModes', key: 'code', sent: savePaymentModeRequestSchema, row: paymentModeSchema },
  {
    name: 'patient-invoice-discount-reason',
    list: 'patientInvoiceDiscountReasons',
    key: 'code',
    sent: savePatientInvoiceDiscountReasonRequestSchema,
    row: patientInvoiceDiscountReasonSchema,
  },
];

export const billingRoutes: Route[] = [
  get('/invoicing/setup', settings, noInput, answer),
  put('/invoicing/setup/tax-rate', settings, setTaxRateRequestSchema, setTaxRate),
  ...LISTS.map(list => put(`/invoicing/setup/${list.name}s/:row`, settings, list.sent, (ask, sent) => saveRow(ask, list, sent))),
  post('/finance/voucher-entry-categories', settings, saveVoucherEntryCategoryRequestSchema, saveCategory),
];

/** Returns the billing setup. It includes the calling computer's invoice prefix if the computer belongs to this lab. */
function answer({ lab, computersLab, computer }: Pick<Ask, 'lab' | 'computersLab' | 'computer'>): InvoicingSetup {
  return invoicing(lab, lab === computersLab ? computer : null);
}

/** Saves a row of a list: an unknown id adds a row, and a known id changes one. Fields that weren't sent keep their values. */
function saveRow(ask: Ask<'row'>, { name, list, key, row }: List, sent: object): InvoicingSetup {
  const { invoicing } = ask.lab.setup;
  const targetId = ask.param('row');
  const rows: Record<string, unknown>[] = invoicing[list];
  const place = rows.findIndex(one => one[key] === targetId);
  const held = rows[place] ?? null;
  // `builtIn: false` is only for new rows. A built-in row must stay marked as built-in.
  const saved = row.parse({ builtIn: false, ...held, ...sent, [key]: targetId });
  const changed = held ? rows.with(place, saved) : [...rows, saved];
  const note = { action: `${name}.saved`, targetId, ...findChangedFields(held, saved) };
  ask.change(note, { invoicing: { ...invoicing, [list]: changed } });
  return answer(ask);
}

function setTaxRate(ask: Ask, { taxRateBp }: { taxRateBp: number }): InvoicingSetup {
  const { lab, change } = ask;
  const { invoicing } = lab.setup;
  const changed = findChangedFields({ taxRateBp: invoicing.taxRateBp }, { taxRateBp });
  change({ action: 'tax-rate.changed', targetId: lab.id, ...changed }, { invoicing: { ...invoicing, taxRateBp } });
  return answer(ask);
}

/** Saves a category. Its kind can't change, since earlier expenses would then count as income. */
function saveCategory({ lab, change }: Ask, sent: SaveVoucherEntryCategoryRequest): SavedCategory {
  const { invoicing } = lab.setup;
  const categories = invoicing.voucherEntryCategories ?? [];
  const held = categories.find(({ id }) => id === sent.id) ?? null;
  if (held?.key) throw conflict('BUILT_IN');
  const saved = { ...sent, kind: held?.kind ?? sent.kind, key: null };
  const note = { action: 'voucher-entry-category.saved', targetId: saved.id, ...findChangedFields(held, saved) };
  change(note, { invoicing: { ...invoicing, voucherEntryCategories: replaceRow(categories, saved) } });
  return saved;
}
