// Roles: the permissions and the limits that staff hold through them.
import { z } from 'zod';
import { basisPoints, displayNameSchema, paise, permissionList, uuid } from '../shared/index.ts';

export const staffRoleCreateRequestSchema = z.strictObject({ name: displayNameSchema, permissions: permissionList });
export type StaffRoleCreateRequest = z.infer<typeof staffRoleCreateRequestSchema>;

export const staffRoleUpdateRequestSchema = staffRoleCreateRequestSchema.partial();
export type StaffRoleUpdateRequest = z.infer<typeof staffRoleUpdateRequestSchema>;

/** How far a discount or a refund may go unasked: an absent limit is 0, a refund limit of null is none at all. */
export const staffLimits = { discountLimitBp: basisPoints.optional(), refundLimitPaise: paise.nullish() };

export const staffRoleSummarySchema = z.object({
  id: uuid,
  name: z.string(),
  permissions: z.array(z.string()),
  ...staffLimits,
});
export type StaffRoleSummary = z.infer<typeof staffRoleSummarySchema>;
