/*
 * Checks in a real browser how a hint opens, closes and finds its place. What opened the hint
 * decides what closes it, so the order of pointer and key steps in each test matters.
 */
import { expect, test } from 'vitest';
import { openKit } from '../../test/kit.ts';
import { lookUp } from '../../test/pages.ts';

test('a hint opened by hovering closes when the pointer leaves, and a hint opened by a click stays until it is closed', async () => {
  const kit = await openKit('waits');
  const button = kit.getByRole('button', { name: 'About List price' });
  const tip = kit.getByRole('tooltip');
  await button.hover();
  await tip.waitFor();
  await kit.mouse.move(0, 0);
  await tip.waitFor({ state: 'detached' });

  // The pointer opens the hint as `hover` first, and the click then turns it into `tap`, which
  // ignores the pointer leaving.
  await button.click();
  await kit.mouse.move(0, 0);
  expect([await tip.isVisible(), await button.getAttribute('aria-expanded')]).toEqual([true, 'true']);
  await kit.keyboard.press('Enter');
  expect(await tip.count()).toBe(0);

  // The button still has the focus, so Enter opens the hint again. Scrolling up by 5 px fires a
  // scroll event only if `main` is already scrolled down.
  await kit.keyboard.press('Enter');
  await kit.getByRole('main').evaluate(main => main.scrollBy(0, -5));
  await tip.waitFor({ state: 'detached' });
});

test('Esc closes only the open hint, and reaches the dialog behind it only if no hint is open', async () => {
  const kit = await openKit('dialogs');
  await kit.getByRole('button', { name: 'Open sm' }).click();
  await kit.getByRole('button', { name: 'About cancelling' }).click();
  // The hint's key handler prevents the default action, which would otherwise close the dialog.
  await kit.keyboard.press('Escape');
  expect([await kit.getByRole('tooltip').count(), await kit.getByRole('dialog').count()]).toEqual([0, 1]);
  await lookUp(kit);
  await kit.keyboard.press('Escape');
  expect(await kit.getByRole('dialog').count()).toBe(0);
});

test('the text of a hint in the corner of the window stays inside the window, above its button', async () => {
  const kit = await openKit('waits');
  const button = kit.getByRole('button', { name: 'About Corner' });
  await button.focus();
  const tip = await kit.getByRole('tooltip').boundingBox();
  const foot = (await button.boundingBox())?.y ?? 0;
  // The right edge is held 8 px from the window's edge: a text 288 px wide starts at 984 and ends
  // at 1272.
  expect(Math.round((tip?.x ?? 0) + (tip?.width ?? 0))).toBe(1280 - 8);
  expect(Math.round((tip?.y ?? 0) + (tip?.height ?? 0))).toBe(Math.round(foot) - 6);
});
