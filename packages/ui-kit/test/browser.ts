// One browser and one server for all tests that drive the kit's page or a scene of the screens.
import { globSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium } from 'playwright-core';
import { build, type Rolldown } from 'vite';
import type { TestProject } from 'vitest/node';
import { findBrowser } from '../../../src/shell/browser.ts';

declare module 'vitest' {
  export interface ProvidedContext {
    pages: string;
    browser: string;
  }
}

const TYPES: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.woff2': 'font/woff2',
};

const PACKAGES = fileURLToPath(new URL('../..', import.meta.url));

/** Builds the kit's page and the screens', kept in memory, so that a window opens on them as quickly as on the application's own. */
async function servePages() {
  const built = (await build({
    configFile: `${PACKAGES}/ui-kit/page/vite.config.ts`,
    root: PACKAGES,
    logLevel: 'error',
    build: { write: false, minify: false, rolldownOptions: { input: globSync(`${PACKAGES}/*/page/*.html`) } },
  })) as Rolldown.RolldownOutput;
  const files = new Map(built.output.map(file => [`/${file.fileName}`, file.type === 'chunk' ? file.code : file.source]));
  const server = createServer((request, response) => {
    const path = new URL(request.url ?? '/', 'http://pages').pathname;
    const name = path.endsWith('/') ? `${path}index.html` : path;
    const file = files.get(name);
    response.writeHead(file === undefined ? 404 : 200, { 'content-type': TYPES[extname(name)] ?? 'application/octet-stream' });
    response.end(file);
  });
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  return { server, url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/` };
}

/** Starts the pages and the browser, and gives back their addresses and a way to end both. */
export async function startPages(): Promise<{ pages: string; browser: string; close: () => Promise<void> }> {
  const executablePath = findBrowser(process.env.ORVANE_BROWSER);
  if (!executablePath) throw new Error('The screens are tried in Chromium, Chrome or Edge, and this computer has none of them.');
  // Date boxes with the day first, as in the application's window.
  const args = ['--enable-features=LangAttributeAwareFormControlUI', ...(process.getuid?.() === 0 ? ['--no-sandbox'] : [])];
  const [{ server, url }, browser] = await Promise.all([servePages(), chromium.launchServer({ executablePath, args })]);
  return {
    pages: url,
    browser: browser.wsEndpoint(),
    close: async () => {
      await browser.close();
      server.close();
    },
  };
}

export default async function setUp(project: TestProject) {
  const { pages, browser, close } = await startPages();
  project.provide('pages', pages);
  project.provide('browser', browser);
  return close;
}
