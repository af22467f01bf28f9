import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { TestProject } from 'vitest/node';
import { buildApplication } from '../build.ts';
import { installSystemPackages } from '../system-packages.ts';

declare module 'vitest' {
  export interface ProvidedContext {
    /** Holds the data folders of all applications that the tests start. */
    dataFolders: string;
  }
}

/** The last browser may still be writing to its profile. */
const LAST_WRITES_MS = 500;

export default async function setUp(project: TestProject) {
  installSystemPackages({ withKeyStore: true });
  await buildApplication();
  const folder = mkdtempSync(join(tmpdir(), 'orvane-e2e-'));
  project.provide('dataFolders', folder);
  return async () => {
    await wait(LAST_WRITES_MS);
    rmSync(folder, { recursive: true, force: true });
  };
}
