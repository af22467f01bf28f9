// Hands at full speed, as from a slip or out of habit: what is recorded is what was meant, or nothing.
import { describe, expect, test } from 'vitest';
import { lookUp, openScene, type SceneWindow } from '../../test/scene.ts';

const GOES_ON = 'You went on while this was changing. Nothing after it was taken. Press Esc to go on.';

/** Keys by their names, and text letter by letter: one every 50 ms of the window's own clock, however busy the computer is. */
async function type(scene: SceneWindow, ...keys: string[]) {
  for (const key of keys.flatMap(key => (/^[A-Z]/.test(key) ? key : [...key]))) {
    await scene.keyboard.press(key);
    await scene.clock.runFor(50);
  }
}

const openStopped = (address: string) => openScene(address, { clockAt: '2026-11-08T06:30:00Z' });

describe.each([0, 300])('with answers %i ms late', lateMs => {
  const open = async (address: string) => {
    const scene = await openStopped(address);
    await scene.answerLate(lateMs);
    return scene;
  };

  test.each(['a', 'b'])('a password typed again at once decides no other test, though it begins with %s', async letter => {
    const scene = await open('laboratory/approvals/Waiting');
    await scene.getByRole('button', { name: /^R1-007/ }).click();
    await lookUp(scene);
    await scene.getByRole('button', { name: 'Choose CBC of R1-007' }).focus();
    await type(scene, 'a', 'right', 'Enter', letter, 'right', 'Enter');
    await scene.getByText(GOES_ON).waitFor();
    await expect.poll(() => scene.getByRole('dialog').count()).toBe(0);
    expect([(await scene.calls('approve')).length, await scene.calls('sendBack')]).toEqual([1, []]);
    await type(scene, 'Escape');
    await expect.poll(() => scene.getByRole('button', { name: 'Choose FBS of R1-007' }).evaluate(isFocused)).toBe(true);
    await lookUp(scene);
    await type(scene, 'a', 'right', 'Enter');
    await expect.poll(async () => (await scene.calls('approve')).length).toBe(2);
  });

  test('the next discount is neither allowed nor refused unseen', async () => {
    const scene = await open('invoicing/discount-approvals/Three');
    await scene.getByRole('button', { name: 'R1-001 Asha Pillai' }).click();
    await type(scene, 'a', 'a', 'r', 'Tab', 'Enter');
    await scene.getByText(GOES_ON).waitFor();
    await lookUp(scene);
    expect([(await scene.calls('decideDiscount')).length, await scene.getByRole('dialog').count()]).toEqual([1, 0]);
  });

  test('a payment stands on the invoice that it was typed for', async () => {
    const scene = await open('front-desk/invoices/Day');
    await scene
      .getByRole('button', { name: /^R1-\d+ / })
      .first()
      .click();
    await scene.getByRole('button', { name: /^Take ₹/ }).waitFor();
    await type(scene, 'p', '101', 'Enter', 'ArrowDown', 'p', '102', 'Enter');
    await lookUp(scene);
    const taken = (await scene.calls('takePatientPayment')).map(([id, , paise]) => `${paise} ${id}`);
    expect(taken.length).toBe(new Set(taken.map(one => one.split(' ')[1])).size);
    expect(taken[0]).toMatch(/^10100 /);
  });

  test('Enter pressed twice takes one sample', async () => {
    const scene = await open('laboratory/work-item/ManySamples');
    await scene
      .getByRole('button', { name: /^Collect / })
      .first()
      .focus();
    await type(scene, 'Enter', 'Enter');
    await lookUp(scene);
    expect((await scene.calls('collect')).length).toBe(1);
  });
});

const isFocused = (element: Element) => element === document.activeElement;

test('a test that came under the pointer by a colleague’s decision is decided only once it could be seen', async () => {
  const scene = await openStopped('laboratory/approvals/Waiting');
  await scene.getByRole('button', { name: /^R1-007/ }).click();
  await scene.getByRole('button', { name: 'Choose CBC of R1-007' }).focus();
  await scene.evaluate(() => window.madeUp?.bridge.api.approve([{ labTestId: '7 CBC', expectedLatestId: '' }], 'right'));
  await scene.finishSync();
  await scene.getByRole('button', { name: 'Choose CBC of R1-007' }).waitFor({ state: 'detached' });
  await scene.keyboard.press('a');
  await scene.getByRole('button', { name: 'Approve (A) FBS of R1-007' }).click();
  expect(await scene.getByRole('dialog').count()).toBe(0);
  await lookUp(scene);
  await type(scene, 'ArrowDown', 'a');
  await scene.getByRole('dialog', { name: 'Approve 1 test' }).waitFor();
});
