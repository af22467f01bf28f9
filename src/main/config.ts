import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ActivateResponse } from '@orvane/contracts';
import { z } from 'zod';

export const CONFIG_FILE_NAME = 'lab-config.json';

/** The environment variables that replace fields of the configuration file when the application runs from its sources. */
export const ENV_OVERRIDES = { serverUrl: 'ORVANE_SERVER_URL' } as const;

/** The lab's name during development, if environment variables identify the computer and its lab. */
export const OVERRIDE_LAB_NAME = 'Development';

/**
 * The environment variables that identify the lab and this computer during development, so that the computer needn't be
 * activated.
 */
export const identitySchema = z.object({
  ORVANE_LAB_COMPUTER_TOKEN: z.string().min(1),
  ORVANE_LAB_COMPUTER_ID: z.guid(),
  ORVANE_LAB_ID: z.guid(),
});
const IDENTITY_VARIABLES = identitySchema.keyof().options;

export type LoadedConfig =
  | { ok: true; config: { serverUrl: string }; identityOverride: ActivateResponse | null }
  | { ok: false; configPath: string; problems: string[] };

export interface ConfigSources {
  userDataDir: string;
  env: NodeJS.ProcessEnv;
  /**
   * Whether environment variables may replace values of the configuration file. True only if the application runs from its
   * sources. Plain http is then allowed too.
   */
  allowEnvOverrides: boolean;
  builtInServerUrl?: string | undefined;
}

/** Finds the address of the lab's server. The configuration file contains only this address, and no token or personal data. */
export function loadConfig({ userDataDir, env, allowEnvOverrides, builtInServerUrl }: ConfigSources): LoadedConfig {
  const configPath = join(userDataDir, CONFIG_FILE_NAME);
  const file = readConfigFile(configPath);
  if ('problem' in file) return { ok: false, configPath, problems: [file.problem] };

  const values = { ...file.values };
  if (builtInServerUrl !== undefined && !('serverUrl' in values)) values.serverUrl = builtInServerUrl;
  if (allowEnvOverrides && env[ENV_OVERRIDES.serverUrl]) values.serverUrl = env[ENV_OVERRIDES.serverUrl];

  const config = configSchema(allowEnvOverrides).safeParse(values);
  const { identity, problems } = allowEnvOverrides ? readIdentityOverride(env) : { identity: null, problems: [] };
  if (config.success && problems.length === 0) return { ok: true, config: config.data, identityOverride: identity };
  return { ok: false, configPath, problems: [...failedFields(config.error), ...problems] };
}

/**
 * For development, three environment variables can set which lab computer the program runs as. If only some of them are set, this
 * is an error, so that the stored identity isn't used by mistake.
 */
export function readIdentityOverride(env: NodeJS.ProcessEnv): { identity: ActivateResponse | null; problems: string[] } {
  const given = Object.fromEntries(IDENTITY_VARIABLES.filter(name => env[name]).map(name => [name, env[name]]));
  if (Object.keys(given).length === 0) return { identity: null, problems: [] };

  const { data, error } = identitySchema.safeParse(given);
  if (!data) return { identity: null, problems: failedFields(error) };
  const identity = {
    labComputerToken: data.ORVANE_LAB_COMPUTER_TOKEN,
    labComputerId: data.ORVANE_LAB_COMPUTER_ID,
    labId: data.ORVANE_LAB_ID,
    labName: OVERRIDE_LAB_NAME,
  };
  return { identity, problems: [] };
}

function readConfigFile(path: string): { values: Record<string, unknown> } | { problem: string } {
  let text: string;
  try {
    text = readFileSync(path, 'utf8');
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return { values: {} };
    return { problem: `${CONFIG_FILE_NAME} could not be read` };
  }
  try {
    const value: unknown = JSON.parse(text.replace(/^\uFEFF/, '')); // some editors add a byte order mark
    return { values: isRecord(value) ? value : {} };
  } catch {
    return { problem: `${CONFIG_FILE_NAME} is not valid JSON` };
  }
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const configSchema = (allowHttp: boolean) => z.object({ serverUrl: z.string().refine(text => isServerUrl(text, allowHttp)) });

function isServerUrl(text: string, allowHttp: boolean): boolean {
  const url = URL.parse(text);
  const isAllowed = url?.protocol === 'https:' || (allowHttp && url?.protocol === 'http:');
  return isAllowed && url?.username === '' && url.password === '';
}

const failedFields = (error: z.ZodError | undefined): string[] => [
  ...new Set(error?.issues.map(issue => String(issue.path[0])) ?? []),
];
