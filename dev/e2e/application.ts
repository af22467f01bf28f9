// Starts the real application for a test: its own process, window, database and key store, on a data folder of its own.
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Browser, Page } from 'playwright-core';
import { inject } from 'vitest';
import { driveWindow } from '../driven-window.ts';

const started: ChildProcess[] = [];

/** Ends all that a test file started: one that fails half-way leaves nothing running. */
export function endApplications(): void {
  for (const child of started.splice(0)) child.kill('SIGKILL');
}

const root = join(import.meta.dirname, '../..');

interface StartOptions {
  /** The data folder of an earlier start; a new one otherwise. */
  userData?: string;
  /** Written to lab-config.json before the start. */
  config?: unknown;
  env?: NodeJS.ProcessEnv;
  /** The script to start; the one behind `npm start` unless the test is about a computer without its help. */
  script?: string;
}

export interface Application {
  readonly userData: string;
  /** The window's page, as the person sees it. */
  readonly page: Page;
  readonly browser: Browser;
  readonly process: ChildProcess;
  /** All that it wrote to the terminal. */
  output(): string;
  /** The code with which it ended. */
  readonly ended: Promise<number | null>;
  /** Ends it as a quit does. */
  close(): Promise<void>;
}

export function newUserData(): string {
  return mkdtempSync(join(inject('dataFolders'), 'run-'));
}

/** Starts a copy without waiting for a window. */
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
