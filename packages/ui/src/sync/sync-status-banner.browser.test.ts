/*
 * Drives the sync status in a real browser, from the short text to the details, the list of
 * refused changes and the way to the Flags page. Each test opens its own scene and finds elements
 * by role and accessible name, so renaming a label breaks it. Two tests use the whole application
 * shell, the others a scene with several forms of the status.
 */
import { expect, test } from 'vitest';
import { openScene } from '../../test/scene.ts';

test('the status bar names the problem, and its details open above the page and close again', async () => {
  const scene = await openScene('frame/shell/InTrouble');
  const strip = scene.getByRole('button', { name: 'Sync details' });
  const details = scene.getByRole('region', { name: 'Sync details' });
  expect(await strip.innerText()).toBe('Needs support');
  await strip.click();
  const words = await details.innerText();
  // "Last synced: " is checked without its time, which is formatted for the browser's locale and
  // time zone.
  for (const line of ['This computer needs an update or support', 'Waiting to send · 3', '2 changes not sent', 'Last synced: ']) {
    expect(words).toContain(line);
  }
  // One item is right although the text says 2 changes: the number comes from the sync status, the
  // lines from the refused changes that could be described.
  expect(await details.getByRole('list', { name: 'Changes not sent' }).getByRole('listitem').allInnerTexts()).toEqual([
    'Refund on R1-081126-1432-007 — turned away: This refund was above the refund limit of the person who gave it.',
  ]);
  await scene.keyboard.press('Escape');
  // Closing with Escape must also return the focus to the button that opened the details.
  expect([await details.count(), await strip.evaluate(button => button === document.activeElement)]).toEqual([0, true]);

  await strip.click();
  await scene.getByRole('heading', { level: 2, name: 'Home' }).click();
  expect(await details.count()).toBe(0);

  // The details have to be opened again here, since the click on the heading closed them.
  await strip.click();
  await details.getByRole('button', { name: '1 conflict to review' }).click();
  expect([await scene.getByRole('heading', { level: 1 }).innerText(), await details.count()]).toEqual(['Flags', 0]);
});

test('a user who may not see the refused changes still sees the reasons', async () => {
  const scene = await openScene('frame/shell/InTrouble', { held: ['listConflicts'] });
  // Two components request this list: the details here, and the number next to Flags.
  for (let read = 0; read < 2; read++) await scene.answer('listConflicts', []);
  await scene.getByRole('button', { name: 'Sync details' }).click();
  // With an empty list of conflicts, the lines fall back to the reasons in the sync status, which
  // name no invoice.
  expect(await scene.getByRole('list', { name: 'Changes not sent' }).getByRole('listitem').allInnerTexts()).toEqual([
    'Not sent: This refund was above the refund limit of the person who gave it.',
    'Held: Waiting: held because an earlier change to the same record was refused.',
  ]);
});

test('on a page, the refused changes are listed below their number when it is opened', async () => {
  const scene = await openScene('sync/status/Forms');
  const list = scene.getByRole('list', { name: 'Changes not sent' });
  expect(await list.count()).toBe(0);
  await scene.getByRole('status').getByRole('button', { name: '2 changes not sent' }).click();
  expect(await list.getByRole('listitem').count()).toBe(2);
  await scene.getByRole('status').getByRole('button', { name: '1 conflict to review' }).click();
  expect(await scene.calls('openFlags')).toEqual([[]]);
});

test('on a retired computer, the details don’t promise that the waiting changes will be sent', async () => {
  const scene = await openScene('sync/status/Forms');
  await scene.getByRole('button', { name: 'Sync details' }).last().click();
  const details = scene.getByRole('region', { name: 'Sync details' });
  // The pattern accepts both labels, so a wrong one fails with its text shown instead of a missing
  // element.
  expect(await details.getByText(/^(Waiting to send|Not sent) ·/).innerText()).toBe('Not sent · 3');
  expect(await details.getByText('sent when the server can take them').count()).toBe(0);
});
