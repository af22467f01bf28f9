// In the search box above a list, ↓ leads to the first row found, and Enter opens it.
import { expect, test } from 'vitest';
import { drawn, openScene, type SceneWindow } from '../../test/scene.ts';

/**
 * Gives each scene the same start time, so results don't depend on the real date.
 */
const openList = (address: string) => openScene(address, { clockAt: '2026-11-08T07:00:00Z' });
const notice = (scene: SceneWindow) => scene.getByText('Your last keys or clicks may not have been used.');
/**
 * The list marks the open row with `aria-current`. Its label identifies the record that was
 * opened.
 */
const openRow = (scene: SceneWindow) => scene.locator('[data-row][aria-current]').getAttribute('aria-label');

/** Lets time pass in small steps, because the page must be drawn after each response. */
async function wait(scene: SceneWindow, ms: number) {
  // The time is rounded up to whole steps: 120 ms runs as 120, 70 and 20 left, so 150 ms in all.
  for (let left = ms; left > 0; left -= 50) {
    await scene.clock.runFor(50);
    await drawn(scene);
  }
}

/** `pauseMs` is the time after each key. */
async function press(scene: SceneWindow, pauseMs: number, ...keys: string[]) {
  for (const key of keys) {
    await scene.keyboard.press(key);
    await wait(scene, pauseMs);
  }
}

async function typeSearch(scene: SceneWindow, typed: string) {
  // Responses take longer than the 150 ms between two keys, so a search may still be running when
  // the next letter is typed.
  await scene.answerLate(200);
  await scene.getByRole('searchbox').first().focus();
  await press(scene, 120, ...typed);
}

test.each([
  ['reading/typed-whole/Results', '0484'],
  ['reading/typed-whole/Samples', 'anu'],
  ['reading/typed-whole/Reports', 'mol'],
  ['reading/typed-whole/Invoices', '2'],
  ['reading/typed-whole/Money', 'upa'],
  ['reading/typed-whole/Runs', 'clot'],
  ['reading/typed-whole/Patients', '0484'],
  // An unsaved new invoice stands above the rows found.
  ['front-desk/invoices/DayOfMaker', 'r1'],
])('%s: a user who types “%s”, looks at the rows, and presses ↓ and Enter opens the first row found', async (address, typed) => {
  const scene = await openList(address);
  await typeSearch(scene, typed);
  await wait(scene, 1200);
  // The row of an unsaved new invoice is left out, because the search didn't find it.
  const found = scene.locator('[data-row]:not([aria-label="New patient"])').first();
  // Read before the keys are pressed, because they change which row is open.
  const first = await found.getAttribute('aria-label');
  // Enter comes 1200 ms after ↓. `ListSearch` ignores an Enter that follows an arrow key too soon.
  await press(scene, 1200, 'ArrowDown', 'Enter');
  expect([await openRow(scene), await notice(scene).count()]).toEqual([first, 0]);
});

test.each([100, 250])(
  'a value typed by heart after a search text, ↓ and Enter isn’t saved, because the user can’t have seen the rows (%i ms a key)',
  async keyMs => {
    const scene = await openList('reading/typed-whole/Results');
    await typeSearch(scene, 'anu');
    await press(scene, keyMs, 'ArrowDown', 'Enter', 'Enter', '5', 'Enter');
    await notice(scene).waitFor();
    // A late save would still show up within this second.
    await wait(scene, 1000);
    expect([await scene.calls('save'), await scene.getByRole('button', { name: 'Submit complete tests' }).count()]).toEqual([
      [],
      0,
    ]);
  },
);

test.each([
  [350, 0],
  // The user can have seen which record has opened.
  [900, 1],
])(
  'a click on “Print report” %i ms after a ↓ that came right after the search text prints %i reports',
  async (pauseMs, printed) => {
    const scene = await openList('front-desk/by-heart/Reports');
    await scene.getByRole('button', { name: 'R1-003' }).click();
    await wait(scene, 1000);
    // The position is measured beforehand, so that the click later lands at an exact time, without
    // waiting for the button.
    const { x = 0, y = 0 } = (await scene.getByRole('button', { name: 'Print report' }).first().boundingBox()) ?? {};
    await scene.getByRole('searchbox').first().focus();
    await press(scene, 350, '6');
    await press(scene, pauseMs, 'ArrowDown');
    await scene.mouse.click(x + 8, y + 8);
    await wait(scene, 1000);
    // Either the report is printed or the notice appears, never both: 350 ms gives [0, 1] and 900
    // ms gives [1, 0].
    expect([(await scene.calls('printReport')).length, await notice(scene).count()]).toEqual([printed, 1 - printed]);
  },
);
