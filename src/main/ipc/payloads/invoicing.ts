/*
 * Checks the payloads for invoicing: drafts, payments and refunds, discounts, and the accounts of
 * clients. Drafts and simple requests are written out here as strict objects. Decisions, client
 * payments and opening balances take their fields from shared contracts and add the ids of the
 * records concerned.
 */
import {
  clientOpeningBalanceRequestSchema,
  clientOpeningBalanceVoidRequestSchema,
  clientPaymentRequestSchema,
  day,
  discountInputSchema,
  issueStatementRequestSchema,
  money,
  month,
  paise,
  patientInvoiceDiscountDecisionRequestSchema,
  setInvoiceCodeRequestSchema,
  setStaffRoleLimitsRequestSchema,
  upTo,
  uuid,
} from '@orvane/contracts';
import { z } from 'zod';
import { limit, modeCode, reason, text } from './shared.ts';

const shortText = text(100);
/**
 * The same limits apply to the tags of a whole invoice and to those of a single item: at most 50
 * tags, each checked as a short text.
 */
const tags = z.array(shortText).max(50);

/**
 * The lists have upper limits but no lower ones, so a draft without items or payments passes.
 * `clientId` must be sent even if it is null. If `clientPays` is missing, it becomes null, whereas
 * a missing `toldTotalPaise` stays missing.
 */
export const draftSchema = z.strictObject({
  patientId: uuid,
  patientInvoiceChannelId: uuid,
  clientId: uuid.nullable(),
  patientInvoiceDoctorId: uuid.nullable(),
  patientInvoiceDoctorName: z.string().trim().refine(upTo(100)).nullable(),
  tags,
  items: z
    .array(
      z.strictObject({
        kind: z.enum(['test', 'package']),
        itemId: uuid,
        priority: z.enum(['routine', 'urgent', 'stat']),
        tags,
      }),
    )
    .max(200),
  discount: discountInputSchema.nullable(),
  serviceChargePaise: paise.nullable(),
  patientPayments: z.array(z.strictObject({ modeCode, amountPaise: money })).max(20),
  clientPays: z.boolean().nullable().default(null),
  toldTotalPaise: paise.optional(),
});

export const findItemsSchema = z.strictObject({ query: text(200) });
/**
 * The search text and both switches can be left out, so a list can be requested without filters.
 */
export const listPatientInvoicesSchema = z.strictObject({
  search: text(200).optional(),
  dueOnly: z.boolean().optional(),
  withRefundsDue: z.boolean().optional(),
  limit,
});

export const takePatientPaymentSchema = z.strictObject({ patientInvoiceId: uuid, modeCode, amountPaise: money });
/**
 * A refund has the same fields as a payment, plus a reason. Changes to the payment schema
 * therefore also affect refunds.
 */
export const givePatientRefundSchema = takePatientPaymentSchema.extend({ reason });
export const cancelPatientInvoiceSchema = z.strictObject({ patientInvoiceId: uuid, reason });

export const staffRoleLimitsSchema = setStaffRoleLimitsRequestSchema;
export const invoiceCodeSchema = setInvoiceCodeRequestSchema.extend({ labComputerId: uuid });
export const decideSchema = patientInvoiceDiscountDecisionRequestSchema.extend({ patientInvoiceId: uuid });

export const monthSchema = z.strictObject({ month });
export const clientOnlySchema = z.strictObject({ clientId: uuid });
/**
 * Either end of the range can be null, but both keys must be present.
 */
export const dayBookSchema = clientOnlySchema.extend({ from: day.nullable(), to: day.nullable() });
/**
 * The contract's fields are combined with the client's id. `id` may be left out here and for an
 * opening balance, but voiding an opening balance requires it.
 */
export const clientPaymentSchema = clientPaymentRequestSchema.extend({ id: uuid.optional(), clientId: uuid });
export const clientOpeningBalanceSchema = clientOpeningBalanceRequestSchema.extend({ id: uuid.optional(), clientId: uuid });
export const voidOpeningSchema = clientOpeningBalanceVoidRequestSchema.extend({ id: uuid });
export const issueStatementSchema = issueStatementRequestSchema.extend({ clientId: uuid });
