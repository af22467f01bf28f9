/*
 * Runs serve.ts as a separate process, kills it while it fills the lab, and runs it again on the
 * same file. The finished file is then opened directly to see how far its history reaches.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readdirSync, rmSync, statSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { DAY_MS } from '@orvane/domain';
import { expect, onTestFinished, test } from 'vitest';
import { demoSetup } from '../lab-server/src/demo/index.ts';
import { startLabServer } from '../lab-server/src/index.ts';

test('a demo lab that was interrupted while it was made is made again from the start', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-demo-lab-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const file = join(folder, 'lab');
  const serve = () => {
    const server = spawn(process.execPath, [join(import.meta.dirname, 'serve.ts'), file], {
      stdio: ['ignore', 'pipe', 'inherit'],
    });
    onTestFinished(() => void server.kill('SIGKILL'));
    return server;
  };
  const stop = async (server: ReturnType<typeof serve>) => {
    server.kill('SIGKILL');
    // Waits until the process is gone, so that two processes never use the files at once.
    await once(server, 'exit');
  };

  const first = serve();
  const written = () => readdirSync(folder).reduce((size, name) => size + statSync(join(folder, name)).size, 0);
  // At this size the lab has its setup and a part of its past.
  await expect.poll(written, { interval: 5 }).toBeGreaterThan(500_000);
  await stop(first);

  const second = serve();
  // serve.ts prints its first output only once the lab is complete and being served.
  await once(second.stdout, 'data');
  await stop(second);
  const { lab, close } = await startLabServer({ file, setup: demoSetup });
  onTestFinished(close);
  const { occurredAt = '' } = lab.log.entries.at(-1) ?? {};
  // A history that broke off early would end days ago.
  expect(Date.now() - Date.parse(occurredAt)).toBeLessThan(DAY_MS);
});
