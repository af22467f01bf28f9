// Requests and responses for activating a computer at the lab's server, and for the list of the lab's computers.
import { z } from 'zod';
import { displayNameSchema, hasNoNul, instant, upTo, uuid } from '../shared/index.ts';

export const labComputerActivationCodeResponseSchema = z.object({ code: z.string(), expiresAt: instant });
export type LabComputerActivationCodeResponse = z.infer<typeof labComputerActivationCodeResponseSchema>;

export const activateRequestSchema = z.object({
  code: z.string().min(1).refine(upTo(64)).refine(hasNoNul),
  name: displayNameSchema,
});

export const activateResponseSchema = z.object({
  labComputerId: uuid,
  labComputerToken: z.string(),
  labId: uuid,
  labName: z.string(),
});
export type ActivateResponse = z.infer<typeof activateResponseSchema>;

const labComputerSchema = z.object({
  id: uuid,
  name: z.string().nullable(),
  blockedAt: instant.nullable(),
  createdAt: instant,
  invoiceCode: z.string().nullish(),
  retiredAt: instant.nullish(),
  /** The application's version at the computer's last request. */
  appVersion: z.string().nullish(),
  appVersionSeenAt: instant.nullish(),
});
export type LabComputer = z.infer<typeof labComputerSchema>;

/** All computers of the lab, including retired ones. */
export const labComputerListSchema = z.object({
  labComputers: z.array(labComputerSchema),
  /** The id of the computer that sent the request, if the server knows it. */
  ownLabComputerId: uuid.nullish(),
  features: z.array(z.object({ name: z.string(), label: z.string(), switchedOnAt: instant })).optional(),
  /** Computers with a lower version stop syncing until they are updated. */
  minAppVersion: z.string().nullish(),
});
export type LabComputerList = z.infer<typeof labComputerListSchema>;
