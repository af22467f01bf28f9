// Connects Playwright to the application's real window, for tests and measurements.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { type Browser, chromium, type Page } from 'playwright-core';
import { PAGE_URL } from '../src/shell/page-files.ts';

const ATTEMPTS = 1000;
const ATTEMPT_MS = 50;

/** Connects to the browser that uses this profile folder, and waits until it shows the application's page. */
export async function driveWindow(profileFolder: string): Promise<{ browser: Browser; page: Page }> {
  const browser = await connect(join(profileFolder, 'DevToolsActivePort'));
  return { browser, page: await ownPage(browser) };
}

/**
 * Connects to the browser through the port that is written in `portFile`. The file may still contain an old port, so this
 * function tries several times.
 */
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
  // The window first shows an empty page, so this waits for the application's own page.
  while (page.url() !== PAGE_URL) await wait(ATTEMPT_MS);
  return page;
}
