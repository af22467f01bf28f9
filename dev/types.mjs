// npm run types: checks the types of the back end, the front end and the front end's tests, and reports the errors of all three.
import { spawnSync } from 'node:child_process';
import { join } from 'node:path';

const compiler = join(import.meta.dirname, '../node_modules/typescript/bin/tsc');
const projects = ['tsconfig.json', 'tsconfig.window.json', 'tsconfig.window-tests.json'];
const failed = projects.filter(
  project => spawnSync(process.execPath, [compiler, '-p', project], { stdio: 'inherit' }).status !== 0,
);
if (failed.length > 0) process.exitCode = 1;
