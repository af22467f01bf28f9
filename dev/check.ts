// Every check there is, counted together: types, lint, the order of imports, the unit tests and the tests in the real window.
import { spawn } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { installSystemPackages } from './system-packages.ts';

interface Count {
  passed: number;
  failed: number;
}

const root = join(import.meta.dirname, '..');
const env = {
  ...process.env,
  ...(process.stdout.isTTY ? {} : { NO_COLOR: '1' }),
  PATH: [join(root, 'node_modules/.bin'), process.env.PATH].join(delimiter),
};

const CHECKS: Record<string, readonly string[]> = {
  'types of the back end': ['tsc', '-p', 'tsconfig.json'],
  'types of the window': ['tsc', '-p', 'tsconfig.window.json'],
  'types of the window’s tests': ['tsc', '-p', 'tsconfig.window-tests.json'],
  'lint and format': ['biome', 'check', '.'],
  'order of imports': ['node', 'dev/import-arrows.mjs'],
};

/** One after the other: whatever waits for a window must not wait for a busy computer. */
const TEST_PROJECTS = ['node', 'browser', 'window'];

installSystemPackages({ withKeyStore: true, forChecks: true });
const counts = await Promise.all(Object.entries(CHECKS).map(([name, command]) => check(name, command)));
for (const project of TEST_PROJECTS) counts.push(await runTests(project));

const sum = (part: keyof Count) => counts.reduce((total, count) => total + count[part], 0);
console.log(`\n${sum('passed')} passed, ${sum('failed')} failed`);
process.exitCode = sum('failed') === 0 ? 0 : 1;

async function check(name: string, command: readonly string[]): Promise<Count> {
  const { code, output } = await run(command, 'pipe');
  console.log(code === 0 ? `✓ ${name}` : `${output}\n✗ ${name}`);
  return code === 0 ? { passed: 1, failed: 0 } : { passed: 0, failed: 1 };
}

/** The counts come from the runner's own report; a runner that ends without one, or for another reason, is a failure. */
async function runTests(project: string): Promise<Count> {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-check-'));
  const report = join(folder, 'report.json');
  const reporters = ['--reporter=dot', '--reporter=json', `--outputFile.json=${report}`];
  const { code } = await run(['vitest', 'run', '--project', project, ...reporters], 'inherit');
  if (!existsSync(report)) console.log(`\nThe runner ended with ${code} and without a report.`);
  const { passed, failed: counted } = readReport(report);
  rmSync(folder, { recursive: true });
  const failed = code === 0 ? counted : Math.max(counted, 1);
  console.log(`${failed === 0 ? '✓' : '✗'} ${project} tests: ${passed} passed, ${failed} failed`);
  return { passed, failed };
}

interface Report {
  testResults: { status: string; assertionResults: { status: string }[] }[];
}

function readReport(path: string): Count {
  let report: Report;
  try {
    report = JSON.parse(readFileSync(path, 'utf8'));
  } catch {
    return { passed: 0, failed: 1 };
  }
  const count = { passed: 0, failed: 0 };
  for (const { status, assertionResults } of report.testResults) {
    const failed = assertionResults.filter(test => test.status === 'failed').length;
    count.passed += assertionResults.filter(test => test.status === 'passed').length;
    // A file that fails without a failed test couldn't even be loaded.
    count.failed += status === 'failed' ? Math.max(failed, 1) : failed;
  }
  return count;
}

interface Ended {
  /** The signal's name where one ended it. */
  code: number | NodeJS.Signals | null;
  output: string;
}

function run([command = '', ...args]: readonly string[], output: 'pipe' | 'inherit'): Promise<Ended> {
  const { promise, resolve } = Promise.withResolvers<Ended>();
  const child = spawn(command, args, { cwd: root, env, stdio: ['ignore', output, output], shell: process.platform === 'win32' });
  let text = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream?.setEncoding('utf8').on('data', (part: string) => {
      text += part;
    });
  }
  child.on('error', error => resolve({ code: 1, output: String(error) }));
  child.on('close', (code, signal) => resolve({ code: code ?? signal, output: text }));
  return promise;
}
