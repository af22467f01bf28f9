// Features that the server switches on for each lab separately, once the lab's computers have a version that supports them.
import { z } from 'zod';
import { instant, uuid } from '../shared/index.ts';

/** The features that this version of the application supports. */
export const LAB_FEATURES = ['letterhead-designer', 'rule-conditions'] as const;

export const labFeatureStateSchema = z.object({
  name: z.string(),
  label: z.string(),
  /** The lowest version that supports the feature. */
  appVersion: z.string(),
  on: z.boolean(),
  switchedOnAt: instant.nullable(),
  switchedOnBy: z.string().nullable(),
  switchedOffAt: instant.nullable(),
});

export const labFeatureComputerSchema = z.object({
  id: uuid,
  name: z.string().nullable(),
  /** The application's version at the computer's last request. */
  appVersion: z.string().nullable(),
  lastSyncedAt: instant.nullable(),
  /** True if the computer is neither blocked nor retired and has synced in the last 30 days. */
  active: z.boolean(),
});

export const labFeaturesSchema = z.object({
  minAppVersion: z.string().nullable(),
  features: z.array(labFeatureStateSchema),
  computers: z.array(labFeatureComputerSchema),
});

/** The response if a feature can't be switched on because some computers don't support it yet. */
export const computersNotReadySchema = z.object({
  code: z.literal('COMPUTERS_NOT_READY'),
  computers: z.array(labFeatureComputerSchema),
});
