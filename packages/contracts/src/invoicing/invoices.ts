// The payloads of a new invoice and of its payments and other money records. Payloads with unknown keys are refused before they
// are stored. Otherwise the server would refuse them later, and further changes of the same invoice couldn't be sent either.
import { REASON_MAX } from '@orvane/domain';
import { z } from 'zod';
import { basisPoints, count, day, instant, letterText, paise, positivePaise, upTo, uuid } from '../shared/index.ts';

export const NAME_MAX = 100;
export const ITEM_NAME_MAX = 200;
export const SHORT_CODE_MAX = 30;
export const PATIENT_INVOICE_NUMBER_MAX = 32;

/** Tags are stored by name, so that an invoice keeps its tags if the setup changes. */
export const tagList = z.array(letterText(NAME_MAX)).max(50);

export const itemKind = z.enum(['test', 'package']);
export type ItemKind = z.infer<typeof itemKind>;

/** The code of a payment mode or of a discount reason. */
export const settingCode = z.string().min(1).refine(upTo(50));

/** What a client pays for one item: a fixed price, or a percentage off the list price. */
export const rateSchema = z.discriminatedUnion('kind', [
  z.strictObject({ kind: z.literal('price'), pricePaise: paise }),
  z.strictObject({ kind: z.literal('percent-off'), basisPoints }),
]);
export type Rate = z.infer<typeof rateSchema>;

const discountGrounds = { reasonCode: settingCode.nullable(), note: letterText(REASON_MAX).nullable() };

export const discountInputSchema = z.discriminatedUnion('kind', [
  z.strictObject({ kind: z.literal('percent'), basisPoints, ...discountGrounds }),
  z.strictObject({ kind: z.literal('amount'), amountPaise: paise, ...discountGrounds }),
]);
export type DiscountInput = z.infer<typeof discountInputSchema>;

/** `applied` means that the discount is within the user's own limit. `pending` means that it needs approval. */
export const discountStatusSchema = z.enum(['none', 'applied', 'pending']);
export type DiscountStatus = z.infer<typeof discountStatusSchema>;

export const patientInvoiceItemSchema = z.strictObject({
  id: uuid,
  kind: itemKind,
  itemId: uuid,
  shortCode: letterText(SHORT_CODE_MAX),
  name: letterText(ITEM_NAME_MAX).min(1),
  pricePaise: paise,
  priority: z.enum(['routine', 'urgent', 'stat']),
  tags: tagList,
  sloMinutes: count.nullable(),
});
export type PatientInvoiceItem = z.infer<typeof patientInvoiceItemSchema>;
export type Priority = PatientInvoiceItem['priority'];

export const patientInvoicePlacedSchema = z.strictObject({
  number: letterText(PATIENT_INVOICE_NUMBER_MAX).min(1),
  patientId: uuid,
  patientInvoiceChannelId: uuid,
  clientId: uuid.nullable(),
  clientPays: z.boolean(),
  patientInvoiceDoctorId: uuid.nullable(),
  /** The doctor's name if it was typed. Null if a doctor was chosen from the list. */
  patientInvoiceDoctorName: letterText(NAME_MAX).nullable(),
  tags: tagList,
  items: z.array(patientInvoiceItemSchema).min(1),
  discount: discountInputSchema.nullable(),
  discountStatus: discountStatusSchema,
  serviceChargePaise: paise,
  taxRateBp: basisPoints,
  grossPaise: paise,
  discountPaise: paise,
  taxPaise: paise,
  /**
   * The total when the invoice was created, after the discount. If the discount was refused later, the current total is higher.
   */
  totalPaise: paise,
  /** When the results of all items should be ready. */
  readyAt: instant.nullable(),
  labBusinessDay: day,
});
export type PatientInvoicePlaced = z.infer<typeof patientInvoicePlacedSchema>;

const modeCode = z.string().min(1);
const reason = letterText(REASON_MAX).min(1);

export const patientPaymentTakenSchema = z.strictObject({
  patientInvoiceId: uuid,
  amountPaise: positivePaise,
  modeCode,
  labBusinessDay: day,
});
export type PatientPaymentTaken = z.infer<typeof patientPaymentTakenSchema>;

export const patientRefundGivenSchema = z.strictObject({
  patientInvoiceId: uuid,
  amountPaise: positivePaise,
  modeCode,
  reason,
  labBusinessDay: day,
});
export type PatientRefundGiven = z.infer<typeof patientRefundGivenSchema>;

export const patientInvoiceCancelledSchema = z.strictObject({ patientInvoiceId: uuid, reason, labBusinessDay: day });
export type PatientInvoiceCancelled = z.infer<typeof patientInvoiceCancelledSchema>;

export const discountDecision = z.enum(['approved', 'refused']);

export const patientInvoiceDiscountDecidedSchema = z.strictObject({
  patientInvoiceId: uuid,
  decision: discountDecision,
  labBusinessDay: day,
});
export type PatientInvoiceDiscountDecided = z.infer<typeof patientInvoiceDiscountDecidedSchema>;
