// The lists that the counter offers, held whole on every computer for offline work.
// Open at every depth: an older app reads what a newer server sends. Hidden and retired rows stay for the records that name them.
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
  /** Off the list price, where the client has no rate for the item. */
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
  /** Absent counts as true; false is a mode such as a bank transfer. */
  atCounter: z.boolean().optional(),
});
export type PaymentMode = z.infer<typeof paymentModeSchema>;

export const patientInvoiceDiscountReasonSchema = z.object({ code: z.string(), name: z.string(), hidden: z.boolean() });
export type PatientInvoiceDiscountReason = z.infer<typeof patientInvoiceDiscountReasonSchema>;

export const voucherEntryCategorySchema = z.object({
  id: uuid,
  kind: z.enum(['expense', 'income']),
  name: z.string(),
  /** Names a built-in category, which the lab cannot edit. */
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
  /** "outlab" names the category of the labs that tests are sent to. */
  key: z.string().nullable(),
  voucherEntryCategoryId: uuid.nullable(),
  retired: z.boolean(),
});
export type VendorCategory = z.infer<typeof vendorCategorySchema>;

export const invoicingSetupSchema = z.object({
  revision: count,
  taxRateBp: basisPoints,
  /** This computer's invoice code; a computer that has one is a counter, with a cash drawer. */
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

/** What someone who manages clients alone may read: no doctors, tags, categories, vendors or tax rate. */
export const clientsSetupSchema = invoicingSetupSchema
  .pick({ revision: true, patientInvoiceChannels: true, clients: true, paymentModes: true })
  .extend({
    rates: z.array(
      clientRateSchema.extend({
        /** Null when the rated test or package is no longer offered. */
        item: z.object({ shortCode: z.string(), name: z.string(), listPricePaise: paise }).nullable(),
      }),
    ),
  });
export type ClientsSetup = z.infer<typeof clientsSetupSchema>;
