// Requests and responses for logging in to the lab's server.
import { z } from 'zod';
import { hasNoNul, instant, requestId, upTo, uuid } from '../shared/index.ts';
import { newPasswordSchema, passwordSchema } from './passwords.ts';

/** Unknown keys are dropped, not refused, because older apps still send an authenticator code. */
export const loginRequestSchema = z.object({
  username: z.string().min(1).refine(upTo(254)).toLowerCase().refine(hasNoNul),
  password: passwordSchema,
});
export type LoginRequest = z.infer<typeof loginRequestSchema>;

export const sessionProfileSchema = z.object({
  staffId: uuid,
  /** The id of the lab to which the user's computer belongs. */
  labId: uuid,
  name: z.string(),
  permissions: z.array(z.string()),
  labs: z.array(z.object({ id: uuid, name: z.string() })),
  /** The lab whose data users see and change on screens that use the server. Other screens use this computer's lab. */
  actingLabId: uuid,
  offlineDays: z.int(),
  lockMinutes: z.int(),
  serverTime: instant,
  companyAdmin: z.boolean().default(false),
});
export type SessionProfile = z.infer<typeof sessionProfileSchema>;

export const loginResponseSchema = z.discriminatedUnion('status', [
  z.object({ status: z.literal('ok'), token: z.string().optional(), profile: sessionProfileSchema }),
  /** The response if the user must first choose a new password. `changeToken` allows nothing else. */
  z.object({ status: z.literal('password-change-required'), changeToken: z.string() }),
]);
export type LoginResponse = z.infer<typeof loginResponseSchema>;

export const passwordChangeRequestSchema = z.object({ currentPassword: passwordSchema, newPassword: newPasswordSchema });

export const labPickRequestSchema = z.strictObject({ labId: requestId });
