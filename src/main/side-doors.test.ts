/*
 * Loads the module in a separate Node process, because signal handlers and environment variables
 * apply to a whole process.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';
import { expect, it } from 'vitest';

it('opens no debugger on a signal, and always checks certificates', async () => {
  // The printed line shows that the module has loaded, so the signal can't come too early. Reading
  // stdin keeps the process alive until the test ends it.
  const script = `await import(${JSON.stringify(new URL('side-doors.ts', import.meta.url))});
    console.log(process.env.NODE_TLS_REJECT_UNAUTHORIZED);
    process.stdin.resume();`;
  const child = spawn(process.execPath, ['--input-type=module', '-e', script], {
    env: { ...process.env, NODE_TLS_REJECT_UNAUTHORIZED: '0' },
  });
  const errors = text(child.stderr);
  expect(String(await once(child.stdout, 'data'))).toBe('undefined\n');
  if (process.platform !== 'win32') child.kill('SIGUSR1'); // Windows doesn't have this signal
  setTimeout(() => child.stdin.end(), 300); // leaves enough time for the debugger to open
  expect(await errors).toBe('');
});
