import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { text } from 'node:stream/consumers';
import { expect, it } from 'vitest';

it('opens no debugger for a signal, and heeds no wish for unchecked certificates', async () => {
  const script = `await import(${JSON.stringify(new URL('side-doors.ts', import.meta.url))});
    console.log(process.env.NODE_TLS_REJECT_UNAUTHORIZED);
    process.stdin.resume();`;
  const child = spawn(process.execPath, ['--input-type=module', '-e', script], {
    env: { ...process.env, NODE_TLS_REJECT_UNAUTHORIZED: '0' },
  });
  const errors = text(child.stderr);
  expect(String(await once(child.stdout, 'data'))).toBe('undefined\n');
  if (process.platform !== 'win32') child.kill('SIGUSR1'); // Windows has no such signal
  setTimeout(() => child.stdin.end(), 300); // the debugger would open meanwhile
  expect(await errors).toBe('');
});
