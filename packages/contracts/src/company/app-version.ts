// The application's version, which is sent with every request to the lab's server. The server refuses versions below the lab's
// minimum.
import { z } from 'zod';

export const APP_VERSION_HEADER = 'orvane-app-version';

/** The major, minor and patch number. */
export type AppVersion = readonly [number, number, number];

const VERSION = /^(0|[1-9]\d*)\.(0|[1-9]\d*)\.(0|[1-9]\d*)$/;

/** Returns null for an invalid version. `parseAppVersion` returns 0.0.0 instead. */
export function readAppVersion(text: string): AppVersion | null {
  const parts = VERSION.exec(text);
  return parts && [Number(parts[1]), Number(parts[2]), Number(parts[3])];
}

/** The version in a request's header. An invalid version counts as 0.0.0, which is below any minimum. */
export function parseAppVersion(value: unknown): AppVersion {
  return (typeof value === 'string' && readAppVersion(value)) || [0, 0, 0];
}

export function compareAppVersions(a: AppVersion, b: AppVersion): -1 | 0 | 1 {
  const difference = a[0] - b[0] || a[1] - b[1] || a[2] - b[2];
  if (difference === 0) return 0;
  return difference < 0 ? -1 : 1;
}

/** The server's response, with status 426, if the application's version is below the lab's minimum. */
export const upgradeRequiredSchema = z.object({ code: z.literal('UPGRADE_REQUIRED'), minimumAppVersion: z.string() });
export type UpgradeRequired = z.infer<typeof upgradeRequiredSchema>;
