// Builds the application into `dist`: the window's page, its bridge script and the back end. Nothing is built if the sources are
// unchanged.
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const root = join(import.meta.dirname, '..');
const CONFIGS = ['src/window/vite.config.ts', 'src/bridge/vite.config.ts', 'src/main/vite.config.ts'];
const SOURCES = ['packages', 'src', 'package-lock.json'];
const BUILT_FROM = join(root, 'dist/built-from');

export const BACK_END_SCRIPT = join(root, 'dist/main/index.js');

export async function buildApplication(): Promise<void> {
  const sources = stateOfSources();
  if (existsSync(BUILT_FROM) && readFileSync(BUILT_FROM, 'utf8') === sources) return;
  console.log('Building the application …');
  const { build } = await import('vite');
  // Test runs set NODE_ENV to "test". A page built that way is slower, and every later start would use it.
  const { NODE_ENV } = process.env;
  process.env.NODE_ENV = 'production';
  for (const config of CONFIGS) await build({ configFile: join(root, config), logLevel: 'warn' });
  if (NODE_ENV) process.env.NODE_ENV = NODE_ENV;
  writeFileSync(BUILT_FROM, sources);
}

/**
 * A hash of the names, sizes and modification times of all source files except tests. It also changes if a file is replaced by an
 * older one.
 */
function stateOfSources(): string {
  const hash = createHash('sha256');
  for (const source of SOURCES.flatMap(filesOf)) {
    const { mtimeMs, size } = statSync(join(root, source));
    hash.update(`${source} ${mtimeMs} ${size}\n`);
  }
  return hash.digest('hex');
}

function filesOf(source: string): string[] {
  if (!statSync(join(root, source)).isDirectory()) return [source];
  return readdirSync(join(root, source), { recursive: true, encoding: 'utf8' })
    .map(name => join(source, name))
    .filter(path => !/\.test\.tsx?$/.test(path))
    .sort();
}
