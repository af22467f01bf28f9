// Requests by which administrators change the invoicing setup on the server. Unknown keys are refused.
import { z } from 'zod';
import { basisPoints, displayNameSchema, paise, upTo, uuid } from '../shared/index.ts';
import { businessContactRequestShape, patientInvoiceDoctorContactRequestShape } from './contacts.ts';
import { itemKind, rateSchema, settingCode } from './invoices.ts';

const hidden = z.boolean().default(false);

/** The id of the record to change. Missing for a new record, which then gets a new id. */
const savedId = uuid.optional();

export const savePatientInvoiceChannelRequestSchema = z.strictObject({
  id: savedId,
  name: displayNameSchema,
  serviceChargePaise: paise.nullable(),
  hidden,
});
export type SavePatientInvoiceChannelRequest = z.infer<typeof savePatientInvoiceChannelRequestSchema>;

export const saveClientRequestSchema = z.strictObject({
  id: savedId,
  patientInvoiceChannelId: uuid,
  name: displayNameSchema,
  clientPays: z.boolean(),
  percentOffBp: basisPoints.nullable(),
  hidden,
  ...businessContactRequestShape,
});
export type SaveClientRequest = z.infer<typeof saveClientRequestSchema>;

export const removeRateRequestSchema = z.strictObject({ clientId: uuid, itemKind, itemId: uuid });
export type RemoveRateRequest = z.infer<typeof removeRateRequestSchema>;

export const saveRateRequestSchema = removeRateRequestSchema.extend({ rate: rateSchema });
export type SaveRateRequest = z.infer<typeof saveRateRequestSchema>;

export const savePatientInvoiceDoctorRequestSchema = z.strictObject({
  id: savedId,
  name: displayNameSchema,
  hidden,
  ...patientInvoiceDoctorContactRequestShape,
});
export type SavePatientInvoiceDoctorRequest = z.infer<typeof savePatientInvoiceDoctorRequestSchema>;

export const saveTagRequestSchema = z.strictObject({ id: savedId, name: displayNameSchema, hidden });
export type SaveTagRequest = z.infer<typeof saveTagRequestSchema>;

export const savePaymentModeRequestSchema = z.strictObject({
  code: settingCode,
  name: displayNameSchema,
  hidden,
  atCounter: z.boolean().optional(),
});
export type SavePaymentModeRequest = z.infer<typeof savePaymentModeRequestSchema>;

export const savePatientInvoiceDiscountReasonRequestSchema = z.strictObject({
  code: settingCode,
  name: displayNameSchema,
  hidden,
});
export type SavePatientInvoiceDiscountReasonRequest = z.infer<typeof savePatientInvoiceDiscountReasonRequestSchema>;

export const setTaxRateRequestSchema = z.strictObject({ taxRateBp: basisPoints });

export const setStaffRoleLimitsRequestSchema = z.strictObject({
  staffRoleId: uuid,
  discountLimitBp: basisPoints,
  /** The highest amount that users with this role may give back in a single refund. Null means no limit. */
  refundLimitPaise: paise.nullable(),
});
export type SetStaffRoleLimitsRequest = z.infer<typeof setStaffRoleLimitsRequestSchema>;

export const staffRoleLimitsAnswerSchema = z.object(setStaffRoleLimitsRequestSchema.shape);
export type StaffRoleLimitsAnswer = z.infer<typeof staffRoleLimitsAnswerSchema>;

/**
 * Sets the code with which a computer's invoice numbers begin, or removes it with null. The code's format is checked only when an
 * invoice is numbered.
 */
export const setInvoiceCodeRequestSchema = z.strictObject({ code: z.string().refine(upTo(100)).nullable() });
export type SetInvoiceCodeRequest = z.infer<typeof setInvoiceCodeRequestSchema>;
