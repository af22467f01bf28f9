/*
 * Shows that a shared computer keeps one person's text and name from the next, in the page's
 * memory as well as on the screen. One window serves all tests in order: the first sets the PIN,
 * the second unlocks with it, and the last one quits the application, so nothing can follow it.
 */
import { beforeAll, expect, it } from 'vitest';
import { DEMO_PASSWORD } from '../lab-server/src/demo/index.ts';
import { type AtWork, logIn, openAtWork } from './at-work.ts';
import { inMemory } from './in-memory.ts';

const PIN = '2580';
/**
 * An unusual text, so that finding it in memory can only mean that the typed text is still there.
 */
const TYPED = 'half-a-password-of-hers';

let work: AtWork;
beforeAll(async () => {
  work = await openAtWork('meera');
});

async function openPinDialog() {
  await work.page.getByRole('button', { name: 'Meera Chirakkal' }).click();
  // Matches by the last word, since the dialog is opened both before and after a PIN exists.
  await work.page.getByRole('menuitem', { name: /PIN$/ }).click();
}

it('locks itself, removes all personal data from the page, and unlocks with the PIN', async () => {
  const { page } = work;
  await openPinDialog();
  await page.getByLabel('New PIN').fill(PIN);
  await page.getByLabel('Current password').fill(DEMO_PASSWORD);
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').waitFor({ state: 'detached' });

  // The page must load with the replaced clock, or its timer for locking would follow the real
  // time. Hence the reload.
  await page.clock.install();
  await page.reload();
  await openPinDialog();
  await page.getByLabel('Current password').fill(TYPED);
  // Proves that the search finds the text while it is there. Without this, the empty result after
  // locking would mean little.
  expect(await inMemory(page, [TYPED])).toEqual([TYPED]);
  await page.clock.fastForward('13:00');
  expect(await page.getByRole('dialog').count()).toBe(1);
  // 13:00 and 02:01 make 15 minutes and 1 second without any activity. At 13 minutes the dialog
  // was still open.
  await page.clock.fastForward('02:01');

  await page.getByRole('heading', { name: 'Locked' }).waitFor();
  await page.getByText('Anything you hadn’t saved was cleared.').waitFor();
  expect(await inMemory(page, [TYPED])).toEqual([]);
  await page.keyboard.type('1111');
  await page.keyboard.press('Enter');
  await page.getByText('That PIN is not right.').waitFor();
  await page.keyboard.type(PIN);
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Meera Chirakkal' }).waitFor();
});

it('lets two people take turns, and shows neither any text of the other', async () => {
  const { page } = work;
  await openPinDialog();
  await page.getByLabel('Current password').fill(TYPED);
  await page.keyboard.press('Control+L');
  await page.getByRole('button', { name: 'Not you?' }).click();
  // Checked before anyone else logs in, since locking alone must already remove the text.
  expect(await inMemory(page, [TYPED])).toEqual([]);
  await page.getByRole('button', { name: 'Someone else' }).click();
  await logIn(page, 'suresh');
  await page.getByRole('button', { name: 'Suresh Vettath' }).waitFor();
  expect(await page.locator('body').innerText()).not.toContain('Meera');

  await page.keyboard.press('Control+L');
  await page.getByText('Choose who you are.').waitFor();
  await page.getByRole('button', { name: 'Meera Chirakkal' }).click();
  // Meera's PIN still works after Suresh has used the computer in between.
  await page.keyboard.type(PIN);
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Meera Chirakkal' }).waitFor();
  expect(await page.locator('body').innerText()).not.toContain('Suresh');
});

it('asks before the window closes with unsaved text, but never delays quitting', async () => {
  const { page } = work;
  await page.getByRole('navigation', { name: 'Areas' }).getByRole('button', { name: 'Front desk' }).click();
  await page.getByRole('button', { name: 'Patients', exact: true }).click();
  await page.getByRole('button', { name: 'New patient' }).click();
  await page.getByLabel('Name', { exact: true }).pressSequentially('Ravi');
  // An empty handler, so that Playwright leaves the browser's question to the application.
  page.on('dialog', () => {});
  await page.close({ runBeforeUnload: true });
  await page.getByRole('dialog', { name: 'Close the window?' }).getByRole('button', { name: 'Stay here' }).click();
  expect(await page.getByLabel('Name', { exact: true }).inputValue()).toBe('Ravi');
  // The name is still unsaved here. Closing the window led to a question, but quitting must not
  // wait for an answer.
  await work.close();
  expect(await work.ended).toBe(0);
});
