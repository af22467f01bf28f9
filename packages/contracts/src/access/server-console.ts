// Requests and responses of the server's own web console. The desktop application neither sends nor reads them.
import { z } from 'zod';
import { displayNameSchema, instant, usernameSchema, uuid } from '../shared/index.ts';
import { labComputerActivationCodeResponseSchema } from './lab-computers.ts';
import { loginRequestSchema } from './login.ts';

export const totpLoginRequestSchema = z.strictObject({ ...loginRequestSchema.shape, totp: z.string().regex(/^\d{6}$/) });

export const usernameRecordSchema = z.object({ username: z.string() });

export const labWithAdminCreateRequestSchema = z.strictObject({
  name: displayNameSchema,
  slug: z
    .string()
    .trim()
    .toLowerCase()
    .regex(/^[a-z0-9](?:[a-z0-9-]{0,61}[a-z0-9])?$/),
  adminName: displayNameSchema,
  adminUsername: usernameSchema,
});

/**
 * The response to creating a lab. Only this response contains the administrator's one-time password and the activation code of
 * the lab's first computer.
 */
export const labWithAdminResponseSchema = z.object({
  lab: z.object({
    id: uuid,
    name: z.string(),
    slug: z.string().nullable(),
    createdAt: instant,
    companyName: z.string().optional(),
  }),
  adminStaffId: uuid,
  adminUsername: z.string(),
  oneTimePassword: z.string(),
  labComputerActivationCode: labComputerActivationCodeResponseSchema,
});

export const staffUsernameSchema = z.object({ staffId: uuid, name: z.string(), username: z.string() });

export const accessEndedCountsSchema = z.object({
  labComputersBlocked: z.int(),
  staffDeactivated: z.int(),
  staffSessionsEnded: z.int(),
});
