// One browser and one server for all tests that drive the kit's page.
import { fileURLToPath } from 'node:url';
import { type BrowserServer, chromium } from 'playwright-core';
import { createServer } from 'vite';
import type { TestProject } from 'vitest/node';
import { findBrowser } from '../../../src/shell/browser.ts';

declare module 'vitest' {
  export interface ProvidedContext {
    kitPage: string;
    browser: string;
  }
}

/** Starts the page and the browser, and gives back their addresses and a way to end both. */
export async function startKit(): Promise<{ kitPage: string; browser: string; close: () => Promise<void> }> {
  const executablePath = findBrowser();
  if (!executablePath) throw new Error('The kit is tried in Chromium, Chrome or Edge, and this computer has none of them.');
  const isRoot = process.getuid?.() === 0;
  const [server, browser] = await Promise.all([
    createServer({
      configFile: fileURLToPath(new URL('../page/vite.config.ts', import.meta.url)),
      server: { port: 0, hmr: false, ws: false },
      logLevel: 'error',
    }).then(made => made.listen()),
    chromium.launchServer({ executablePath, args: isRoot ? ['--no-sandbox'] : [] }) as Promise<BrowserServer>,
  ]);
  return {
    kitPage: server.resolvedUrls?.local[0] ?? '',
    browser: browser.wsEndpoint(),
    close: async () => {
      await Promise.all([browser.close(), server.close()]);
    },
  };
}

export default async function setUp(project: TestProject) {
  const kit = await startKit();
  project.provide('kitPage', kit.kitPage);
  project.provide('browser', kit.browser);
  return kit.close;
}
