import type { TestProject } from 'vitest/node';
import { makeScratchFolder } from '../../packages/ui-kit/test/scratch-folder.ts';
import { buildApplication } from '../build.ts';
import { installForPrintTests, installSystemPackages } from '../system-packages.ts';

declare module 'vitest' {
  export interface ProvidedContext {
    /** The folder that contains the data folders of all applications started by the tests. */
    dataFolders: string;
    /** Whether the tests of the print dialog can run on this computer. */
    canPrint: boolean;
  }
}

export default async function setUp(project: TestProject) {
  installSystemPackages({ withKeyStore: true });
  const missing = installForPrintTests();
  if (missing.length > 0)
    console.log(`The tests of the print dialog are left out, because these are missing: ${missing.join(', ')}`);
  project.provide('canPrint', process.platform === 'linux' && missing.length === 0);
  await buildApplication();
  const folder = makeScratchFolder();
  project.provide('dataFolders', folder.path);
  return folder.remove;
}
