// Schemas for checking requests, used by several files in this folder.
import { labReasonSchema, upTo, uuid } from '@orvane/contracts';
import { REASON_MAX } from '@orvane/domain';
import { z } from 'zod';

/** The maximum number of patients, invoices or lab tests that a request may contain or ask for. */
export const MAX_LIST = 500;

export const noPayload = z.undefined();

export const text = (max: number) => z.string().refine(upTo(max));
export const filledText = (max: number) => text(max).min(1);

/** A password or PIN that a user typed. */
export const secret = filledText(1024);
export const reason = text(REASON_MAX);
export const modeCode = filledText(50);
export const limit = z.int().min(1).max(MAX_LIST);

export const goAheadReason = labReasonSchema.nullable();
export const labTestIds = z.array(uuid).min(1).max(MAX_LIST);

export const idSchema = z.strictObject({ id: uuid });
/** The id of a staff member or a computer, and the user's reason for the change. */
export const reasonSchema = z.strictObject({ id: uuid, reason: z.string().trim().min(1).refine(upTo(REASON_MAX)) });
export const patientInvoiceOnlySchema = z.strictObject({ patientInvoiceId: uuid });
