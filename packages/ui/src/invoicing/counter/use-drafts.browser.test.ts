/*
 * Drives the Drafts scene in a browser to check when closing asks first, what is reported as
 * unsaved, and how the limit on open invoices behaves. Both tests count list items, one for each
 * open invoice, and the first also reads the recorded reportDraft calls.
 */
import { READS_MS } from '@orvane/ui-kit';
import { expect, test } from 'vitest';
import { letPass, openScene } from '../../../test/scene.ts';

test('closing an invoice with unsaved input asks first, and unsaved input is reported once for all', async () => {
  const scene = await openScene('invoicing/drafts/Drafts');
  const rows = scene.getByRole('listitem');
  const press = (name: string, row = 0) => rows.nth(row).getByRole('button', { name }).click();
  const reported = async () => (await scene.calls('reportDraft')).flat();
  const add = scene.getByRole('button', { name: 'New invoice' });
  for (let n = 0; n < 3; n++) await add.click();
  await press('Close', 2);
  expect(await rows.count()).toBe(2);
  expect((await reported()).includes(true)).toBe(false);

  // Marks where the reports stand, so that the later slices hold only what the steps below cause.
  const before = (await reported()).length;
  await press('Add a test');
  await press('Add a test', 1);
  await press('Close');
  await scene.getByRole('dialog', { name: 'Close this invoice? What you typed will be lost.' }).waitFor();
  // Enter picks the answer that keeps the invoice, so both rows remain.
  await scene.keyboard.press('Enter');
  expect(await rows.count()).toBe(2);
  await press('Close');
  await scene.getByRole('button', { name: 'Close it' }).click();
  expect(await rows.count()).toBe(1);
  // Two invoices got input but true came once, and closing one sends no false while the other is
  // still unsaved.
  expect((await reported()).slice(before)).toEqual([true]);
  await press('Save');
  expect((await reported()).slice(before)).toEqual([true, false]);
});

test('a ninth invoice is refused until one is closed, and users who may not make invoices have none', async () => {
  const scene = await openScene('invoicing/drafts/Drafts');
  const add = scene.getByRole('button', { name: 'New invoice' });
  const full = scene.getByText('At most 8 invoices can be open at once. Save or close one first.');
  for (let n = 0; n < 9; n++) await add.click();
  await full.waitFor();
  expect(await scene.getByRole('listitem').count()).toBe(8);
  // The next patient's name and tests must not be typed into the invoice that is still open.
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  await letPass(scene, READS_MS);
  await scene.getByRole('button', { name: 'Close' }).first().click();
  expect(await full.count()).toBe(0);

  // Seven invoices are open here. Unchecking empties the list and the click in between adds
  // nothing, so checking again shows 0.
  const makes = scene.getByLabel('Makes invoices');
  await makes.uncheck();
  await add.click();
  await makes.check();
  expect(await scene.getByRole('listitem').count()).toBe(0);
});
