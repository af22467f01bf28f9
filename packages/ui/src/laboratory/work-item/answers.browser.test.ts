/*
 * Drives the page for one invoice in a browser and checks that messages and fields can be seen,
 * not just that they exist in the document. The tests bring up each message by typing, pressing
 * keys or refusing a request, then pass the message and usually the field concerned to
 * `expectSeen`, which waits for each part and probes it with `isSeen`.
 */
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

const NOTEBOOK = { viewport: { width: 1024, height: 768 } };

/**
 * Without `exact`, Playwright also accepts a name that merely contains the text, so asking for
 * “MCH” would find “MCHC” as well.
 */
const value = (scene: SceneWindow, name: string) => scene.getByRole('textbox', { name, exact: true });

/** Whether an element is inside the window and not covered by another one. */
const isSeen = (part: Locator) =>
  part.evaluate(element => {
    // Probes two points near the left edge, each 2 pixels inside: a box from 100 to 130 is tested
    // at 102 and 128. Both must hit the element or something within it. Outside the window
    // `elementFromPoint` gives null, and `contains(null)` is false, so a part that is scrolled
    // away counts as not seen.
    const { top, bottom, left } = element.getBoundingClientRect();
    return [top + 2, bottom - 2].every(y => element.contains(document.elementFromPoint(left + 2, y)));
  });

const expectSeen = async (...parts: Locator[]) => {
  for (const part of parts) {
    await part.waitFor();
    // The locator's text is in both arrays only so that a failure tells which part was hidden.
    expect([String(part), await isSeen(part)]).toEqual([String(part), true]);
  }
};

test('messages about a refused save or unsaved values are visible while the user types far below the test’s name', async () => {
  const scene = await openScene('laboratory/work-item/LongCounts');
  await scene.getByRole('button', { name: 'Enter results' }).first().click();
  await value(scene, 'MCHC').fill('5..');
  const last = value(scene, 'RDW');
  // The hold has to come before the typing, so that the save is still pending when the test
  // refuses it.
  await scene.hold('save');
  await last.fill('5');
  await scene.refuse('save', 'LAB_STALE');
  await expectSeen(scene.getByText('Another computer changed this test first.'), last);
  await expectSeen(scene.getByRole('button', { name: 'Reload this test' }));
  await scene.keyboard.press('Escape');
  await expectSeen(scene.getByText('Press Esc again to leave without it.'), last);
  await scene.keyboard.press('Control+Enter');
  // Submitting from RDW, the last field, must lead back to MCHC, where “5..” was left at the
  // start.
  await expectSeen(scene.getByText('MCHC can’t be saved as typed. Put it right, then submit.'), value(scene, 'MCHC'));
});

test('the reason why a test was not submitted is visible below its first values, also in a narrow window', async () => {
  const scene = await openScene('laboratory/work-item/LongCounts', NOTEBOOK);
  await scene.getByRole('button', { name: 'Enter results' }).first().click();
  // Fills each field, because the button below submits complete tests only.
  for (const field of await scene.getByRole('table').getByRole('textbox').all()) await field.fill('5');
  await scene.hold('submit');
  await scene.getByRole('button', { name: 'Submit complete tests' }).click();
  await scene.refuse('submit', 'LAB_STALE');
  await expectSeen(scene.getByText('CBC not sent: Another computer changed this test first.'));
});

test('the question whether to discard a revision is visible together with the field being typed in', async () => {
  const scene = await openScene('laboratory/work-item/LongCounts', NOTEBOOK);
  await scene.getByRole('button', { name: 'Revise LFT' }).click();
  await value(scene, 'RDW').fill('6');
  await scene.keyboard.press('Escape');
  await expectSeen(scene.getByText('Discard this revision?'), scene.getByRole('button', { name: 'Discard it' }));
  await expectSeen(value(scene, 'RDW'));
});

test('the message about a refused collection time is visible together with its field', async () => {
  const scene = await openScene('laboratory/work-item/ManySamples', NOTEBOOK);
  const time = scene.getByLabel('Collected at (Asia/Kolkata)');
  await time.fill('2026-11-09T09:00');
  await scene.keyboard.press('Enter');
  await expectSeen(scene.getByText('That time is later than now.'), time);
});

test('a field hidden under the patient’s name scrolls into view when it gets the focus or is typed in', async () => {
  const scene = await openScene('laboratory/work-item/LongTexts', NOTEBOOK);
  await scene.getByRole('button', { name: 'Enter results' }).first().click();
  const text = value(scene, 'T4');
  /** Scrolls the field under the patient's name, as the mouse wheel would. */
  const hide = async () => {
    await text.evaluate(box => {
      box.style.scrollMarginTop = '-10rem';
      box.scrollIntoView({ block: 'start' });
      box.style.scrollMarginTop = '';
    });
    // Proves that the field is really hidden. Otherwise the checks after `hide` could pass without
    // any scrolling.
    expect(await isSeen(text)).toBe(false);
  };
  // Starts one field further on, so that Shift+Tab moves the focus into T4. The second `hide`
  // leaves the focus there, so then only the typing can bring the field back.
  await value(scene, 'T5').focus();
  await hide();
  await scene.keyboard.press('Shift+Tab');
  await expectSeen(text);
  await hide();
  await scene.keyboard.type('x');
  await expectSeen(text);
});
