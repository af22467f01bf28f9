/*
 * Checks the kit's buttons in a browser: their size and name while busy, the focus when they turn
 * off, form submission, and the roles of notices. Each test opens the "buttons" page anew and
 * finds its components by the names of their specimens.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { openKit } from '../../test/kit.ts';

test('a busy button keeps its width, reads "Saving…" and spins only while busy', async () => {
  const kit = await openKit('buttons');
  // Animations are counted below, so the motion preference is fixed here and not taken from the
  // machine.
  await kit.emulateMedia({ reducedMotion: 'no-preference' });
  const button = kit.specimen('Busy button').getByRole('button').first();
  const idle = await button.boundingBox();
  const turning = () => button.evaluate(element => element.getAnimations({ subtree: true }).length);
  expect(await turning()).toBe(0);
  // The busy label is already reserved as CSS content, so it must appear neither in the text nor
  // in the accessible name.
  expect([await button.textContent(), await kit.getByRole('button', { name: 'Save', exact: true }).count()]).toEqual(['Save', 1]);
  await button.click();
  expect(await button.boundingBox()).toEqual(idle);
  expect(await kit.getByRole('button', { name: 'Saving…', exact: true }).isDisabled()).toBe(true);
  expect(await turning()).toBe(1);
});

test('a button that is disabled while focused loses the focus, and regains it only if it is enabled again at once', async () => {
  const kit = await openKit('buttons', { clockAt: '2026-11-08T06:30:00Z' });
  const buttons = kit.specimen('Busy button').getByRole('button');
  const [save, finish] = [buttons.nth(0), buttons.nth(1)];
  // Clicks and reads the focus inside one call to the page, so that no round trip to the test
  // passes between the two.
  const press = (button: Locator) =>
    button.evaluate(async (button: HTMLButtonElement) => {
      button.click();
      await Promise.resolve(); // React has drawn the button's new state by the next microtask.
      return document.activeElement?.tagName;
    });
  await save.focus();
  // Save turns itself off and the focus falls to the body. Finish enables it at once, so the focus
  // comes back.
  expect([await press(save), await press(finish)]).toEqual(['BODY', 'BUTTON']);
  expect(await press(save)).toBe('BODY');
  // This time 100 ms pass on the page's clock before Finish, which is too late for the focus to
  // return.
  await kit.clock.runFor(100);
  expect(await press(finish)).toBe('BODY');
});

test('only a button of type "submit" submits its form', async () => {
  const kit = await openKit('buttons');
  const form = kit.specimen('Buttons in a form');
  await form.getByRole('button', { name: 'Plain' }).click();
  expect(await form.getByRole('status').innerText()).toBe('Reported: nothing');
  await form.getByRole('button', { name: 'Submit' }).click();
  expect(await form.getByRole('status').innerText()).toBe('Reported: "submitted"');
});

test('MainActions draws nothing if it has no buttons', async () => {
  const kit = await openKit('buttons');
  // The specimen's own wrapper must be the only `div`, or the locator would match several and
  // fail.
  expect(await kit.specimen('No main actions').locator('div').innerHTML()).toBe('');
  expect(await kit.specimen('Main actions in a column').getByRole('group').getByRole('button').last().innerText()).toBe(
    'Take payment',
  );
});

test('a problem notice has the role "alert", an explanation has not', async () => {
  const kit = await openKit('buttons');
  expect(await kit.specimen('Notices').getByRole('alert').allInnerTexts()).toEqual([
    'The amount is more than the balance of ₹1,250.00.',
  ]);
  const retired = kit.getByRole('status').filter({ hasText: 'Vendor retired.' });
  expect([
    await retired.getByRole('button', { name: 'Undo' }).isEnabled(),
    await retired.getByRole('button', { name: 'Dismiss' }).isEnabled(),
  ]).toEqual([false, true]);
});
