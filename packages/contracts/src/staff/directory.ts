// The list of staff that every computer stores, to check logins and permissions offline. It contains no passwords and no user
// names.
import { fitText, LOGGED_TEXT_MAX } from '@orvane/domain';
import { z } from 'zod';
import { instant, revision, uuid } from '../shared/index.ts';
import { staffLimits } from './roles.ts';

export const directorySchema = z.object({
  version: revision,
  /**
   * This lab's users, including deactivated ones. Deactivated users have no access, and neither do people who aren't in the list.
   */
  staff: z.array(
    z.object({
      id: uuid,
      name: z.string().transform(name => fitText(name, LOGGED_TEXT_MAX)),
      deactivatedAt: instant.nullable(),
      permissions: z.array(z.string()),
      ...staffLimits,
    }),
  ),
  /**
   * The values of these settings aren't limited here, because newer servers may allow more than this version of the application.
   */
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
