// What is published: one small file at the downloads address names the newest installer for each kind of computer.
import { compareAppVersions, parseAppVersion } from '@orvane/contracts';
import { z } from 'zod';

export type PlatformKey = 'mac-arm64' | 'mac-x64' | 'win-x64';

/** An installer as it was published. */
export interface Installer {
  version: string;
  file: string;
  /** In lower-case hexadecimal digits. */
  sha256: string;
  /** In bytes. */
  size: number;
  url: URL;
}

/** Undefined for a computer that no installer is made for. */
export function platformKey(platform: NodeJS.Platform, arch: NodeJS.Architecture): PlatformKey | undefined {
  if (platform === 'darwin' && arch === 'arm64') return 'mac-arm64';
  if (platform === 'darwin' && arch === 'x64') return 'mac-x64';
  if (platform === 'win32' && arch === 'x64') return 'win-x64';
  return undefined;
}

const latestSchema = z.object({ platforms: z.record(z.string(), z.unknown()) });

/** The version and the file become parts of a path. */
const entrySchema = z.object({
  version: z.string().regex(/^\d+\.\d+\.\d+$/),
  file: z
    .string()
    .regex(/^[A-Za-z0-9 ._-]+$/)
    .refine(name => name !== '.' && !name.includes('..')),
  sha256: z.string().regex(/^[0-9a-f]{64}$/),
  size: z.int().positive(),
});

/** The published installer if it is newer than this application. A broken entry is no offer, so it never reaches a lab. */
export function pickUpdate(latest: unknown, platform: PlatformKey, appVersion: string, downloadsUrl: string): Installer | null {
  const entry = entrySchema.safeParse(latestSchema.safeParse(latest).data?.platforms[platform]).data;
  if (!entry || compareAppVersions(parseAppVersion(entry.version), parseAppVersion(appVersion)) <= 0) return null;
  return { ...entry, url: addressOf(downloadsUrl, entry.version, entry.file) };
}

export const latestUrl = (downloadsUrl: string): URL => addressOf(downloadsUrl, 'latest.json');

const addressOf = (downloadsUrl: string, ...parts: string[]): URL =>
  new URL([downloadsUrl.replace(/\/+$/, ''), ...parts.map(encodeURIComponent)].join('/'));
