/*
 * Checks the payloads for selecting and renaming a lab, and for changes to company admins, which
 * require a reason.
 */
import { labCreateRequestSchema, uuid } from '@orvane/contracts';
import { z } from 'zod';
import { reason } from './shared.ts';

export const pickLabSchema = z.strictObject({ labId: uuid });
export const labRenameSchema = labCreateRequestSchema.extend({ id: uuid });
export const companyAdminReasonSchema = z.strictObject({ staffId: uuid, reason });
export const companyAdminActiveSchema = companyAdminReasonSchema.extend({ active: z.boolean() });
