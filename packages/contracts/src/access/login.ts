// Logging in to the lab's server, and what the server says of the person who did.
import { z } from 'zod';
import { hasNoNul, instant, requestId, upTo, uuid } from '../shared/index.ts';
import { newPasswordSchema, passwordSchema } from './passwords.ts';

/** Open, so that the authenticator code which an older app still sends is dropped. */
export const loginRequestSchema = z.object({
  username: z.string().min(1).refine(upTo(254)).toLowerCase().refine(hasNoNul),
  password: passwordSchema,
});
export type LoginRequest = z.infer<typeof loginRequestSchema>;

export const sessionProfileSchema = z.object({
  staffId: uuid,
  /** The person's home lab. */
  labId: uuid,
  name: z.string(),
  permissions: z.array(z.string()),
  labs: z.array(z.object({ id: uuid, name: z.string() })),
  /** The lab in which the person's online screens act. */
  actingLabId: uuid,
  offlineDays: z.int(),
  lockMinutes: z.int(),
  serverTime: instant,
  companyAdmin: z.boolean().default(false),
});
export type SessionProfile = z.infer<typeof sessionProfileSchema>;

export const loginResponseSchema = z.discriminatedUnion('status', [
  z.object({ status: z.literal('ok'), token: z.string().optional(), profile: sessionProfileSchema }),
  /** The change token allows nothing but the new password. */
  z.object({ status: z.literal('password-change-required'), changeToken: z.string() }),
]);
export type LoginResponse = z.infer<typeof loginResponseSchema>;

export const passwordChangeRequestSchema = z.object({ currentPassword: passwordSchema, newPassword: newPasswordSchema });

export const labPickRequestSchema = z.strictObject({ labId: requestId });
