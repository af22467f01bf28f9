// The staff directory that every computer holds, to judge its staff while offline. It carries no secrets and no user names.
import { fitText, LOGGED_TEXT_MAX } from '@orvane/domain';
import { z } from 'zod';
import { instant, revision, uuid } from '../shared/index.ts';
import { staffLimits } from './roles.ts';

export const directorySchema = z.object({
  version: revision,
  /** A person who is missing here has no access to this computer's lab any more. */
  staff: z.array(
    z.object({
      id: uuid,
      name: z.string().transform(name => fitText(name, LOGGED_TEXT_MAX)),
      deactivatedAt: instant.nullable(),
      permissions: z.array(z.string()),
      ...staffLimits,
    }),
  ),
  /** Not held to the ranges of the settings: a later server may widen them. */
  settings: z.object({
    offlineDays: z.int(),
    lockMinutes: z.int(),
    timeZone: z.string().optional(),
    sloAtRiskPercent: z.int().optional(),
    keepMonths: z.int().nullish(),
    /** The names of the features that are switched on for the lab. */
    features: z.array(z.string()).optional(),
  }),
});
export type Directory = z.infer<typeof directorySchema>;
