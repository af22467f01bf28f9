// Tests for very fast typing, with keys pressed before the page has reacted. Each input must be recorded as the user meant it, or
// not at all.
import type { Locator } from 'playwright-core';
import { describe, expect, test } from 'vitest';
import { idOf } from '../../page/made-up-lab.ts';
import { lookUp, openScene, type SceneWindow } from '../../test/scene.ts';

/**
 * This notice appears when the page has ignored input. Tests look for it to prove that keys were
 * dropped openly, and expect a count of 0 where nothing was lost.
 */
const GOES_ON = 'Your last keys or clicks may not have been used. Look at the screen, press Esc, then continue.';

/**
 * Presses named keys, and types other text letter by letter. One key is pressed every 50 ms of the test's clock, however slow the
 * computer is.
 */
async function type(scene: SceneWindow, ...keys: string[]) {
  // An entry that starts with a capital letter is pressed as one key, and all others are split
  // into characters. For example, `'a', 'right', 'Enter'` becomes seven keys and takes 350 ms.
  // Text that starts with a capital letter can't be typed with this function.
  for (const key of keys.flatMap(key => (/^[A-Z]/.test(key) ? key : [...key]))) {
    await scene.keyboard.press(key);
    await scene.clock.runFor(50);
  }
}

/** Clicks at the position of a control, even if something covers it. */
async function clickOver(scene: SceneWindow, control: Locator) {
  // The mouse is used directly because a click on the locator would wait until nothing covers the
  // control. The 8 pixels move the pointer from the corner into the control.
  const { x = 0, y = 0 } = (await control.boundingBox()) ?? {};
  await scene.mouse.click(x + 8, y + 8);
}

const openStopped = (address: string) => openScene(address, { clockAt: '2026-11-08T06:30:00Z' });

/** Opens the second invoice in the list by pressing ↓. The focus stays on the list. */
async function openByArrow(scene: SceneWindow): Promise<Locator> {
  const rows = scene.getByRole('button', { name: /^R1-\d+ / });
  await rows.first().focus();
  await scene.keyboard.press('ArrowDown');
  // The invoice's payments load only after the setup.
  for (const _ of ['setup', 'money']) await lookUp(scene);
  await scene.getByRole('button', { name: /^Take ₹/ }).waitFor();
  // Returns all invoice rows, not just the open one. Index 1 is open now, so callers use `nth(0)`
  // for the row before it and `nth(2)` for the next.
  return rows;
}

// 300 ms is the time of six key presses in `type`, so several keys arrive before the response to
// the first.
describe.each([0, 300])('with responses %i ms late', lateMs => {
  const open = async (address: string) => {
    const scene = await openStopped(address);
    // The delay is set only after the scene has opened, so it applies to what the test does and
    // not to the first load.
    await scene.answerLate(lateMs);
    return scene;
  };

  // The second password is "aright" or "bright". If the page took its first letter as a shortcut,
  // "a" would approve the next test and "b" would send it back.
  test.each(['a', 'b'])(
    'a password typed a second time at once doesn’t decide another test, even if it starts with the shortcut key "%s"',
    async letter => {
      const scene = await open('laboratory/approvals/Waiting');
      await scene.getByRole('button', { name: /^R1-007/ }).click();
      await lookUp(scene);
      await scene.getByRole('button', { name: 'Choose CBC of R1-007' }).focus();
      await type(scene, 'a', 'right', 'Enter', letter, 'right', 'Enter');
      await scene.getByText(GOES_ON).waitFor();
      // Only the first password may have had an effect: one approval, nothing sent back, and no
      // dialog left open that could take the next keys.
      await expect.poll(() => scene.getByRole('dialog').count()).toBe(0);
      expect([(await scene.calls('approve')).length, await scene.calls('sendBack')]).toEqual([1, []]);
      // Ignoring keys must end at some point. After Esc, the focus is on the next test, and the
      // same keys approve it as usual.
      await type(scene, 'Escape');
      await expect.poll(() => scene.getByRole('button', { name: 'Choose FBS of R1-007' }).evaluate(isFocused)).toBe(true);
      await lookUp(scene);
      await type(scene, 'a', 'right', 'Enter');
      await expect.poll(async () => (await scene.calls('approve')).length).toBe(2);
    },
  );

  test('a password typed before the selected invoice shows its tests doesn’t send any of them back', async () => {
    const scene = await open('laboratory/approvals/Waiting');
    await scene.getByRole('button', { name: /^R1-003/ }).focus();
    // The ten b's take 500 ms, longer than a late response needs. They are therefore spread over a
    // period in which the tests may appear, and each of them could be taken as the shortcut for
    // sending back.
    await type(scene, 'ArrowDown', 'Enter', 'a', 'bbbbbbbbbb', 'Enter');
    await scene
      .getByRole('button', { name: /^Choose .* of R1-007/ })
      .first()
      .waitFor();
    await lookUp(scene);
    expect([await scene.calls('sendBack'), await scene.getByRole('dialog', { name: /^Send/ }).count()]).toEqual([[], 0]);
  });

  test('the next discount can’t be approved or refused before the user has seen it', async () => {
    const scene = await open('invoicing/discount-approvals/Three');
    await scene.getByRole('button', { name: 'R1-001 Asha Pillai' }).click();
    // The first "a" approves the discount that the user has seen. The four keys after it follow
    // within 200 ms and could approve the next one, refuse it, or press one of its buttons.
    await type(scene, 'a', 'a', 'r', 'Tab', 'Enter');
    await scene.getByText(GOES_ON).waitFor();
    await lookUp(scene);
    expect([(await scene.calls('decideDiscount')).length, await scene.getByRole('dialog').count()]).toEqual([1, 0]);
  });

  // The list moves on by itself after a decision, so the arrow could count twice. From the first
  // discount, ↓ must lead to 2 and not on to 3; from the third, ↑ must lead to 2 and not on to 1.
  test.each([
    ['R1-001 Asha Pillai', 'ArrowDown', [1, 2]],
    ['R1-003 Ravi Menon', 'ArrowUp', [3, 2]],
  ])(
    'after a decision on %s, %s selects the next discount, even if it has already opened by itself',
    async (row, arrow, allowed) => {
      const scene = await open('invoicing/discount-approvals/Three');
      await scene.getByRole('button', { name: row }).click();
      await type(scene, 'a', arrow);
      // Both the decision and the reloaded list must have arrived, so that the second "a" is
      // pressed for a discount that the user can see.
      for (const _ of ['decision', 'list']) await lookUp(scene);
      await type(scene, 'a');
      expect(await scene.calls('decideDiscount')).toEqual(allowed.map(at => [idOf(at), 'approved']));
    },
  );

  test('a payment is recorded on the invoice for which it was typed', async () => {
    const scene = await open('front-desk/invoices/Day');
    await openByArrow(scene);
    // All of these keys are pressed within 550 ms. The second payment may therefore be lost, but
    // it must not go to the invoice that already received the first.
    await type(scene, 'p', '101', 'Enter', 'ArrowDown', 'p', '102', 'Enter');
    await lookUp(scene);
    const taken = (await scene.calls('takePatientPayment')).map(([id, , paise]) => `${paise} ${id}`);
    // Compares the number of payments with the number of different invoices. They are equal only
    // if no invoice received two payments, and this holds for one payment as well as for two.
    expect(taken.length).toBe(new Set(taken.map(one => one.split(' ')[1])).size);
    // The amount is typed in rupees and sent in paise, so 101 becomes 10100.
    expect(taken[0]).toMatch(/^10100 /);
  });

  test('a payment typed after ↓ is recorded on the next invoice, even if the first one was opened by a click', async () => {
    const scene = await open('front-desk/invoices/Day');
    const rows = await openByArrow(scene);
    // The first invoice is opened by a click here, so ↓ must continue from the clicked row and not
    // from the one that the arrow key had opened before.
    await rows.nth(0).click();
    for (const _ of ['setup', 'money']) await lookUp(scene);
    for (const paise of ['101', '102']) {
      await type(scene, 'p', paise, 'Enter');
      // Lets two seconds pass in steps of 50 ms, so that the payment is finished before ↓ is
      // pressed. As this user waits, both payments must be recorded, unlike in the test above.
      for (let steps = 0; steps < 40; steps++) await scene.clock.runFor(50);
      await type(scene, 'ArrowDown');
      for (const _ of ['setup', 'money']) await lookUp(scene);
    }
    const taken = (await scene.calls('takePatientPayment')).map(([id]) => id);
    expect([taken.length, new Set(taken).size]).toEqual([2, 2]);
  });

  test.each(['Enter', 'Escape'])('the next payment can be started after the last one ended with %s pressed twice', async key => {
    const scene = await open('front-desk/invoices/Day');
    await openByArrow(scene);
    // Enter records the payment and Escape gives it up. In both cases the second press arrives
    // when the dialog may already be closing, and it must not keep the next "p" from working.
    await type(scene, 'p', '101', key, key);
    for (let steps = 0; steps < 20; steps++) await scene.clock.runFor(50);
    await type(scene, 'ArrowDown');
    for (const _ of ['setup', 'money']) await lookUp(scene);
    await type(scene, 'p');
    await scene.getByRole('dialog', { name: 'Take payment' }).waitFor();
  });

  // A way to go on receives the next row too, but only the click needs it. The click goes to the
  // row's position because the payment dialog may still cover the list.
  const NEXT_ROW: [how: string, go: (scene: SceneWindow, next: Locator) => Promise<void>][] = [
    ['an arrow', scene => type(scene, 'ArrowDown')],
    ['a click', (scene, next) => clickOver(scene, next)],
  ];
  test.each(NEXT_ROW)('a second payment, typed after going on by %s, isn’t recorded on the first invoice', async (_, go) => {
    const scene = await open('front-desk/invoices/Day');
    const rows = await openByArrow(scene);
    const first = await scene.locator('[data-row][aria-current]').getAttribute('data-row');
    await type(scene, 'p', '101', 'Enter');
    await go(scene, rows.nth(2));
    await scene.clock.runFor(3000);
    await type(scene, 'p', '102', 'Enter');
    for (let steps = 0; steps < 40; steps++) await scene.clock.runFor(50);
    const taken = (await scene.calls('takePatientPayment')).map(([id, , paise]) => [id, paise]);
    // The first invoice must have the payment of 10100 paise and no other. Whether the second
    // payment was recorded on the next invoice isn't checked, because it may also have been
    // ignored.
    expect(taken.filter(([id]) => id === first)).toEqual([[first, 10100]]);
    // If the dialog had opened for the first invoice, it would still be open and waiting for Enter.
    expect(await scene.getByRole('dialog').count()).toBe(0);
  });

  test('a password typed after clicking a test that has just appeared doesn’t send it back', async () => {
    const scene = await open('laboratory/approvals/Waiting');
    await scene.getByRole('button', { name: /^R1-007/ }).click();
    await lookUp(scene);
    await scene.getByRole('button', { name: 'Approve (A) CBC of R1-007' }).click();
    await type(scene, 'right', 'Enter');
    const next = scene.getByRole('button', { name: 'Approve (A) FBS of R1-007' });
    // Waits in small steps until the dialog for the first test has closed, for at most 800 ms. The
    // 400 ms after that let the next test take its place, so the click comes when it has only just
    // appeared.
    for (let steps = 0; steps < 40 && (await scene.getByRole('dialog').count()) > 0; steps++) await scene.clock.runFor(20);
    await scene.clock.runFor(400);
    await next.click();
    // If the click is ignored because the test is too new, no password dialog opens. The "b" would
    // then reach the page as the shortcut for sending back, so the whole text has to be ignored.
    await type(scene, 'bright', 'Enter');
    await scene.getByText(GOES_ON).waitFor();
    expect([await scene.calls('sendBack'), await scene.getByRole('dialog').count()]).toEqual([[], 0]);
  });

  test('pressing Enter twice collects only one sample', async () => {
    const scene = await open('laboratory/work-item/ManySamples');
    await scene
      .getByRole('button', { name: /^Collect / })
      .first()
      .focus();
    // The second Enter comes 50 ms after the first, when the same button may still have the focus
    // or the next sample's button may have received it.
    await type(scene, 'Enter', 'Enter');
    await lookUp(scene);
    expect((await scene.calls('collect')).length).toBe(1);
  });

  test('if samples are collected faster than their buttons appear, a notice says that keys were ignored', async () => {
    const scene = await open('laboratory/worklist/Collect');
    await scene.getByRole('list', { name: 'Invoices' }).locator('[data-row]').first().focus();
    await type(scene, 'Enter', 'Enter', 'ArrowDown', 'Enter', 'Enter', 'ArrowDown');
    await scene.getByText(GOES_ON).waitFor();
    await type(scene, 'Escape', 'Enter');
    await lookUp(scene);
    // Only one call is expected in total, with both tests of one invoice together. The keys that
    // came too early must not have collected anything from another invoice.
    expect((await scene.calls('collect')).map(([tests]) => tests)).toEqual([['5 URE waiting', '5 FBS waiting']]);
  });
});

/**
 * Playwright runs this function inside the page, so it may use only its argument and the page's
 * globals.
 */
const isFocused = (element: Element) => element === document.activeElement;

// The last column is what the focused control must show after ↓: the value of a field, or the
// label of a row.
test.each<[what: string, address: string, name: string | RegExp, after: string | RegExp]>([
  ['an invoice', 'front-desk/invoices/Day', 'R1-005 Devi', /^R1-004 /],
  ['“Reject”', 'laboratory/collection/Pane', 'Reject LFT', 'Insufficient'],
  ['“Take payment”', 'invoicing/money/Owing', 'Take payment (P)', '250'],
])('after an accidental double Enter on %s, ↓ works as usual, without the notice', async (_, address, name, after) => {
  const scene = await openStopped(address);
  await scene.getByRole('button', { name }).focus();
  await type(scene, 'Enter', 'Enter', 'ArrowDown');
  // A button also has a `value`, but it is usually empty. In that case the check falls back to the
  // `aria-label`, which is how a row of the list is recognized.
  expect(await scene.locator(':focus').evaluate(now => ('value' in now && now.value) || now.ariaLabel)).toMatch(after);
  expect(await scene.getByText(GOES_ON).count()).toBe(0);
});

test.each([
  ['Control+n', 'front-desk/patients/Desk', 'Name'],
  ['Control+k', 'frame/shell/Manager', 'Find a patient or invoice'],
  ['Control+g', 'laboratory/by-run/Waiting', 'Go to day number'],
])('text typed after %s is taken, even if a digit without effect was pressed before', async (key, address, box) => {
  const scene = await openStopped(address);
  // The digit does nothing on these pages. It must neither count as an ignored key, which would
  // block the text after it, nor appear in the box, so the value must be exactly "ravi".
  await type(scene, '3');
  await scene.keyboard.press(key);
  await scene.clock.runFor(50);
  await type(scene, 'ravi');
  expect(await scene.getByLabel(box, { exact: true }).inputValue()).toBe('ravi');
});

test('if a colleague’s decision moves another test under the pointer, it can be decided only once the user could see it', async () => {
  const scene = await openStopped('laboratory/approvals/Waiting');
  await scene.getByRole('button', { name: /^R1-007/ }).click();
  await scene.getByRole('button', { name: 'Choose CBC of R1-007' }).focus();
  // Approves the first test through the page's made-up API, without the user's keyboard or mouse,
  // as if a colleague had done it. The list changes only when the sync has finished.
  await scene.evaluate(() => window.madeUp?.bridge.api.approve([{ labTestId: '7 CBC', expectedLatestId: '' }], 'right'));
  await scene.finishSync();
  await scene.getByRole('button', { name: 'Choose CBC of R1-007' }).waitFor({ state: 'detached' });
  // The next test is now where the approved one was. Both the shortcut and a click on its button
  // come too early, so neither may open a dialog.
  await scene.keyboard.press('a');
  await scene.getByRole('button', { name: 'Approve (A) FBS of R1-007' }).click();
  expect(await scene.getByRole('dialog').count()).toBe(0);
  await lookUp(scene);
  // After the response and Esc, the user could see the new test, so the same shortcut must work
  // now.
  await type(scene, 'Escape', 'a');
  await scene.getByRole('dialog', { name: 'Approve 1 test' }).waitFor();
});

describe.each([0, 100, 300])('results typed directly after a search, with responses %i ms late', lateMs => {
  const searchIn = (scene: SceneWindow) => scene.getByRole('searchbox', { name: 'Search invoices' });
  async function openSearch() {
    const scene = await openStopped('laboratory/worklist/Enter');
    await searchIn(scene).focus();
    await scene.answerLate(lateMs);
    return scene;
  }
  /** Advances the clock in small steps, because the page must be drawn after each response. */
  const passes = async (scene: SceneWindow, isOver: () => Promise<boolean>) => {
    // Stops after 100 steps, which is five seconds, even if the condition was never met. The
    // checks after it then decide whether the test fails.
    for (let steps = 0; steps < 100 && !(await isOver()); steps++) await scene.clock.runFor(50);
  };

  // Only responses without delay are fast enough for the results to be used. With 100 ms the
  // outcome is already the same as with 300 ms: nothing is saved and the notice appears.
  const title =
    lateMs === 0
      ? 'each result is saved in its own field of the patient that was found'
      : 'the results are not used, because the patient opens too slowly, and the notice says so';
  test(title, async () => {
    const scene = await openSearch();
    await type(scene, 'meenakshi', 'Enter', 'Enter', '5.1', 'Enter', '9.4', 'Enter');
    const saved = async () => (await scene.calls('save')).map(([test, , results]) => [test, results]);
    // With late responses nothing is saved, so this waits the full five seconds. A result that was
    // saved after a delay would therefore still be found.
    await passes(scene, async () => (await saved()).length > 1);
    const results = [
      ['11 URIC in-progress', [{ value: '5.1' }]],
      ['11 CALC in-progress', [{ value: '9.4' }]],
    ];
    expect(await saved()).toMatchObject(lateMs === 0 ? results : []);
    // The search box must contain only the name. The digits must not end up there when they can't
    // be used as results.
    expect([await searchIn(scene).inputValue(), await scene.getByText(GOES_ON).count()]).toEqual([
      'meenakshi',
      Number(lateMs > 0),
    ]);
  });

  test('nothing is saved if no patient is found', async () => {
    const scene = await openSearch();
    await type(scene, 'nobody', 'Enter', 'Enter', '3', 'Enter');
    await passes(scene, () => scene.getByText(GOES_ON).isVisible());
    // While the notice is shown, further keys are ignored too, so this "1" must not reach the
    // search box.
    await type(scene, '1', 'Enter');
    expect([await searchIn(scene).inputValue(), await scene.calls('save')]).toEqual(['nobody', []]);
    // Esc ends this state, and the focus is still in the search box, so the next letter is added
    // to the old text.
    await type(scene, 'Escape', 'x');
    expect(await searchIn(scene).inputValue()).toBe('nobodyx');
  });
});

test('results typed while a test is loading are not used, and the notice says so, also if the test can’t be loaded', async () => {
  // The page loads its data only once, so that the refused request is the one that counts.
  const scene = await openScene('laboratory/worklist/Enter', { clockAt: '2026-11-08T06:30:00Z', asShipped: true });
  await scene.getByRole('searchbox', { name: 'Search invoices' }).focus();
  await scene.hold('test');
  await type(scene, 'meenakshi', 'Enter', 'Enter', '5.1', 'Enter');
  await scene.getByText(GOES_ON).waitFor();
  // Refuses the third request. The open invoice has already requested its two tests.
  await scene.refuse('test', 'INTERNAL', 2);
  // A key pressed after the refusal must not be used either, and the notice has to stay until the
  // user has reacted to it.
  await scene.keyboard.press('6');
  expect([await scene.getByText(GOES_ON).count(), await scene.calls('save')]).toEqual([1, []]);
});

/**
 * The second column is the text to search for. The last case does nothing to leave, because the
 * invoice that it finds has no field in which the results could be typed.
 */
const LEAVES: [way: string, name: string, leave: (scene: SceneWindow) => Promise<void>][] = [
  ['Esc', 'meenakshi', scene => scene.keyboard.press('Escape')],
  ['a click', 'meenakshi', scene => scene.getByRole('searchbox', { name: 'Search invoices' }).click()],
  ['an invoice without a next step', '001', async () => {}],
];
test.each(LEAVES)('results typed after a search are not saved after %s', async (_, name, leave) => {
  const scene = await openStopped('laboratory/worklist/Enter');
  await scene.getByRole('searchbox', { name: 'Search invoices' }).focus();
  await scene.answerLate(300);
  // The result is typed without a final Enter, so it may still be waiting for its field when the
  // user leaves.
  await type(scene, name, 'Enter', 'Enter', '5', '1');
  await scene.getByText(GOES_ON).waitFor();
  await leave(scene);
  for (let steps = 0; steps < 40; steps++) await scene.clock.runFor(50);
  expect(await scene.calls('save')).toEqual([]);
  // Besides not being saved, the result must not have been filled into any field, where the user
  // could save it later without noticing.
  expect(
    await scene.getByRole('textbox').evaluateAll(boxes => boxes.filter(box => (box as HTMLInputElement).value === '51')),
  ).toEqual([]);
});
