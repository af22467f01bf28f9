// The server of the pages that tests drive, the kit's and the scenes of the screens, and the browsers that show them.
import { globSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { type BrowserServer, chromium } from 'playwright-core';
import { build, type Rolldown } from 'vite';
import type { TestProject } from 'vitest/node';
import { findBrowser } from '../../../src/shell/browser.ts';

declare module 'vitest' {
  export interface ProvidedContext {
    pages: string;
    /** Followed by a worker's number it answers with the address of that worker's browser. */
    browsers: string;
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
  files.set('/empty', '');
  return serve((request, response) => {
    const path = new URL(request.url ?? '/', 'http://pages').pathname;
    const name = path.endsWith('/') ? `${path}index.html` : path;
    const file = files.get(name);
    response.writeHead(file === undefined ? 404 : 200, {
      'content-type': TYPES[extname(name)] ?? 'text/plain',
      'cache-control': 'max-age=86400',
    });
    response.end(file);
  });
}

async function serve(answer: RequestListener): Promise<{ url: string; close: () => void }> {
  const server = createServer(answer);
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`, close: () => server.close() };
}

function launchBrowser(): Promise<BrowserServer> {
  const executablePath = findBrowser(process.env.ORVANE_BROWSER);
  if (!executablePath) throw new Error('The screens are tried in Chromium, Chrome or Edge, and this computer has none of them.');
  // Date boxes with the day first, as in the application's window.
  const args = ['--enable-features=LangAttributeAwareFormControlUI', ...(process.getuid?.() === 0 ? ['--no-sandbox'] : [])];
  return chromium.launchServer({ executablePath, args });
}

/** Starts the pages and a browser, and gives back their addresses and a way to end both. */
export async function startPages(): Promise<{ pages: string; browser: string; close: () => Promise<void> }> {
  const [pages, browser] = await Promise.all([servePages(), launchBrowser()]);
  return {
    pages: pages.url,
    browser: browser.wsEndpoint(),
    close: async () => {
      await browser.close();
      pages.close();
    },
  };
}

/** Each worker gets a browser of its own once it asks: one for all would hold them all up. */
export default async function setUp(project: TestProject) {
  const launched = new Map<string, Promise<BrowserServer>>();
  const pages = await servePages();
  const browsers = await serve(async ({ url = '' }, response) => {
    const browser = launched.get(url) ?? launchBrowser();
    launched.set(url, browser);
    response.end((await browser).wsEndpoint());
  });
  project.provide('pages', pages.url);
  project.provide('browsers', browsers.url);
  return async () => {
    for (const browser of launched.values()) await (await browser).close();
    pages.close();
    browsers.close();
  };
}
