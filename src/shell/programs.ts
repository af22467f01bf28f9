import { spawn } from 'node:child_process';
import { accessSync, constants, statSync } from 'node:fs';
import { delimiter, isAbsolute, join } from 'node:path';

/** Returns the path of the first of these programs that is installed and for which `suits` returns true. */
export function findProgram(names: readonly string[], suits: (path: string) => boolean = () => true): string | undefined {
  const folders = (process.env.PATH ?? '').split(delimiter).filter(isAbsolute);
  return names
    .flatMap(name => (isAbsolute(name) ? [name] : folders.map(folder => join(folder, name))))
    .find(path => isExecutable(path) && suits(path));
}

function isExecutable(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

export interface ProgramResult {
  code: number | null;
  output: string;
  errors: string;
}

/**
 * Runs a program until it exits or is stopped by the signal `end`. If it was stopped, the result has no exit code. No shell is
 * used, so the arguments are passed unchanged.
 */
export function runProgram(command: string, args: readonly string[], end: AbortSignal): Promise<ProgramResult> {
  const { promise, resolve, reject } = Promise.withResolvers<ProgramResult>();
  const program = spawn(command, args, { stdio: ['ignore', 'pipe', 'pipe'], windowsHide: true, signal: end });
  let output = '';
  let errors = '';
  program.stdout.setEncoding('utf8').on('data', (text: string) => {
    output += text;
  });
  program.stderr.setEncoding('utf8').on('data', (text: string) => {
    errors += text;
  });
  program.on('error', error => (end.aborted ? resolve({ code: null, output, errors }) : reject(error)));
  program.on('close', code => resolve({ code, output, errors }));
  return promise;
}
