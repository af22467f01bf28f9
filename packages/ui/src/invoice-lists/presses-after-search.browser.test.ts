// Keys and clicks that come soon after Enter in a search box, before the user can see which record has opened.
import { expect, test } from 'vitest';
import { letPass, openScene, type SceneWindow } from '../../test/scene.ts';

/** The clock stands still, except in `letPass`. So the result doesn't depend on the computer's speed. */
const open = (address: string) => openScene(`front-desk/${address}`, { clockAt: '2026-11-08T07:00:00Z' });
const search = (scene: SceneWindow) => scene.getByRole('searchbox', { name: 'Search invoices' });
const notice = (scene: SceneWindow) => scene.getByText('Your last keys or clicks may not have been used.');
const detail = (scene: SceneWindow) => scene.getByRole('region', { name: 'Detail' });
/**
 * The label starts with the invoice's number, so its first six characters are enough, such as
 * "R1-005". The result is null if no row is marked as open.
 */
const openRow = (scene: SceneWindow) =>
  scene.evaluate(() => document.querySelector('[data-row][aria-current]')?.ariaLabel?.slice(0, 6) ?? null);

/**
 * Presses the keys strictly one after the other. A string spread into the arguments gives one key
 * per character, so 'devi' becomes d, e, v and i.
 */
async function press(scene: SceneWindow, ...keys: string[]) {
  for (const key of keys) await scene.keyboard.press(key);
}

test('while a search is running, a click on “Save and print” doesn’t save the new invoice that is open', async () => {
  const scene = await open('invoices/DayOfMaker');
  await scene.getByPlaceholder('Phone number or name, then Enter').fill('Ravi');
  await press(scene, 'Enter');
  await scene.getByPlaceholder('Code or name, then Enter').fill('CBC');
  await press(scene, 'Enter');
  await detail(scene).getByText('1 × Whole blood (EDTA)').waitFor();
  await search(scene).focus();
  // Answers become late only here, after the form has found its patient and its test. Otherwise
  // those two searches would be delayed too.
  await scene.answerLate(1500);
  await press(scene, ...'devi', 'Enter');
  // 1200 ms are less than the 1500 ms by which answers are late, so the click comes while the
  // search is still running.
  await letPass(scene, 1200);
  // The form ignores clicks now, so this clicks at its position.
  await scene.getByRole('button', { name: /^Save and print/ }).click({ force: true });
  await notice(scene).waitFor();
  // The clock only moves in `letPass`, so each attempt of the poll has to move it on. Otherwise
  // the late answer would never arrive. The first attempt reaches 1700 ms, which is past the 1500.
  const openRowLater = async () => {
    await letPass(scene, 500);
    return openRow(scene);
  };
  await expect.poll(openRowLater).toBe('R1-005');
  // This is checked after the found invoice has opened, so it also shows that the click wasn't
  // kept and carried out later.
  expect(await scene.calls('placePatientInvoice')).toEqual([]);
});

test('if the open record can’t be left after a search, a click on its unanswered question counts at once', async () => {
  const scene = await open('handover/Reports');
  await scene.getByRole('button', { name: 'R1-002 Thomas Kurian' }).click();
  await scene.getByRole('button', { name: 'P Print report' }).click();
  const answer = scene.getByRole('button', { name: 'Y Yes, it printed' });
  await answer.waitFor();
  await letPass(scene, 1000);
  await scene.getByRole('searchbox').fill('she');
  await press(scene, 'Enter');
  await scene.getByText('The answer to “Did it print?” is not saved.').waitFor();
  await answer.click();
  await expect.poll(() => scene.calls('confirmPrinted')).toHaveLength(1);
  expect(await notice(scene).count()).toBe(0);
});

const LISTS = ['Day', 'MoneyOfCashier'];
const payment = (scene: SceneWindow) => scene.getByRole('dialog', { name: 'Take payment' });

/** Opens an invoice by its number. While its payments are loading, the search box keeps the focus. */
async function openWhileLoading(list: string, lateMs = 1000) {
  const scene = await open(`invoices/${list}`);
  // The button shows that the first invoice has loaded with its payments. Only then are answers
  // made late, so that the delay affects what Enter loads.
  await scene.getByRole('button', { name: /^Take / }).waitFor();
  await search(scene).focus();
  await press(scene, '2');
  await letPass(scene, 1000);
  await scene.answerLate(lateMs);
  await press(scene, 'Enter');
  await expect.poll(() => openRow(scene)).toMatch(/^R1-002/);
  return scene;
}

test.each(LISTS)(
  '%s: P pressed before the found invoice has the focus brings the notice, and then takes the payment',
  async list => {
    const scene = await openWhileLoading(list);
    await press(scene, 'p');
    await notice(scene).waitFor();
    // The P must not end up in the search box either, which would turn the text into "2p".
    expect(await search(scene).inputValue()).toBe('2');
    // This is longer than the 1000 ms delay, so the payments have loaded before P is pressed
    // again. Escape comes first because the notice is still open.
    await letPass(scene, 3000);
    await press(scene, 'Escape', 'p');
    await payment(scene).waitFor();
  },
);

test.each([
  ['the next number after two seconds', 2100, ['4'], '4'],
  ['a name after two seconds and Backspace', 2100, ['Backspace', ...'pil'], 'pil'],
  ['a name right after Esc', 0, ['Escape', ...'pil'], 'pil'],
])('the next search can be typed while the found invoice is still loading: %s', async (_, pauseMs, keys, typed) => {
  const scene = await openWhileLoading('Day', 3000);
  await letPass(scene, pauseMs);
  await press(scene, ...keys);
  // Together with the pause, this goes well past the 3000 ms delay. The invoice finishes loading
  // after the typing, and even then it must not take the focus from the box.
  await letPass(scene, 6000);
  await scene.getByRole('button', { name: /^Take / }).waitFor();
  expect(await search(scene).evaluate(box => box === document.activeElement)).toBe(true);
  expect([await search(scene).inputValue(), await notice(scene).count()]).toEqual([typed, 0]);
});

test('after a click in the search box, the found invoice doesn’t take the focus', async () => {
  const scene = await openWhileLoading('Day');
  await search(scene).click();
  await letPass(scene, 3000);
  await scene.getByRole('button', { name: /^Take / }).waitFor();
  await press(scene, '4');
  // The check accepts any text with a 4 in it, so it leaves open whether the 2 from the first
  // search stays in the box.
  expect([await search(scene).inputValue(), await notice(scene).count()]).toEqual([expect.stringContaining('4'), 0]);
});

test('users who see no payments can type the next name right after Enter, because the focus stays in the search box', async () => {
  const scene = await open('invoices/DayWithoutPayments');
  await search(scene).focus();
  await press(scene, '2', 'Enter');
  await expect.poll(() => openRow(scene)).toMatch(/^R1-002/);
  await letPass(scene, 1000);
  await press(scene, ...'pil');
  expect([await search(scene).inputValue(), await notice(scene).count()]).toEqual(['pil', 0]);
});

test.each(LISTS)('%s: a click on the place of “Take ₹” while the payments are loading brings the notice', async list => {
  const scene = await open(`invoices/${list}`);
  // The position is read while the button is still there. Later the mouse clicks at these
  // coordinates, which works whatever is shown at that place while the payments load.
  const place = await scene.getByRole('button', { name: /^Take / }).boundingBox();
  // The hold must come before the click on the row, or the invoice could load before the mouse
  // reaches the button's place.
  await scene.hold('getPatientInvoice');
  await scene.locator('[data-row]:not([aria-current])').first().click();
  await letPass(scene, 1000);
  if (!place) throw new Error('The button must be visible.');
  await scene.mouse.click(place.x + 20, place.y + 10);
  await notice(scene).waitFor();
});
