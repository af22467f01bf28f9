// App versions: stated on every request to the lab's server, which holds back an app below the lab's minimum.
import { z } from 'zod';

export const APP_VERSION_HEADER = 'orvane-app-version';

/** Major, minor and patch. */
export type AppVersion = readonly [number, number, number];

const VERSION = /^(0|[1-9]\d*)\.(0|[1-9]\d*)\.(0|[1-9]\d*)$/;

/** For settings, where an unreadable version has to be caught. */
export function readAppVersion(text: string): AppVersion | null {
  const parts = VERSION.exec(text);
  return parts && [Number(parts[1]), Number(parts[2]), Number(parts[3])];
}

/** A version as a request states it. One that cannot be read is the lowest, so that any minimum holds it back. */
export function parseAppVersion(value: unknown): AppVersion {
  return (typeof value === 'string' && readAppVersion(value)) || [0, 0, 0];
}

export function compareAppVersions(a: AppVersion, b: AppVersion): -1 | 0 | 1 {
  const difference = a[0] - b[0] || a[1] - b[1] || a[2] - b[2];
  if (difference === 0) return 0;
  return difference < 0 ? -1 : 1;
}

/** The server's answer, with status 426, to an app below the lab's minimum. */
export const upgradeRequiredSchema = z.object({ code: z.literal('UPGRADE_REQUIRED'), minimumAppVersion: z.string() });
export type UpgradeRequired = z.infer<typeof upgradeRequiredSchema>;
