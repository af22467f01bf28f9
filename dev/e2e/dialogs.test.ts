// Tests file dialogs, which are separate programs. Here a script replaces them, and waits until the test has chosen a file.
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, inject, it } from 'vitest';
import { DEMO_PASSWORD } from '../lab-server/src/demo/index.ts';
import { ask, openAtWork } from './at-work.ts';

/**
 * Puts a shell script named `zenity` first on the application's PATH. The script adds its process
 * number to `shown`, waits until `chosen` exists, then prints its content as the answer. So the
 * test knows when a dialog is open, decides when it answers, and can look up by process number
 * whether it still runs. `chosen` must be absent whenever a dialog is meant to stay open.
 */
const folder = mkdtempSync(join(inject('dataFolders'), 'dialogs-'));
const shown = join(folder, 'shown');
const chosen = join(folder, 'chosen');
const dialog = `#!/bin/sh
echo $$ >> '${shown}'
until [ -e '${chosen}' ]; do sleep 0.1; done
cat '${chosen}'
`;
writeFileSync(join(folder, 'zenity'), dialog, { mode: 0o755 });

/** Opens a file dialog, and returns a function that tells whether the dialog is still open. */
async function openDialog(press: () => Promise<unknown>): Promise<() => boolean> {
  // Removes the number of an earlier dialog, which would satisfy the poll below at once.
  rmSync(shown, { force: true });
  press().catch(() => {}); // fails if the window closes first, which is fine
  // `echo` ends its output with the newline, so a file that ends in one holds the complete number.
  await expect.poll(() => existsSync(shown) && readFileSync(shown, 'utf8')).toMatch(/\n$/);
  const process = readFileSync(shown, 'utf8').trim();
  return () => existsSync(`/proc/${process}`);
}

async function lock(page: Page): Promise<void> {
  await page.keyboard.press('Control+L');
  await page.getByRole('heading', { name: 'Locked' }).waitFor();
}

it.runIf(process.platform === 'linux')('a file dialog goes when the screen is locked, and with the application', async () => {
  const {
    page,
    process: application,
    ended,
  } = await openAtWork('anjali', {
    env: { PATH: [folder, process.env.PATH].join(delimiter) },
  });
  const logo = page.getByLabel(/^Choose a logo/);
  await page.getByRole('navigation', { name: 'Areas' }).getByRole('button', { name: 'Setup' }).click();
  await page.getByRole('button', { name: 'This lab' }).click();
  await openDialog(() => logo.click());
  writeFileSync(chosen, join(folder, 'logo.svg'));
  writeFileSync(join(folder, 'logo.svg'), '<svg/>');
  await page.getByText('That file isn’t a PNG or JPEG picture.').waitFor();
  // If this file stayed, the dialogs below would answer at once instead of waiting.
  rmSync(chosen);

  // A double click may open only one dialog. With two numbers in `shown`, the path under `/proc`
  // wouldn't exist, and the first check would fail.
  for (const press of [() => logo.dblclick(), () => ask(page, 'openTableFile')]) {
    const isThere = await openDialog(press);
    expect(isThere()).toBe(true);
    await lock(page);
    await expect.poll(isThere).toBe(false);
    await ask(page, 'login', 'anjali', DEMO_PASSWORD);
    await page.reload();
    await page.getByRole('navigation', { name: 'Areas' }).waitFor();
  }

  const isThere = await openDialog(() => ask(page, 'openTableFile'));
  application.kill('SIGTERM');
  expect(await ended).toBe(0);
  expect(isThere()).toBe(false);
});
