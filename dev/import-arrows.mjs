// Fails if a file imports from a folder that its own folder may not use. The table below lists the allowed imports.
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { posix } from 'node:path';

const PROCESS_PACKAGES = ['domain', 'contracts', 'application', 'auth-node', 'templates'].map(name => `packages/${name}`);

/** For each folder, the other folders from which it may import. From a folder marked `types`, only types may be imported. */
const MAY_IMPORT = {
  'packages/domain': ['types packages/contracts'],
  'packages/contracts': ['packages/domain'],
  'packages/application': ['packages/domain', 'packages/contracts'],
  'packages/auth-node': [],
  'packages/templates': ['packages/domain', 'packages/contracts'],
  'packages/ui-kit': [],
  // Made-up scenes of the screens, for tests. They call the application's own rules, for example to calculate prices.
  'packages/ui/page': ['packages/ui', 'packages/ui-kit', 'packages/requests', ...PROCESS_PACKAGES],
  'packages/ui': [
    'packages/domain',
    'packages/contracts',
    'types packages/application',
    'packages/templates',
    'packages/ui-kit',
    'packages/requests',
  ],
  'packages/requests': [
    'types packages/contracts',
    'types packages/domain',
    'types packages/application',
    'types packages/templates',
  ],
  'src/core': PROCESS_PACKAGES,
  'src/main': ['src/core', 'src/shell', 'packages/requests', ...PROCESS_PACKAGES],
  'src/bridge': ['packages/requests'],
  'src/window': ['packages/requests', 'packages/ui', 'packages/ui-kit'],
  'src/shell': [],
  'dev/lab-server': ['packages/domain', 'packages/contracts', 'packages/application', 'packages/templates'],
};

/**
 * The folders in `packages/ui/src`, which contains the window's screens. Each folder may import only from the folders above it in
 * this list. The files directly in `packages/ui/src` may import from every folder, but no folder may import them.
 */
const SCREEN_FOLDERS = [
  // Shared by the areas of the lab.
  'words',
  'keys',
  'saving',
  'menu',
  'reading',
  'look',
  'records',
  'printing',
  'sync',
  'access',
  // The areas of the lab.
  'patients',
  'flags',
  'finance',
  'invoicing',
  'invoice-lists',
  'laboratory',
  'front-desk',
  'letterhead',
  'catalog',
  'admin',
  'audit',
  'overview',
  // The window around the open screen.
  'frame',
];

const IMPORT = /^[ \t]*(import|export)\s+(type\s)?(?:[^'"`;]*?\sfrom\s+)?['"]([^'"]+)['"]|\bimport\(\s*['"]([^'"]+)['"]\s*\)/gm;

const folderOf = path => Object.keys(MAY_IMPORT).find(folder => path === folder || path.startsWith(`${folder}/`));

/** Returns the path of the imported file or package. Undefined if it isn't part of this project. */
function target(file, specifier) {
  if (specifier.startsWith('.')) return posix.join(posix.dirname(file), specifier);
  const ours = /^@orvane\/([^/]+)/.exec(specifier)?.[1];
  if (!ours) return undefined;
  return ours === 'lab-server' ? 'dev/lab-server' : `packages/${ours}`;
}

/** The name of the folder in `packages/ui/src` that contains the file. Empty if the file lies directly in `packages/ui/src`. */
const screenFolderOf = path => /^packages\/ui\/src\/(?:([^/]+)\/)?/.exec(path)?.[1] ?? '';

/** Returns what is wrong with an import between two files of `packages/ui`, or undefined. */
function orderFault(file, imported) {
  const [from, to] = [screenFolderOf(file), screenFolderOf(imported)];
  if (from === '' || from === to) return undefined;
  if (!SCREEN_FOLDERS.includes(from)) return `SCREEN_FOLDERS lacks ${from}`;
  if (to === '') return 'no folder may import this file';
  const above = SCREEN_FOLDERS.slice(0, SCREEN_FOLDERS.indexOf(from));
  return above.includes(to) ? undefined : `${to} isn't above ${from} in SCREEN_FOLDERS`;
}

const files = execFileSync('git', ['ls-files', '-co', '--exclude-standard', '*.ts', '*.tsx'], { encoding: 'utf8' }).split('\n');
const faults = [];
for (const file of files) {
  const from = folderOf(file);
  // Tests may import anything. For example, the tests of `packages/application` use the real database.
  if (!from || /\.test\.tsx?$|\/test\//.test(file)) continue;
  let text;
  try {
    text = readFileSync(file, 'utf8');
  } catch (error) {
    if (error.code === 'ENOENT') continue; // git still lists the file, but it was deleted here
    throw error;
  }
  for (const [, , typeOnly, specifier, dynamic] of text.matchAll(IMPORT)) {
    const imported = target(file, specifier ?? dynamic);
    const to = imported && folderOf(imported);
    if (!to) continue;
    const allowed = to === from || MAY_IMPORT[from].includes(to) || (typeOnly && MAY_IMPORT[from].includes(`types ${to}`));
    const fault = allowed ? to === 'packages/ui' && orderFault(file, imported) : `${from} may not import ${to}`;
    if (fault) faults.push(`${file} imports ${specifier ?? dynamic}: ${fault}`);
  }
}
for (const fault of faults) console.error(fault);
if (faults.length) process.exit(1);
