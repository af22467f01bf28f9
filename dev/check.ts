// Runs all checks and tests, and prints one total at the end.
import { type SpawnOptions, spawn } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { delimiter, join, relative } from 'node:path';
import { installSystemPackages } from './system-packages.ts';

interface Count {
  passed: number;
  failed: number;
}

const root = join(import.meta.dirname, '..');
const env = {
  ...process.env,
  ...(process.stdout.isTTY ? {} : { NO_COLOR: '1' }),
  // Each login hashes its password in 128 MB of memory. On virtual machines, large memory pages make this much faster.
  GLIBC_TUNABLES: 'glibc.malloc.hugetlb=1',
  PATH: [join(root, 'node_modules/.bin'), process.env.PATH].join(delimiter),
};

const CHECKS: Record<string, readonly string[]> = {
  'types of the back end': ['tsc', '-p', 'tsconfig.json'],
  'types of the window': ['tsc', '-p', 'tsconfig.window.json'],
  'types of the window’s tests': ['tsc', '-p', 'tsconfig.window-tests.json'],
  'lint and format': ['biome', 'check', '.'],
  'order of imports': ['node', 'dev/import-arrows.mjs'],
};

/**
 * The tests that use a real browser, and how many of their files run at the same time for each processor. A browser may stall on a
 * busy computer, so each group runs alone.
 */
const IN_BROWSERS: ReadonlyMap<string, number> = new Map([
  ['browser', 1.5], // these tests often wait for the browser
  ['window', 0.75], // the application and its window keep more than one processor busy
]);

installSystemPackages({ withKeyStore: true, forChecks: true });
/** The test files that passed only at the second try. */
const atSecondTry: string[] = [];
const checks = Object.entries(CHECKS).map(([name, command]) => check(name, command));
const counts = await Promise.all([...checks, runTests('node')]);
for (const project of IN_BROWSERS.keys()) counts.push(await runTests(project));

const { passed, failed } = add(counts);
const doubtful = atSecondTry.length > 0 ? `; only at the second try: ${atSecondTry.join(', ')}` : '';
console.log(`\n${passed} passed, ${failed} failed${doubtful}`);
process.exitCode = failed === 0 ? 0 : 1;

function add(counts: readonly Count[]): Count {
  const sum = (part: keyof Count) => counts.reduce((total, count) => total + count[part], 0);
  return { passed: sum('passed'), failed: sum('failed') };
}

async function check(name: string, command: readonly string[]): Promise<Count> {
  const { code, output } = await run(command, 'pipe');
  console.log(code === 0 ? `✓ ${name}` : `${output}\n✗ ${name}`);
  return code === 0 ? { passed: 1, failed: 0 } : { passed: 0, failed: 1 };
}

/** Runs a project's tests. Failed browser tests run once more, since a busy computer may have caused the failure. */
async function runTests(project: string): Promise<Count> {
  let files = await runFiles(project);
  const failed = [...files.keys()].filter(file => files.get(file)?.failed);
  if (failed.length > 0 && IN_BROWSERS.has(project)) {
    console.log(`\nOnce more: ${failed.join(', ')}`);
    files = new Map([...files, ...(await runFiles(project, failed))]);
    atSecondTry.push(...failed.filter(file => files.get(file)?.failed === 0));
  }
  const count = add([...files.values()]);
  console.log(`${count.failed === 0 ? '✓' : '✗'} ${project} tests: ${count.passed} passed, ${count.failed} failed`);
  return count;
}

/** Runs test files and returns the counts from their report. Throws an error if the run fails although no test failed. */
async function runFiles(project: string, files: readonly string[] = []): Promise<Map<string, Count>> {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-check-'));
  const report = join(folder, 'report.json');
  const reporters = ['--reporter=dot', '--reporter=json', `--outputFile.json=${report}`];
  const perProcessor = IN_BROWSERS.get(project);
  const workers = perProcessor ? [`--maxWorkers=${Math.ceil(availableParallelism() * perProcessor)}`] : [];
  const { code } = await run(['vitest', 'run', '--project', project, ...workers, ...reporters, ...files], 'inherit');
  const counts = readReport(report);
  rmSync(folder, { recursive: true });
  if (code === 0 || add([...counts.values()]).failed > 0) return counts;
  throw new Error(`The runner of the ${project} tests ended with ${code}, though no test failed.`);
}

interface Report {
  testResults: { name: string; status: string; assertionResults: { status: string }[] }[];
}

function readReport(path: string): Map<string, Count> {
  const { testResults } = JSON.parse(readFileSync(path, 'utf8')) as Report;
  return new Map(
    testResults.map(({ name, status, assertionResults }) => {
      const having = (status: string) => assertionResults.filter(test => test.status === status).length;
      // If a test file fails although none of its tests failed, the file couldn't be loaded. This counts as one failure.
      const failed = status === 'failed' ? Math.max(having('failed'), 1) : 0;
      return [relative(root, name), { passed: having('passed'), failed }];
    }),
  );
}

interface Ended {
  /** The exit code, or the name of the signal that ended the process. */
  code: number | NodeJS.Signals | null;
  output: string;
}

function run([command = '', ...args]: readonly string[], output: 'pipe' | 'inherit'): Promise<Ended> {
  const { promise, resolve } = Promise.withResolvers<Ended>();
  const options: SpawnOptions = { cwd: root, env, stdio: ['ignore', output, output] };
  // Windows can start installed commands, such as `vitest`, only through its shell. The shell splits arguments at spaces, so they
  // are quoted.
  const child =
    process.platform === 'win32'
      ? spawn([command, ...args.map(argument => `"${argument}"`)].join(' '), { ...options, shell: true })
      : spawn(command, args, options);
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
