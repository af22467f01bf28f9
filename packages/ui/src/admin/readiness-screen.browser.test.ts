/*
 * Drives the checklist in a browser scene, once through a chain of saves and once with data cut
 * off. The first test holds the answers to getSettings and gives them one by one, so it decides
 * which marks each save and each reload finds.
 */
import { expect, test } from 'vitest';
import { SETTINGS } from '../../page/made-up-lab.ts';
import { openScene } from '../../test/scene.ts';

const withMarks = (done: string[], dismissed: boolean) => ({ ...SETTINGS, readiness: { done, dismissed } });

test('marking a step keeps the marks that another computer has saved meanwhile', async () => {
  const scene = await openScene('admin/readiness/Checklist');
  const tax = scene.getByRole('listitem').filter({ hasText: 'The tax rate' });
  const [asItIs, notDone] = [tax.getByRole('button', { name: 'Done as it is' }), tax.getByRole('button', { name: 'Not done' })];
  await asItIs.waitFor();
  await scene.hold('getSettings');

  await asItIs.click();
  expect([await asItIs.isDisabled(), await tax.getByRole('button', { name: 'Open' }).isDisabled()]).toEqual([true, false]);
  // A press reads the settings twice: in saveMarks before the save, and in the reload after it.
  // The mark is already there the first time, so the save sends the list unchanged.
  await scene.answer('getSettings', withMarks(['tax-rate', 'tax-rate'], true));
  await scene.answer('getSettings', withMarks(['tax-rate', 'tax-rate'], true));
  await notDone.click();
  // Taking the mark off removes both copies of it and keeps the logo, so ['logo'] is sent.
  await scene.answer('getSettings', withMarks(['tax-rate', 'logo', 'tax-rate'], false));
  // Another computer has put the list back on Home, but this screen hasn't reloaded. The button still does what its text says.
  await scene.answer('getSettings', withMarks(['logo'], true));
  await scene.getByRole('button', { name: 'Show it on Home again' }).click();
  await scene.answer('getSettings', withMarks(['logo'], false));
  expect((await scene.calls('saveSettings')).map(([sent]) => sent)).toEqual([
    { offlineDays: 7, lockMinutes: SETTINGS.lockMinutes, readiness: { done: ['tax-rate', 'tax-rate'], dismissed: true } },
    { offlineDays: 7, lockMinutes: SETTINGS.lockMinutes, readiness: { done: ['logo'], dismissed: false } },
    { offlineDays: 7, lockMinutes: SETTINGS.lockMinutes, readiness: { done: ['logo'], dismissed: false } },
  ]);
});

test('a lab doesn’t count as ready if some of its data couldn’t be read', async () => {
  const scene = await openScene('admin/readiness/CutOff');
  await scene.getByText('1 of 1 done').waitFor();
  // The one step counted is done, yet the heading must not say that the lab is ready.
  expect(await scene.getByRole('heading', { level: 2 }).allInnerTexts()).toEqual(['Getting this lab ready']);
});
