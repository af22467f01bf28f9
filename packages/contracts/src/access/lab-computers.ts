// Enrolling a computer with the lab's server, and the list of the lab's computers.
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
  /** The version the computer last stated. */
  appVersion: z.string().nullish(),
  appVersionSeenAt: instant.nullish(),
});
export type LabComputer = z.infer<typeof labComputerSchema>;

/** Every computer of the lab, retired ones too. */
export const labComputerListSchema = z.object({
  labComputers: z.array(labComputerSchema),
  /** The computer asking, when the server knows it. */
  ownLabComputerId: uuid.nullish(),
  features: z.array(z.object({ name: z.string(), label: z.string(), switchedOnAt: instant })).optional(),
  /** A computer below this version stops syncing until it is updated. */
  minAppVersion: z.string().nullish(),
});
export type LabComputerList = z.infer<typeof labComputerListSchema>;
