// Starts the real application for a test: its own process, window, database and key store, on a data folder of its own.
import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, inject } from 'vitest';

const started: ChildProcess[] = [];
// A test that fails half-way leaves nothing running.
afterAll(() => {
  for (const child of started) child.kill('SIGKILL');
});

const root = join(import.meta.dirname, '../..');

export interface StartOptions {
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
  const browser = await Promise.race([
    connect(join(launched.userData, 'window/DevToolsActivePort')),
    launched.ended.then(code => Promise.reject(new Error(`The application ended with ${code}:\n${launched.output()}`))),
  ]);
  const page = await ownPage(browser);
  return {
    ...launched,
    browser,
    page,
    async close() {
      launched.process.kill('SIGTERM');
      await launched.ended;
    },
  };
}

const ATTEMPTS = 1000;
const ATTEMPT_MS = 50;

/** The browser writes its port to a file; one of an earlier start may still stand there. */
async function connect(portFile: string): Promise<Browser> {
  let problem: unknown;
  for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
    try {
      return await chromium.connectOverCDP(`http://127.0.0.1:${readFileSync(portFile, 'utf8').split('\n')[0]}`);
    } catch (error) {
      problem = error;
      await wait(ATTEMPT_MS);
    }
  }
  throw problem;
}

async function ownPage(browser: Browser): Promise<Page> {
  const page = browser.contexts()[0]?.pages()[0];
  if (!page) throw new Error('The application has no window');
  // The window begins with an empty page.
  while (page.url() !== 'https://orvane.invalid/') await wait(ATTEMPT_MS);
  return page;
}
