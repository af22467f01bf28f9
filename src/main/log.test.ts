/*
 * Tests the console log from both ends: a real child process shows that broken output streams
 * don't stop the application, and a spy on `console.error` shows what is logged about an error.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, it, onTestFinished, vi } from 'vitest';
import { createConsoleLog } from './log.ts';

it('the application keeps running when the log can’t be written any more', async () => {
  // The lines are written after stdin ends, which the parent causes once it has destroyed its ends
  // of both pipes. An unhandled write error would end the child with code 1.
  const script = `const { createConsoleLog } = await import(${JSON.stringify(new URL('log.ts', import.meta.url))});
    const log = createConsoleLog({ isPackaged: true });
    process.on('uncaughtException', () => process.exit(1));
    process.stdin.resume().on('end', () => {
      for (const wait of [0, 50, 100]) setTimeout(() => { log.info('a line'); log.error('another'); }, wait);
    });`;
  const child = spawn(process.execPath, ['--input-type=module', '-e', script]);
  child.stdout.destroy();
  child.stderr.destroy();
  child.stdin.end();
  expect(await once(child, 'exit')).toEqual([0, null]);
});

it.each([false, true])('an error’s message is never logged, and its stack only for developers (packaged: %s)', isPackaged => {
  const lines: string[] = [];
  vi.spyOn(console, 'error').mockImplementation(line => void lines.push(line));
  onTestFinished(() => void vi.restoreAllMocks());
  // The message's second line looks like a call in a stack, so filtering lines by "at" alone would
  // let it through.
  createConsoleLog({ isPackaged }).error('A request failed.', new TypeError('Asha Verma\n    at Asha’s address'));
  expect(lines[0]).toBe('[lab] A request failed.');
  expect(lines.slice(1).join()).not.toContain('Asha');
  expect(lines.slice(1)).toEqual(isPackaged ? [] : [expect.stringMatching(/^ +at .*log\.test\.ts/)]);
});
