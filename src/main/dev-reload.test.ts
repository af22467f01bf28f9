import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { expect, it, vi } from 'vitest';
import { POLL_MS, reloadOnRebuild, SETTLE_MS } from './dev-reload.ts';

it('reloads once after a rebuild that first deletes the page, and never after it was stopped', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-reload-'));
  const page = join(folder, 'index.html');
  writeFileSync(page, 'old');
  const reload = vi.fn();
  const stop = reloadOnRebuild(page, reload, { info: () => {} });

  await wait(POLL_MS);
  rmSync(page);
  await wait(POLL_MS + SETTLE_MS + 200);
  expect(reload).not.toHaveBeenCalled();
  writeFileSync(page, 'new');
  await vi.waitFor(() => expect(reload).toHaveBeenCalledOnce(), 20_000);

  stop();
  writeFileSync(page, 'newer');
  await wait(POLL_MS + SETTLE_MS + 200);
  expect(reload).toHaveBeenCalledOnce();
  rmSync(folder, { recursive: true });
});
