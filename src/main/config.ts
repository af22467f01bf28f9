import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ActivateResponse } from '@orvane/contracts';
import { z } from 'zod';

export const CONFIG_FILE_NAME = 'lab-config.json';

/** Which environment variable stands in for which field of the file, in runs from the sources. */
export const ENV_OVERRIDES = { serverUrl: 'ORVANE_SERVER_URL' } as const;

/** What the lab of a development identity is called. */
export const OVERRIDE_LAB_NAME = 'Development';

/** An activated computer without an activation, for development. */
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
  /** True for runs from the sources only; allows plain http as well. */
  allowEnvOverrides: boolean;
  builtInServerUrl?: string | undefined;
}

/** Reads where the lab's server is. The file never holds an identity, a token or a person. */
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

/** All three variables or none: a partial set is a mistake, never a reason to fall back to the stored identity. */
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
    const value: unknown = JSON.parse(text.replace(/^\uFEFF/, '')); // some editors put a mark before the text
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
