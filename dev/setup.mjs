// Brings the installed packages in line with the lock file and goes on under the Node that they bring along. This is the one
// piece that the machine's own, older Node must be able to run. When all is installed it costs a few milliseconds.
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import module from 'node:module';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = dirname(dirname(fileURLToPath(import.meta.url)));
const ourNode = join(root, 'node_modules/node/bin', process.platform === 'win32' ? 'node.exe' : 'node');

/** Runs a script of this folder under our own Node, in this process when it is that Node already. */
export async function runSetUp(script) {
  process.chdir(root);
  if (!packagesAreInstalled()) {
    console.log('Installing packages …');
    // Without install scripts: one of them wants a compiler to build what the package holds ready-made.
    // Without saving: the lock file is only read, never written in another npm's manner.
    npm('install', '--no-save', '--ignore-scripts');
  }
  // Its install script fetches the Node of this platform.
  if (!existsSync(ourNode)) npm('rebuild', 'node', '--ignore-scripts=false');

  if (process.version !== `v${installedVersions()['node_modules/node']}`) return startAgain();
  // Sources are compiled once and kept, which halves the time of every later start.
  module.enableCompileCache(join(root, 'node_modules/.cache/compiled'));
  await import(`./${script}`);
}

/** Runs the same command under our own Node, and ends as it ends. */
function startAgain() {
  const child = spawn(ourNode, process.argv.slice(1), { stdio: 'inherit' });
  // Ctrl+C reaches both by itself; any other end is passed on.
  process.on('SIGINT', () => {});
  for (const signal of ['SIGTERM', 'SIGHUP']) process.on(signal, () => child.kill(signal));
  child.on('exit', code => {
    process.exitCode = code ?? 1;
  });
}

function packagesAreInstalled() {
  const installed = installedVersions();
  return Object.entries(readLock('package-lock.json')).every(
    // The packages of other platforms are optional and stay away.
    ([path, wanted]) =>
      path === '' || wanted.optional || wanted.link || !path.startsWith('node_modules/') || installed[path] === wanted.version,
  );
}

function installedVersions() {
  const record = 'node_modules/.package-lock.json';
  if (!existsSync(record)) return {};
  return Object.fromEntries(Object.entries(readLock(record)).map(([path, { version }]) => [path, version]));
}

function readLock(path) {
  return JSON.parse(readFileSync(join(root, path), 'utf8')).packages;
}

function npm(...args) {
  const { status } = spawnSync('npm', [...args, '--no-audit', '--no-fund', '--loglevel=error'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  });
  if (status === 0) return;
  console.error(`The packages could not be installed: "npm ${args.join(' ')}" failed.`);
  process.exit(1);
}
