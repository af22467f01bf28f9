// The list of staff that every computer stores, to check logins and permissions offline. It contains no passwords and no user
// names.
import { fitText, LOGGED_TEXT_MAX } from '@orvane/domain';
import { z } from 'zod';
import { instant, revision, uuid } from '../shared/index.ts';
import { staffLimits } from './roles.ts';

export const directorySchema = z.object({
  version: revision,
  /** This lab's users, including deactivated ones. A person who isn't in the list has no access any more. */
  staff: z.array(
    z.object({
      id: uuid,
      name: z.string().transform(name => fitText(name, LOGGED_TEXT_MAX)),
      deactivatedAt: instant.nullable(),
      permissions: z.array(z.string()),
      ...staffLimits,
    }),
  ),
  /** These settings aren't checked against the limits in this version of the application, since newer servers may allow more. */
  settings: z.object({
    offlineDays: z.int(),
    lockMinutes: z.int(),
    timeZone: z.string().optional(),
    sloAtRiskPercent: z.int().optional(),
    keepMonths: z.int().nullish(),
    /** The names of the features that are switched on for this lab. */
    features: z.array(z.string()).optional(),
  }),
});
export type Directory = z.infer<typeof directorySchema>;
