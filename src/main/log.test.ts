import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, it } from 'vitest';

it('goes on when nobody reads the log any more', async () => {
  const script = `const { log } = await import(${JSON.stringify(new URL('log.ts', import.meta.url))});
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
