// Builds the window's page and its bridge script into dist, when a source is newer than what stands there.
import { readdirSync, statSync } from 'node:fs';
import { join } from 'node:path';

const root = join(import.meta.dirname, '..');
const CONFIGS = ['src/window/vite.config.ts', 'src/bridge/vite.config.ts'];
const BUILT = ['dist/window/index.html', 'dist/bridge.js'];
/** All that the window runs; a folder's own time tells of files that went away. */
const SOURCES = [
  'package-lock.json',
  'packages/domain/src',
  'packages/contracts/src',
  'packages/templates/src',
  'packages/ui-kit/src',
  'packages/ui/src',
  'src/shared',
  'src/bridge',
  'src/window',
];

export async function buildWindow(): Promise<void> {
  const builtAt = Math.min(...BUILT.map(changedAt));
  if (SOURCES.every(source => newest(source) < builtAt)) return;
  console.log('Building the window …');
  const { build } = await import('vite');
  for (const config of CONFIGS) await build({ configFile: join(root, config), logLevel: 'warn' });
}

function newest(path: string): number {
  const inside = statSync(join(root, path)).isDirectory()
    ? readdirSync(join(root, path), { recursive: true, encoding: 'utf8' }).map(name => changedAt(join(path, name)))
    : [];
  return Math.max(changedAt(path), ...inside);
}

/** Zero when there is no such file. */
const changedAt = (path: string) => statSync(join(root, path), { throwIfNoEntry: false })?.mtimeMs ?? 0;
