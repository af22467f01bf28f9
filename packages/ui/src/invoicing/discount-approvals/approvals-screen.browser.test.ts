/*
 * Drives the approvals screen in a browser scene that records the calls to the api and lets a test
 * hold, answer or refuse them. This makes the moments between a decision, the reload of the list
 * and the opening of the next request observable. The tests mainly check that one key press or
 * click decides at most one request, and that the focus and the open request end up where the user
 * expects. Where a key is meant to count, `lookUp` comes first, because the screen ignores
 * shortcuts for a moment after a request opens by itself.
 */
import { expect, test } from 'vitest';
import { idOf } from '../../../page/made-up-lab.ts';
import { discountRequest } from '../../../page/made-up-money.ts';
import { lookUp, openScene, type SceneWindow, typeElsewhere } from '../../../test/scene.ts';

/**
 * Waits until the first request is open, and then focuses its row, because the screen hears
 * shortcuts only from elements inside it.
 */
const open = async (options?: Parameters<typeof openScene>[1]) => {
  const scene = await openScene('invoicing/discount-approvals/Three', options);
  await scene.getByRole('button', { name: 'Allow ₹120' }).waitFor();
  await scene.getByRole('button', { name: 'R1-001 Asha Pillai' }).focus();
  await lookUp(scene);
  return scene;
};
/**
 * Both helpers return an `aria-label`, so the open row and the focused element can be compared
 * directly.
 */
const opened = (scene: SceneWindow) => scene.locator('[aria-current]').getAttribute('aria-label');
const focused = (scene: SceneWindow) => scene.evaluate(() => document.activeElement?.getAttribute('aria-label'));
const allow = (scene: SceneWindow) => scene.getByRole('button', { name: /^Allow/ });
const RAVI = 'R1-003 Ravi Menon';

test('holding the A key allows only the open discount, and the next one opens', async () => {
  // The page's clock is stopped. On a busy computer a double click could otherwise take so long that it counts as two clicks.
  const scene = await open({ clockAt: '2026-11-08T06:30:00Z' });
  // Without a `keyboard.up` in between, Playwright sends the second and third `down` as repeats of
  // a held key. Waiting for an enabled button matters, because the button is disabled while a
  // decision is sent, and a repeat would then be ignored for that reason instead.
  for (let times = 0; times < 3; times++) {
    await scene.keyboard.down('a');
    await allow(scene).and(scene.locator(':enabled')).waitFor();
  }
  await scene.keyboard.up('a');
  expect(await scene.calls('decideDiscount')).toEqual([[idOf(1), 'approved']]);
  expect([await opened(scene), await focused(scene)]).toEqual([expect.stringContaining('R1-002'), await opened(scene)]);

  // After the last request of the list, the one before it opens. The second click of the double click must not allow that one.
  await scene.getByRole('button', { name: RAVI }).click();
  await allow(scene).dblclick({ delay: 50 });
  await expect.poll(() => opened(scene)).toContain('R1-002');
  expect(await scene.calls('decideDiscount')).toHaveLength(2);
  await lookUp(scene);
  await scene.keyboard.press('A');
  await scene.getByText('No discounts are waiting.').waitFor();
  await scene.getByText('Nothing is waiting for approval').waitFor();
});

test('the shortcuts A and R work as soon as the screen is opened', async () => {
  const scene = await openScene('invoicing/discount-approvals/Three', { held: ['listDiscountRequests'] });
  // The list takes the focus on arrival only if the focused element contains the screen and isn't
  // the body. Focusing `main` creates that situation before the requests arrive.
  await scene.evaluate(() => {
    const area = document.querySelector('main');
    area?.setAttribute('tabindex', '-1');
    area?.focus();
  });
  // The list may have been requested more than once by now, so each call that was held gets an
  // answer.
  for (const _ of await scene.calls('listDiscountRequests')) {
    await scene.answer('listDiscountRequests', [discountRequest(1), discountRequest(2)]);
  }
  await allow(scene).waitFor();
  await lookUp(scene);
  await scene.keyboard.press('a');
  await expect.poll(() => scene.calls('decideDiscount')).toEqual([[idOf(1), 'approved']]);
});

test('a user who types elsewhere when a decision is saved decides no other request by accident', async () => {
  const scene = await open();
  // Holding the reload leaves time to move the focus elsewhere between the decision and the
  // arrival of the next request.
  await scene.hold('listDiscountRequests');
  await scene.keyboard.press('a');
  await typeElsewhere(scene);
  await scene.answer('listDiscountRequests', [discountRequest(2), discountRequest(3)]);
  // "asha" contains the shortcut A twice. The count stays at 1 and the focus stays in the other
  // field, because the list doesn't take the focus from someone who is typing.
  await scene.keyboard.type('asha');
  expect([await focused(scene), (await scene.calls('decideDiscount')).length]).toEqual(['Elsewhere', 1]);
});

test('pressing a button again while a decision is being sent has no effect', async () => {
  const scene = await open();
  await scene.hold('decideDiscount', 'listDiscountRequests');
  await scene.keyboard.press('a');
  await scene.keyboard.press('a');
  await scene.keyboard.press('r');
  expect([await allow(scene).isDisabled(), await scene.getByRole('dialog').count()]).toEqual([true, 0]);
  // The decision has been answered, but the reload is still held. `sendAllowed` waits for that
  // reload too, so the screen is still busy and the next A is ignored.
  await scene.answer('decideDiscount', undefined);
  await scene.keyboard.press('a');
  expect(await scene.calls('decideDiscount')).toHaveLength(1);
});

test('refusing a discount asks first, and a request that someone else decided leaves the list', async () => {
  const scene = await open();
  await scene.getByRole('button', { name: RAVI }).click();
  await scene.keyboard.press('r');
  const question = scene.getByRole('dialog', { name: 'Refuse the discount for Ravi Menon?' });
  await question
    .getByText('The ₹120 discount is refused, and invoice R1-003 is charged in full. This can’t be undone.')
    .waitFor();
  // The focus is on "Cancel". The shortcuts must not work behind the open question.
  await scene.keyboard.press('a');
  await scene.keyboard.press('Escape');
  await scene.keyboard.press('Enter');
  // None of the three keys may have sent a decision, and the question must be closed before it is
  // opened again below.
  expect([await question.count(), await scene.calls('decideDiscount')]).toEqual([0, []]);

  await scene.hold('decideDiscount');
  await scene.keyboard.press('r');
  await question.getByRole('button', { name: 'Refuse' }).click();
  await scene.refuse('decideDiscount', 'NOT_PENDING');
  await question.getByText('Someone already decided this one. The list now shows what is still waiting.').waitFor();
  // A failed refusal reloads the list while the question stays open with its message.
  expect(await scene.calls('listDiscountRequests')).toHaveLength(3);
  await question.getByRole('button', { name: 'Refuse' }).click();
  await scene.answer('decideDiscount', undefined);
  await question.waitFor({ state: 'detached' });
  // The failed attempt was recorded as well, so only the last call is compared.
  expect((await scene.calls('decideDiscount')).at(-1)).toEqual([idOf(3), 'refused']);
  await expect.poll(() => focused(scene)).toBe(RAVI);
});

test('without a connection nothing can be decided until the list was loaded again', async () => {
  const scene = await open();
  await scene.hold('decideDiscount', 'listDiscountRequests');
  await scene.keyboard.press('a');
  await scene.refuse('decideDiscount', 'OFFLINE');
  // The list is reloaded after a failed decision too, so this second call also has to fail to keep
  // the screen offline.
  await scene.refuse('listDiscountRequests', 'OFFLINE');
  await scene.getByText('No connection. These changes are made on the server, so they need a connection.').waitFor();
  // There is one alert and not two, because a lost connection sets no refusal text of its own.
  expect([await allow(scene).isDisabled(), await scene.getByRole('alert').count()]).toEqual([true, 1]);
  await scene.keyboard.press('a');
  expect(await scene.calls('decideDiscount')).toHaveLength(1);
  await scene.getByRole('button', { name: 'Try again' }).click();
  await scene.answer('listDiscountRequests', []);
  await scene.getByText('No discounts are waiting.').waitFor();
});

test('a discount given at another computer appears after the next sync, and the number in the menu is reloaded', async () => {
  const scene = await openScene('invoicing/discount-approvals/Empty');
  await scene.getByText('No discounts are waiting.').waitFor();
  // The first load has already reported a status change, even for an empty list, so the test
  // counts from here.
  const reloads = (await scene.calls('statusChanged')).length;
  await scene.hold('listDiscountRequests');
  await scene.finishSync();
  await scene.answer('listDiscountRequests', [discountRequest(1)]);
  await allow(scene).waitFor();
  expect(await scene.calls('statusChanged')).toHaveLength(reloads + 1);

  // A sync without news doesn't reload the menu.
  await scene.finishSync();
  // The ids are the same as before, so the joined text that the menu's effect depends on doesn't
  // change.
  await scene.answer('listDiscountRequests', [discountRequest(1)]);
  expect(await scene.calls('statusChanged')).toHaveLength(reloads + 1);
});

test('if someone else decides the open discount, no other one opens by itself', async () => {
  const scene = await open();
  await scene.hold('listDiscountRequests');
  await scene.finishSync();
  // Request 1 was open and is now gone without a decision by this user, so nothing is selected and
  // A has no request to act on.
  await scene.answer('listDiscountRequests', [discountRequest(2), discountRequest(3)]);
  await scene.getByText('Choose a discount to allow or refuse it').waitFor();
  await lookUp(scene);
  await scene.keyboard.press('a');
  expect(await scene.calls('decideDiscount')).toEqual([]);
  // Closes the notice that the key wasn't used.
  await scene.keyboard.press('Escape');

  // The user decides this one, so the next one opens.
  await scene.getByRole('button', { name: /R1-002/ }).click();
  await lookUp(scene);
  await scene.keyboard.press('a');
  await scene.answer('listDiscountRequests', [discountRequest(3)]);
  await expect.poll(() => opened(scene)).toBe(RAVI);
});

test('after an offline login nothing is loaded', async () => {
  const scene = await openScene('invoicing/discount-approvals/LoggedInOffline');
  await scene.getByText('Discount approvals are changed on the server. You logged in offline').waitFor();
  // The list isn't even requested, so the message can't come from a failed load.
  expect(await scene.calls('listDiscountRequests')).toEqual([]);
});
