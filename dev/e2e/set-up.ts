import type { TestProject } from 'vitest/node';
import { makeScratchFolder } from '../../packages/ui-kit/test/scratch-folder.ts';
import { buildApplication } from '../build.ts';
import { installSystemPackages } from '../system-packages.ts';

declare module 'vitest' {
  export interface ProvidedContext {
    /** The folder that contains the data folders of all applications started by the tests. */
    dataFolders: string;
  }
}

export default async function setUp(project: TestProject) {
  installSystemPackages({ withKeyStore: true });
  await buildApplication();
  const folder = makeScratchFolder();
  project.provide('dataFolders', folder.path);
  return folder.remove;
}
