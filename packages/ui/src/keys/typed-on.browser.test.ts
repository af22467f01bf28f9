// Hands at full speed, as from a slip or out of habit: what is recorded is what was meant, or nothing.
import type { Locator } from 'playwright-core';
import { describe, expect, test } from 'vitest';
import { idOf } from '../../page/made-up-lab.ts';
import { lookUp, openScene, type SceneWindow } from '../../test/scene.ts';

const GOES_ON = 'You went on while this was changing. Nothing after it was taken. Press Esc to go on.';

/** Keys by their names, and text letter by letter: one every 50 ms of the window's own clock, however busy the computer is. */
async function type(scene: SceneWindow, ...keys: string[]) {
  for (const key of keys.flatMap(key => (/^[A-Z]/.test(key) ? key : [...key]))) {
    await scene.keyboard.press(key);
    await scene.clock.runFor(50);
  }
}

/** A click at the place of a control, though something may lie over it. */
async function clickOver(scene: SceneWindow, control: Locator) {
  const { x = 0, y = 0 } = (await control.boundingBox()) ?? {};
  await scene.mouse.click(x + 8, y + 8);
}

const openStopped = (address: string) => openScene(address, { clockAt: '2026-11-08T06:30:00Z' });

/** The second invoice of the list, which keeps the keyboard. */
async function openByArrow(scene: SceneWindow): Promise<Locator> {
  const rows = scene.getByRole('button', { name: /^R1-\d+ / });
  await rows.first().focus();
  await scene.keyboard.press('ArrowDown');
  // Its money is read after its setup.
  for (const _ of ['setup', 'money']) await lookUp(scene);
  await scene.getByRole('button', { name: /^Take ₹/ }).waitFor();
  return rows;
}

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

  test('a password typed before the chosen invoice shows its tests sends none of them back', async () => {
    const scene = await open('laboratory/approvals/Waiting');
    await scene.getByRole('button', { name: /^R1-003/ }).focus();
    await type(scene, 'ArrowDown', 'Enter', 'a', 'bbbbbbbbbb', 'Enter');
    await scene
      .getByRole('button', { name: /^Choose .* of R1-007/ })
      .first()
      .waitFor();
    await lookUp(scene);
    expect([await scene.calls('sendBack'), await scene.getByRole('dialog', { name: /^Send/ }).count()]).toEqual([[], 0]);
  });

  test('the next discount is neither allowed nor refused unseen', async () => {
    const scene = await open('invoicing/discount-approvals/Three');
    await scene.getByRole('button', { name: 'R1-001 Asha Pillai' }).click();
    await type(scene, 'a', 'a', 'r', 'Tab', 'Enter');
    await scene.getByText(GOES_ON).waitFor();
    await lookUp(scene);
    expect([(await scene.calls('decideDiscount')).length, await scene.getByRole('dialog').count()]).toEqual([1, 0]);
  });

  test.each([
    ['R1-001 Asha Pillai', 'ArrowDown', [1, 2]],
    ['R1-003 Ravi Menon', 'ArrowUp', [3, 2]],
  ])('after a decision on %s, %s leads to the next discount, though that has opened by itself', async (row, arrow, allowed) => {
    const scene = await open('invoicing/discount-approvals/Three');
    await scene.getByRole('button', { name: row }).click();
    await type(scene, 'a', arrow);
    for (const _ of ['decision', 'list']) await lookUp(scene);
    await type(scene, 'a');
    expect(await scene.calls('decideDiscount')).toEqual(allowed.map(at => [idOf(at), 'approved']));
  });

  test('a payment stands on the invoice that it was typed for', async () => {
    const scene = await open('front-desk/invoices/Day');
    await openByArrow(scene);
    await type(scene, 'p', '101', 'Enter', 'ArrowDown', 'p', '102', 'Enter');
    await lookUp(scene);
    const taken = (await scene.calls('takePatientPayment')).map(([id, , paise]) => `${paise} ${id}`);
    expect(taken.length).toBe(new Set(taken.map(one => one.split(' ')[1])).size);
    expect(taken[0]).toMatch(/^10100 /);
  });

  test('a payment typed after the next arrow stands on the next invoice, also where a click opened the first', async () => {
    const scene = await open('front-desk/invoices/Day');
    const rows = await openByArrow(scene);
    await rows.nth(0).click();
    for (const _ of ['setup', 'money']) await lookUp(scene);
    for (const paise of ['101', '102']) {
      await type(scene, 'p', paise, 'Enter');
      for (let steps = 0; steps < 40; steps++) await scene.clock.runFor(50);
      await type(scene, 'ArrowDown');
      for (const _ of ['setup', 'money']) await lookUp(scene);
    }
    const taken = (await scene.calls('takePatientPayment')).map(([id]) => id);
    expect([taken.length, new Set(taken).size]).toEqual([2, 2]);
  });

  test.each(['Enter', 'Escape'])('the next payment opens after one that ended with %s twice', async key => {
    const scene = await open('front-desk/invoices/Day');
    await openByArrow(scene);
    await type(scene, 'p', '101', key, key);
    for (let steps = 0; steps < 20; steps++) await scene.clock.runFor(50);
    await type(scene, 'ArrowDown');
    for (const _ of ['setup', 'money']) await lookUp(scene);
    await type(scene, 'p');
    await scene.getByRole('dialog', { name: 'Take payment' }).waitFor();
  });

  const NEXT_ROW: [how: string, go: (scene: SceneWindow, next: Locator) => Promise<void>][] = [
    ['an arrow', scene => type(scene, 'ArrowDown')],
    ['a click', (scene, next) => clickOver(scene, next)],
  ];
  test.each(NEXT_ROW)('a payment typed after cash was counted stands on no other invoice than that of %s', async (_, go) => {
    const scene = await open('front-desk/invoices/Day');
    const rows = await openByArrow(scene);
    const first = await scene.locator('[data-row][aria-current]').getAttribute('data-row');
    await type(scene, 'p', '101', 'Enter');
    await go(scene, rows.nth(2));
    await scene.clock.runFor(3000);
    await type(scene, 'p', '102', 'Enter');
    for (let steps = 0; steps < 40; steps++) await scene.clock.runFor(50);
    const taken = (await scene.calls('takePatientPayment')).map(([id, , paise]) => [id, paise]);
    expect(taken.filter(([id]) => id === first)).toEqual([[first, 10100]]);
    // Open on the first one, it would wait for one more Enter there.
    expect(await scene.getByRole('dialog').count()).toBe(0);
  });

  test('a password typed after a click on a test that has just come sends none back', async () => {
    const scene = await open('laboratory/approvals/Waiting');
    await scene.getByRole('button', { name: /^R1-007/ }).click();
    await lookUp(scene);
    await scene.getByRole('button', { name: 'Approve (A) CBC of R1-007' }).click();
    await type(scene, 'right', 'Enter');
    const next = scene.getByRole('button', { name: 'Approve (A) FBS of R1-007' });
    for (let steps = 0; steps < 40 && (await scene.getByRole('dialog').count()) > 0; steps++) await scene.clock.runFor(20);
    await scene.clock.runFor(400);
    await next.click();
    await type(scene, 'bright', 'Enter');
    await scene.getByText(GOES_ON).waitFor();
    expect([await scene.calls('sendBack'), await scene.getByRole('dialog').count()]).toEqual([[], 0]);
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

  test('samples taken down the list faster than their buttons come up are not left out without a word', async () => {
    const scene = await open('laboratory/worklist/Collect');
    await scene.getByRole('list', { name: 'Invoices' }).locator('[data-row]').first().focus();
    await type(scene, 'Enter', 'Enter', 'ArrowDown', 'Enter', 'Enter', 'ArrowDown');
    await scene.getByText(GOES_ON).waitFor();
    await type(scene, 'Escape', 'Enter');
    await lookUp(scene);
    expect((await scene.calls('collect')).map(([tests]) => tests)).toEqual([['5 URE waiting', '5 FBS waiting']]);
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
  await type(scene, 'Escape', 'ArrowDown', 'a');
  await scene.getByRole('dialog', { name: 'Approve 1 test' }).waitFor();
});

describe.each([0, 100, 300])('results typed on from a search, with answers %i ms late', lateMs => {
  const searchIn = (scene: SceneWindow) => scene.getByRole('searchbox', { name: 'Search invoices' });
  async function openSearch() {
    const scene = await openStopped('laboratory/worklist/Enter');
    await searchIn(scene).focus();
    await scene.answerLate(lateMs);
    return scene;
  }
  /** Lets the time pass in steps, since what an answer brings is drawn between them. */
  const passes = async (scene: SceneWindow, isOver: () => Promise<boolean>) => {
    for (let steps = 0; steps < 100 && !(await isOver()); steps++) await scene.clock.runFor(50);
  };

  test('they stand at the patient found, each in its own value', async () => {
    const scene = await openSearch();
    await type(scene, 'meenakshi', 'Enter', 'Enter', '5.1', 'Enter', '9.4', 'Enter');
    const saved = async () => (await scene.calls('save')).map(([test, , results]) => [test, results]);
    await passes(scene, async () => (await saved()).length > 1);
    expect(await saved()).toMatchObject([
      ['11 URIC in-progress', [{ value: '5.1' }]],
      ['11 CALC in-progress', [{ value: '9.4' }]],
    ]);
    expect(await searchIn(scene).count()).toBe(1);
  });

  test('they go nowhere where nobody is found', async () => {
    const scene = await openSearch();
    await type(scene, 'nobody', 'Enter', 'Enter', '3', 'Enter');
    await passes(scene, () => scene.getByText(GOES_ON).isVisible());
    await type(scene, '1', 'Enter');
    expect([await searchIn(scene).inputValue(), await scene.calls('save')]).toEqual(['nobody', []]);
    await type(scene, 'Escape', 'x');
    expect(await searchIn(scene).inputValue()).toBe('nobodyx');
  });
});

test('results typed for an entry that can’t be read go nowhere', async () => {
  // Read once, so that the refusal is that of the reading that counts.
  const scene = await openScene('laboratory/worklist/Enter', { clockAt: '2026-11-08T06:30:00Z', asShipped: true });
  await scene.getByRole('searchbox', { name: 'Search invoices' }).focus();
  await scene.hold('test');
  await type(scene, 'meenakshi', 'Enter', 'Enter', '5.1', 'Enter');
  expect(await scene.getByText(GOES_ON).count()).toBe(0);
  // The open invoice has asked for its two tests before.
  await scene.refuse('test', 'INTERNAL', 2);
  await scene.getByText(GOES_ON).waitFor();
});

const LEAVES: [way: string, name: string, leave: (scene: SceneWindow) => Promise<void>][] = [
  ['Esc', 'meenakshi', scene => scene.keyboard.press('Escape')],
  ['a click', 'meenakshi', scene => scene.getByRole('searchbox', { name: 'Search invoices' }).click()],
  ['an invoice without a next step', '001', async () => {}],
];
test.each(LEAVES)('results typed on go nowhere after %s', async (_, name, leave) => {
  const scene = await openStopped('laboratory/worklist/Enter');
  await scene.getByRole('searchbox', { name: 'Search invoices' }).focus();
  await scene.answerLate(300);
  await type(scene, name, 'Enter', 'Enter', '5', '1');
  await leave(scene);
  for (let steps = 0; steps < 40; steps++) await scene.clock.runFor(50);
  expect([await scene.getByText(GOES_ON).count(), await scene.calls('save')]).toEqual([1, []]);
  expect(
    await scene.getByRole('textbox').evaluateAll(boxes => boxes.filter(box => (box as HTMLInputElement).value === '51')),
  ).toEqual([]);
});
