// Reads the published file `latest.json`, which names the newest installer for each type of computer.
import { compareAppVersions, parseAppVersion } from '@orvane/contracts';
import { z } from 'zod';

export type PlatformKey = 'mac-arm64' | 'mac-x64' | 'win-x64';

export interface Installer {
  version: string;
  file: string;
  /** The file's SHA-256 hash in lower-case hexadecimal digits. */
  sha256: string;
  /** The file's size in bytes. */
  size: number;
  url: URL;
}

/** Returns the type of this computer, or undefined if there is no installer for it. */
export function platformKey(platform: NodeJS.Platform, arch: NodeJS.Architecture): PlatformKey | undefined {
  if (platform === 'darwin' && arch === 'arm64') return 'mac-arm64';
  if (platform === 'darwin' && arch === 'x64') return 'mac-x64';
  if (platform === 'win32' && arch === 'x64') return 'win-x64';
  return undefined;
}

const latestSchema = z.object({ platforms: z.record(z.string(), z.unknown()) });

/**
 * The published installer for one type of computer. Its version and file name are checked strictly, because they become parts of
 * a path.
 */
const entrySchema = z.object({
  version: z.string().regex(/^\d+\.\d+\.\d+$/),
  file: z
    .string()
    .regex(/^[A-Za-z0-9 ._-]+$/)
    .refine(name => name !== '.' && !name.includes('..')),
  sha256: z.string().regex(/^[0-9a-f]{64}$/),
  size: z.int().positive(),
});

/**
 * Returns the published installer for `platform`, or null if it isn't newer than this application. Also returns null if the
 * installer's entry in `latest` is invalid.
 */
export function pickUpdate(latest: unknown, platform: PlatformKey, appVersion: string, downloadsUrl: string): Installer | null {
  const entry = entrySchema.safeParse(latestSchema.safeParse(latest).data?.platforms[platform]).data;
  if (!entry || compareAppVersions(parseAppVersion(entry.version), parseAppVersion(appVersion)) <= 0) return null;
  return { ...entry, url: addressOf(downloadsUrl, entry.version, entry.file) };
}

export const latestUrl = (downloadsUrl: string): URL => addressOf(downloadsUrl, 'latest.json');

const addressOf = (downloadsUrl: string, ...parts: string[]): URL =>
  new URL([downloadsUrl.replace(/\/+$/, ''), ...parts.map(encodeURIComponent)].join('/'));
