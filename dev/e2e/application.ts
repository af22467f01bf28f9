// Starts the real application for a test, with its own process, window, database, key store and data folder.
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { inject } from 'vitest';
import { driveWindow } from '../driven-window.ts';

const started: ChildProcess[] = [];

/** Ends this program when the test file has ended, even if a test failed. */
export const endAfterTests = (program: ChildProcess): void => void started.push(program);

/** Ends every application that a test file started, so that a failed test leaves nothing running. */
export function endApplications(): void {
  for (const child of started.splice(0)) child.kill('SIGKILL');
}

const root = join(import.meta.dirname, '../..');

interface StartOptions {
  /** The folder for the application's data. By default, a new folder is created. */
  userData?: string;
  /** The content of `lab-config.json`, which is written before the application starts. */
  config?: unknown;
  env?: NodeJS.ProcessEnv;
  /** The script to start. The default is the script of `npm start`, which also provides a demo lab and a key store. */
  script?: string;
}

export interface Application {
  readonly userData: string;
  readonly page: Page;
  readonly browser: Browser;
  readonly process: ChildProcess;
  /** Everything that the application wrote to the terminal. */
  output(): string;
  /** Resolves with the exit code when the application has ended, or with null if a signal ended it. */
  readonly ended: Promise<number | null>;
  /** Quits the application as a user would. */
  close(): Promise<void>;
}

export function newUserData(): string {
  return mkdtempSync(join(inject('dataFolders'), 'run-'));
}

/** Starts the application without waiting for its window. */
export function launch({ userData = newUserData(), config, env, script = join(root, 'dev/start.mjs') }: StartOptions = {}) {
  if (config !== undefined) writeFileSync(join(userData, 'lab-config.json'), JSON.stringify(config));
  const child = spawn(process.execPath, [script], {
    env: { ...process.env, ORVANE_USER_DATA: userData, ORVANE_DEBUG_PORT: '0', ORVANE_IS_BUILT: '1', ...env },
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  started.push(child);
  let output = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream.setEncoding('utf8').on('data', (text: string) => {
      output += text;
    });
  }
  const ended = new Promise<number | null>(resolve => child.on('close', resolve));
  return { userData, process: child, output: () => output, ended };
}

export async function startApplication(options: StartOptions = {}): Promise<Application> {
  const launched = launch(options);
  const driven = await Promise.race([
    driveWindow(join(launched.userData, 'window')),
    launched.ended.then(code => Promise.reject(new Error(`The application ended with ${code}:\n${launched.output()}`))),
  ]);
  return {
    ...launched,
    ...driven,
    async close() {
      launched.process.kill('SIGTERM');
      await launched.ended;
    },
  };
}
