// Builds and serves the pages for automated tests. One page shows all components of `ui-kit`, and another shows the program's
// screens with made-up data.
import { globSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname } from 'node:path';
import { fileURLToPath } from 'node:url';
import axe from 'axe-core';
import { build, type Plugin, type Rolldown } from 'vite';
import type { TestProject } from 'vitest/node';
import { makeScratchFolder } from './scratch-folder.ts';

declare module 'vitest' {
  export interface ProvidedContext {
    pages: string;
    /** The folder for the browsers' files, which is deleted after the tests. */
    scratch: string;
  }
}

const TYPES: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.woff2': 'font/woff2',
};

const PACKAGES = fileURLToPath(new URL('../..', import.meta.url));

/**
 * Puts code that is used in several places into one file. This loads faster than many small files, even if a page doesn't need
 * all of the code.
 */
const FEW_FILES = { codeSplitting: { groups: [{ name: 'shared', minShareCount: 4 }] } };

/**
 * React's development version records a stack trace for every new element. Tests turn this off, because it doubles the time for a
 * key press.
 */
const WITHOUT_OWNER_STACKS: Plugin = {
  name: 'without-owner-stacks',
  transform(code, id) {
    if (!/react-jsx-(dev-)?runtime\.development\.js/.test(id)) return;
    const noted = '1e4 > ReactSharedInternals.recentlyCreatedOwnerStacks++';
    if (!code.includes(noted))
      throw new Error('React notes owner stacks in another way now: the tests of the screens would be slow.');
    return code.replaceAll(noted, 'false');
  },
};

/**
 * Transparent pages needn't be painted, which makes automated tests faster. This doesn't work on the root element: the browser
 * would still paint the window. `showPage` removes this style.
 */
const UNSEEN = '<style id="unseen">body, dialog, [popover] { opacity: 0 !important }</style>';

/**
 * Builds the demo pages, which show the application's screens and controls with made-up data. Serves them from memory, so that
 * they open quickly. `head` is added to the head of each page.
 */
export async function servePages(head = ''): Promise<{ url: string; close: () => void }> {
  const built = (await build({
    configFile: `${PACKAGES}/ui-kit/page/vite.config.ts`,
    root: PACKAGES,
    logLevel: 'error',
    plugins: [WITHOUT_OWNER_STACKS],
    build: {
      write: false,
      minify: false,
      rolldownOptions: { input: globSync(`${PACKAGES}/*/page/*.html`), output: FEW_FILES },
    },
  })) as Rolldown.RolldownOutput;
  const files = new Map(built.output.map(file => [`/${file.fileName}`, file.type === 'chunk' ? file.code : file.source]));
  for (const [name, page] of files) if (name.endsWith('.html')) files.set(name, `${page}`.replace('<head>', `<head>${head}`));
  files.set('/empty.html', '');
  files.set('/axe.js', axe.source);
  const server = createServer((request, response) => {
    const path = new URL(request.url ?? '/', 'http://pages').pathname;
    const name = path.endsWith('/') ? `${path}index.html` : path;
    const file = files.get(name);
    response.writeHead(file === undefined ? 404 : 200, {
      'content-type': TYPES[extname(name)] ?? 'application/octet-stream',
      'cache-control': 'max-age=86400',
    });
    response.end(file);
  });
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  return { url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`, close: () => server.close() };
}

export default async function setUp(project: TestProject) {
  const { url, close } = await servePages(UNSEEN);
  const scratch = makeScratchFolder();
  project.provide('pages', url);
  project.provide('scratch', scratch.path);
  return async () => {
    close();
    await scratch.remove();
  };
}
