// The lab's staff and their logins: the requests of administrators and the server's responses.
import { REASON_MAX } from '@orvane/domain';
import { z } from 'zod';
import { newPasswordSchema } from '../access/index.ts';
import {
  displayNameSchema,
  hasNoNul,
  idList,
  instant,
  isNotBlank,
  isWellFormed,
  upTo,
  usernameSchema,
  uuid,
} from '../shared/index.ts';

export const staffCreateRequestSchema = z.strictObject({
  name: displayNameSchema,
  title: displayNameSchema.nullish(),
  staffRoleIds: idList.default([]),
});
export type StaffCreateRequest = z.infer<typeof staffCreateRequestSchema>;

export const staffUpdateRequestSchema = z.strictObject({
  name: displayNameSchema.optional(),
  title: displayNameSchema.nullish(),
  staffRoleIds: idList.optional(),
});
export type StaffUpdateRequest = z.infer<typeof staffUpdateRequestSchema>;

const reason = z.string().refine(upTo(REASON_MAX)).refine(hasNoNul).refine(isWellFormed);

export const reasonRequestSchema = z.strictObject({ reason: reason.optional() });
export type ReasonRequest = z.infer<typeof reasonRequestSchema>;

export const requiredReasonRequestSchema = z.strictObject({ reason: reason.refine(isNotBlank) });
export type RequiredReasonRequest = z.infer<typeof requiredReasonRequestSchema>;

/** The temporary password is sent only in this response. The user must change it at the next login. */
export const passwordResetResponseSchema = z.object({ temporaryPassword: z.string() });
export type PasswordResetResponse = z.infer<typeof passwordResetResponseSchema>;

/** Adds a person from another lab of the company, found by their user name. */
export const staffAddToLabRequestSchema = z.strictObject({ username: usernameSchema, staffRoleIds: idList.default([]) });
export type StaffAddToLabRequest = z.infer<typeof staffAddToLabRequestSchema>;

export const loginCreateRequestSchema = z.strictObject({ username: usernameSchema, password: newPasswordSchema });
export type LoginCreateRequest = z.infer<typeof loginCreateRequestSchema>;

export const staffSummarySchema = z.object({
  id: uuid,
  name: z.string(),
  title: z.string().nullish(),
  deactivatedAt: instant.nullable(),
  staffRoleIds: z.array(uuid),
  /** Null if the person has no login. */
  username: z.string().nullable(),
  worksAtOtherLabs: z.boolean(),
});
export type StaffSummary = z.infer<typeof staffSummarySchema>;
