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

const IMPORT = /^[ \t]*(import|export)\s+(type\s)?(?:[^'"`;]*?\sfrom\s+)?['"]([^'"]+)['"]|\bimport\(\s*['"]([^'"]+)['"]\s*\)/gm;

const folderOf = path => Object.keys(MAY_IMPORT).find(folder => path === folder || path.startsWith(`${folder}/`));

function target(file, specifier) {
  if (specifier.startsWith('.')) return folderOf(posix.join(posix.dirname(file), specifier));
  const ours = /^@orvane\/([^/]+)/.exec(specifier)?.[1];
  if (!ours) return undefined;
  return ours === 'lab-server' ? 'dev/lab-server' : `packages/${ours}`;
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
    const to = target(file, specifier ?? dynamic);
    if (!to || to === from) continue;
    const allowed = MAY_IMPORT[from].includes(to) || (typeOnly && MAY_IMPORT[from].includes(`types ${to}`));
    if (!allowed) faults.push(`${file} imports ${specifier ?? dynamic}: ${from} may not import ${to}`);
  }
}
for (const fault of faults) console.error(fault);
if (faults.length) process.exit(1);
