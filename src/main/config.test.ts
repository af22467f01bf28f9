import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { loadConfig } from './config.ts';

const BUILT_IN = 'https://lab.example';
const IDENTITY = {
  ORVANE_LAB_COMPUTER_TOKEN: 'token',
  ORVANE_LAB_COMPUTER_ID: '0190a000-0000-7000-8000-000000000001',
  ORVANE_LAB_ID: '0190a000-0000-7000-8000-000000000002',
};

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'orvane-config-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

function load(
  file: string | undefined,
  { env = {}, isPackaged = false, builtInServerUrl = undefined as string | undefined } = {},
) {
  if (file !== undefined) writeFileSync(join(folder, 'lab-config.json'), file);
  return loadConfig({ userDataDir: folder, env, allowEnvOverrides: !isPackaged, builtInServerUrl });
}
const problems = (...args: Parameters<typeof load>) => {
  const loaded = load(...args);
  return loaded.ok ? [] : loaded.problems;
};

describe('the server address', () => {
  it.each([
    ['the built-in one without a file', undefined, { builtInServerUrl: BUILT_IN }, BUILT_IN],
    ['the built-in one when the file holds a list', '[]', { builtInServerUrl: BUILT_IN }, BUILT_IN],
    [
      "the file's before the built-in one",
      '{"serverUrl":"https://a.example"}',
      { builtInServerUrl: BUILT_IN },
      'https://a.example',
    ],
    [
      "the environment's before all",
      '{"serverUrl":"x"}',
      { env: { ORVANE_SERVER_URL: 'http://localhost:1' } },
      'http://localhost:1',
    ],
  ])('is %s', (_, file, options, serverUrl) => {
    expect(load(file, options)).toEqual({ ok: true, config: { serverUrl }, identityOverride: null });
  });

  it.each([
    ['no address at all', undefined, {}],
    ['null, which the built-in one does not replace', '{"serverUrl":null}', { builtInServerUrl: BUILT_IN }],
    ['a name and password in it', '{"serverUrl":"https://me:secret@lab.example"}', {}],
    ['another scheme', '{"serverUrl":"ftp://lab.example"}', {}],
    ['plain http in an installed copy', '{"serverUrl":"http://lab.example"}', { isPackaged: true }],
    ['the environment in an installed copy', undefined, { isPackaged: true, env: { ORVANE_SERVER_URL: BUILT_IN, ...IDENTITY } }],
  ])('is refused: %s', (_, file, options) => {
    expect(problems(file, options)).toEqual(['serverUrl']);
  });
});

it('a file that is not JSON is told apart from one that can’t be read', () => {
  expect(problems('{"serverUrl":"https://a.example",}')).toEqual(['lab-config.json is not valid JSON']);
  rmSync(join(folder, 'lab-config.json'));
  mkdirSync(join(folder, 'lab-config.json'));
  expect(problems(undefined, { builtInServerUrl: BUILT_IN })).toEqual(['lab-config.json could not be read']);
});

describe('a development identity', () => {
  it('replaces an activation if it is complete', () => {
    expect(load(undefined, { env: IDENTITY, builtInServerUrl: BUILT_IN })).toMatchObject({
      identityOverride: { labComputerToken: 'token', labId: IDENTITY.ORVANE_LAB_ID, labName: 'Development' },
    });
  });

  it('is refused if it is incomplete, and reported after the problems of the file', () => {
    const env = { ORVANE_LAB_ID: IDENTITY.ORVANE_LAB_ID, ORVANE_LAB_COMPUTER_TOKEN: '' };
    expect(problems(undefined, { env })).toEqual(['serverUrl', 'ORVANE_LAB_COMPUTER_TOKEN', 'ORVANE_LAB_COMPUTER_ID']);
  });
});
