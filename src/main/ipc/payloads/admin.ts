/*
 * Checks the payloads for the audit log, staff, staff roles, logins and the signatories of
 * reports. The fields come mostly from the shared contracts, and an `id` is added where a request
 * concerns an existing record.
 */
import {
  auditQuerySchema,
  loginCreateRequestSchema,
  patientInvoiceReportSignatoryCreateRequestSchema,
  patientInvoiceReportSignatoryUpdateRequestSchema,
  staffCreateRequestSchema,
  staffRoleCreateRequestSchema,
  staffRoleUpdateRequestSchema,
  staffUpdateRequestSchema,
  uuid,
} from '@orvane/contracts';
import { z } from 'zod';

/** The filters of the audit log. Without a limit, the server decides how many entries a page has. */
export const listAuditSchema = auditQuerySchema.extend({ limit: z.int().min(1).max(100).optional() }).strict();
/**
 * One request serves both creating and updating. The variant for updates requires an `id`, which
 * must be a UUID.
 */
export const saveStaffSchema = z.union([staffCreateRequestSchema, staffUpdateRequestSchema.extend({ id: uuid })]);
export const createLoginSchema = loginCreateRequestSchema.extend({ id: uuid });

export const saveStaffRoleSchema = z.union([staffRoleCreateRequestSchema, staffRoleUpdateRequestSchema.extend({ id: uuid })]);
export const savePatientInvoiceReportSignatorySchema = z.union([
  patientInvoiceReportSignatoryCreateRequestSchema,
  patientInvoiceReportSignatoryUpdateRequestSchema.extend({ id: uuid }),
]);
