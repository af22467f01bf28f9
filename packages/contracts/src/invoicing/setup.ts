// The lists from which users choose at the front desk, stored on every computer for offline work. Unknown fields from newer
// servers are dropped. Hidden and retired rows stay in the lists, because older records refer to them.
import { z } from 'zod';
import { basisPoints, count, paise, uuid } from '../shared/index.ts';
import { businessContactShape, patientInvoiceDoctorContactShape } from './contacts.ts';
import { itemKind } from './invoices.ts';

export const patientInvoiceChannelSchema = z.object({
  id: uuid,
  name: z.string(),
  builtIn: z.boolean(),
  hidden: z.boolean(),
  serviceChargePaise: paise.nullable(),
});
export type PatientInvoiceChannel = z.infer<typeof patientInvoiceChannelSchema>;

export const clientSchema = z.object({
  id: uuid,
  patientInvoiceChannelId: uuid,
  name: z.string(),
  clientPays: z.boolean(),
  /** The discount on the list price, for items without a special price for this client. */
  percentOffBp: basisPoints.nullable(),
  hidden: z.boolean(),
  ...businessContactShape,
});
export type Client = z.infer<typeof clientSchema>;

export const clientRateSchema = z.object({
  clientId: uuid,
  itemKind,
  itemId: uuid,
  rate: z.discriminatedUnion('kind', [
    z.object({ kind: z.literal('price'), pricePaise: paise }),
    z.object({ kind: z.literal('percent-off'), basisPoints }),
  ]),
});
export type ClientRate = z.infer<typeof clientRateSchema>;

export const patientInvoiceDoctorSchema = z.object({
  id: uuid,
  name: z.string(),
  hidden: z.boolean(),
  ...patientInvoiceDoctorContactShape,
});
export type PatientInvoiceDoctor = z.infer<typeof patientInvoiceDoctorSchema>;

export const tagSchema = z.object({ id: uuid, name: z.string(), hidden: z.boolean() });
export type Tag = z.infer<typeof tagSchema>;

export const paymentModeSchema = z.object({
  code: z.string(),
  name: z.string(),
  hidden: z.boolean(),
  /** False for modes that the front desk doesn't accept, such as bank transfers. Missing means true. */
  atCounter: z.boolean().optional(),
});
export type PaymentMode = z.infer<typeof paymentModeSchema>;

export const patientInvoiceDiscountReasonSchema = z.object({ code: z.string(), name: z.string(), hidden: z.boolean() });
export type PatientInvoiceDiscountReason = z.infer<typeof patientInvoiceDiscountReasonSchema>;

export const voucherEntryCategorySchema = z.object({
  id: uuid,
  kind: z.enum(['expense', 'income']),
  name: z.string(),
  /** The key of a built-in category, which the lab can't edit. Null for the lab's own categories. */
  key: z.string().nullable(),
  retired: z.boolean(),
});
export type VoucherEntryCategory = z.infer<typeof voucherEntryCategorySchema>;

export const vendorSchema = z.object({
  id: uuid,
  name: z.string(),
  retired: z.boolean(),
  categoryId: uuid.optional(),
  ...businessContactShape,
  phone: z.string().nullable(),
});
export type Vendor = z.infer<typeof vendorSchema>;

export const vendorCategorySchema = z.object({
  id: uuid,
  name: z.string(),
  /** The key of a built-in category, such as `outlab` for outside labs. Null if the lab created the category. */
  key: z.string().nullable(),
  voucherEntryCategoryId: uuid.nullable(),
  retired: z.boolean(),
});
export type VendorCategory = z.infer<typeof vendorCategorySchema>;

export const invoicingSetupSchema = z.object({
  revision: count,
  taxRateBp: basisPoints,
  /**
   * The code with which this computer's invoice numbers begin. Only front-desk computers have a code, and only they have a cash
   * drawer.
   */
  invoiceCode: z.string().nullable(),
  patientInvoiceChannels: z.array(patientInvoiceChannelSchema),
  clients: z.array(clientSchema),
  rates: z.array(clientRateSchema),
  patientInvoiceDoctors: z.array(patientInvoiceDoctorSchema),
  tags: z.array(tagSchema),
  paymentModes: z.array(paymentModeSchema),
  patientInvoiceDiscountReasons: z.array(patientInvoiceDiscountReasonSchema),
  voucherEntryCategories: z.array(voucherEntryCategorySchema).optional(),
  vendors: z.array(vendorSchema).optional(),
  vendorCategories: z.array(vendorCategorySchema).optional(),
});
export type InvoicingSetup = z.infer<typeof invoicingSetupSchema>;

/** The part of the setup for users who only manage clients. Doctors, tags, categories, vendors and the tax rate are left out. */
export const clientsSetupSchema = invoicingSetupSchema
  .pick({ revision: true, patientInvoiceChannels: true, clients: true, paymentModes: true })
  .extend({
    rates: z.array(
      clientRateSchema.extend({
        /** The test or package. Null if it isn't sold any more. */
        item: z.object({ shortCode: z.string(), name: z.string(), listPricePaise: paise }).nullable(),
      }),
    ),
  });
export type ClientsSetup = z.infer<typeof clientsSetupSchema>;
