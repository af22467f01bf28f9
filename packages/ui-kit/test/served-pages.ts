// The pages that tests drive: the kit's, and the scenes of the screens.
import { globSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname } from 'node:path';
import { fileURLToPath } from 'node:url';
import { build, type Rolldown } from 'vite';
import type { TestProject } from 'vitest/node';
import { makeScratchFolder } from './scratch-folder.ts';

declare module 'vitest' {
  export interface ProvidedContext {
    pages: string;
    /** Where browsers keep what nobody needs after the tests. */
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

/** What several scenes use comes in one file: each file costs more than the code in it. */
const FEW_FILES = { codeSplitting: { groups: [{ name: 'shared', minShareCount: 4 }] } };

/** Builds the pages, kept in memory, so that a window opens on them as quickly as on the application's own. */
export async function servePages(): Promise<{ url: string; close: () => void }> {
  const built = (await build({
    configFile: `${PACKAGES}/ui-kit/page/vite.config.ts`,
    root: PACKAGES,
    logLevel: 'error',
    build: {
      write: false,
      minify: false,
      rolldownOptions: { input: globSync(`${PACKAGES}/*/page/*.html`), output: FEW_FILES },
    },
  })) as Rolldown.RolldownOutput;
  const files = new Map(built.output.map(file => [`/${file.fileName}`, file.type === 'chunk' ? file.code : file.source]));
  files.set('/empty.html', '');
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
  const { url, close } = await servePages();
  const scratch = makeScratchFolder();
  project.provide('pages', url);
  project.provide('scratch', scratch.path);
  return async () => {
    close();
    await scratch.remove();
  };
}
