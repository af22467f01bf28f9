// Features that are switched on for one lab at a time, once its computers run a version that knows them.
import { z } from 'zod';
import { instant, uuid } from '../shared/index.ts';

/** The features that this app knows. */
export const LAB_FEATURES = ['letterhead-designer', 'rule-conditions'] as const;

export const labFeatureStateSchema = z.object({
  name: z.string(),
  label: z.string(),
  /** The version that the feature needs. */
  appVersion: z.string(),
  on: z.boolean(),
  switchedOnAt: instant.nullable(),
  switchedOnBy: z.string().nullable(),
  switchedOffAt: instant.nullable(),
});

export const labFeatureComputerSchema = z.object({
  id: uuid,
  name: z.string().nullable(),
  /** The version that the computer last stated. */
  appVersion: z.string().nullable(),
  lastSyncedAt: instant.nullable(),
  /** Neither blocked nor retired, and synced in the last 30 days. */
  active: z.boolean(),
});

export const labFeaturesSchema = z.object({
  minAppVersion: z.string().nullable(),
  features: z.array(labFeatureStateSchema),
  computers: z.array(labFeatureComputerSchema),
});

/** The server's refusal to switch a feature on, naming the computers that are not ready for it. */
export const computersNotReadySchema = z.object({
  code: z.literal('COMPUTERS_NOT_READY'),
  computers: z.array(labFeatureComputerSchema),
});
