// A file dialog is a program of its own, stood in for here by one that waits for its person for ever.
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, inject, it } from 'vitest';
import { DEMO_PASSWORD } from '../lab-server/src/demo/index.ts';
import { ask, openAtWork } from './at-work.ts';

const folder = mkdtempSync(join(inject('dataFolders'), 'dialogs-'));
const shown = join(folder, 'shown');
writeFileSync(join(folder, 'zenity'), `#!/bin/sh\necho $$ > '${shown}'\nexec sleep 600\n`, { mode: 0o755 });

/** Answers whether the dialog that opens for the person is still there. */
async function openDialog(page: Page): Promise<() => boolean> {
  rmSync(shown, { force: true });
  ask(page, 'openTableFile').catch(() => {}); // the window may go first
  await expect.poll(() => existsSync(shown) && readFileSync(shown, 'utf8')).toMatch(/\n$/);
  const process = readFileSync(shown, 'utf8').trim();
  return () => existsSync(`/proc/${process}`);
}

it.runIf(process.platform === 'linux')('a file dialog goes when the screen is locked, and with the application', async () => {
  const {
    page,
    process: application,
    ended,
  } = await openAtWork('anjali', {
    env: { PATH: [folder, process.env.PATH].join(delimiter) },
  });
  await page.getByRole('navigation', { name: 'Areas' }).waitFor();
  let isThere = await openDialog(page);
  expect(isThere()).toBe(true);
  await page.keyboard.press('Control+L');
  await page.getByRole('heading', { name: 'Locked' }).waitFor();
  expect(isThere()).toBe(false);

  await ask(page, 'login', 'anjali', DEMO_PASSWORD);
  isThere = await openDialog(page);
  application.kill('SIGTERM');
  expect(await ended).toBe(0);
  expect(isThere()).toBe(false);
});
