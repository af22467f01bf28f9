// Staff roles, from which users get their permissions and limits.
import { z } from 'zod';
import { basisPoints, displayNameSchema, paise, permissionList, uuid } from '../shared/index.ts';

export const staffRoleCreateRequestSchema = z.strictObject({ name: displayNameSchema, permissions: permissionList });
export type StaffRoleCreateRequest = z.infer<typeof staffRoleCreateRequestSchema>;

export const staffRoleUpdateRequestSchema = staffRoleCreateRequestSchema.partial();
export type StaffRoleUpdateRequest = z.infer<typeof staffRoleUpdateRequestSchema>;

/** How high discounts and refunds may be without approval. A missing limit means 0. A refund limit of null means no limit. */
export const staffLimits = { discountLimitBp: basisPoints.optional(), refundLimitPaise: paise.nullish() };

export const staffRoleSummarySchema = z.object({
  id: uuid,
  name: z.string(),
  permissions: z.array(z.string()),
  ...staffLimits,
});
export type StaffRoleSummary = z.infer<typeof staffRoleSummarySchema>;
