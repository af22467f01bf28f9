// If the typed text is the complete name of a record, that record must be found, even if others that contain the text come first.
import { expect, test } from 'vitest';
import { PACKAGE, WOMEN } from '../../page/made-up-catalog.ts';
import { openScene, type SceneWindow } from '../../test/scene.ts';
import { typeOn } from '../../test/type-on.ts';

/** Returns the accessible name of the open row. */
const openRow = (scene: SceneWindow) => scene.locator('[data-row][aria-current]').getAttribute('aria-label');

const CLOCK = { clockAt: '2026-11-08T07:00:00Z' };

// The same invoice must be found in lower case, with invisible direction signs around the number,
// with a space at the end, and with a space or hyphen between the digits.
test.each([
  ['Results', 'anu'],
  ['Results', '0484222'],
  ['Results', '\u2068R1-002\u2069'],
  ['Reports', 'Anu '],
  ['Reports', '0484 222'],
  ['Invoices', 'anu'],
  ['Money', 'anu'],
  ['Money', '0484-222'],
])(
  '%s: typing "%s" and Enter opens Anu’s invoice, even if Enter is pressed before the search has finished',
  async (name, typed) => {
    const scene = await openScene(`reading/typed-whole/${name}`, CLOCK);
    // The text and Enter are sent without pauses, so Enter comes before the response. `ListSearch`
    // then remembers it and opens the match once the search has finished.
    await scene.answerLate(200);
    await scene.getByRole('searchbox').focus();
    await scene.keyboard.type(typed);
    await scene.keyboard.press('Enter');
    await scene.clock.runFor(1000);
    // The word boundary rules out longer names that merely end in the same letters.
    await expect.poll(() => openRow(scene)).toMatch(/\bAnu$/);
  },
);

test('if Esc follows Enter before the search has finished, the next Enter doesn’t lead to the old record', async () => {
  const scene = await openScene('reading/typed-whole/Results', CLOCK);
  await scene.answerLate(1000);
  const search = scene.getByRole('searchbox');
  await search.fill('anu');
  // The keys come at 0, 350 and 700 ms, all before the first response is due at 1000 ms. Esc gives
  // up the search that Enter was waiting for, so `ListSearch` ignores the second Enter and shows
  // the notice.
  for (const key of ['Enter', 'Escape', 'Enter']) {
    await scene.keyboard.press(key);
    await scene.clock.runFor(350);
  }
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  // The focus must still be in the box. If it had moved, the next keys would go to the old record.
  expect(await search.evaluate(box => box === document.activeElement)).toBe(true);
});

test('if other text was pasted after an arrow key, Enter opens its match', async () => {
  const scene = await openScene('reading/typed-whole/Results', CLOCK);
  const search = scene.getByRole('searchbox');
  // `ListSearch` notes this arrow key and would ignore an Enter that soon follows it. The changed
  // text below clears that note, so Enter counts again.
  await search.press('ArrowDown');
  // Changes the text without a key press, as pasting does.
  await search.fill('anu');
  await search.press('Enter');
  await expect.poll(() => openRow(scene)).toMatch(/\bAnu$/);
});

test.each([
  ['is saved for that test', 0, ['1 PT']],
  ['is not used if the test opens too slowly, and the notice says so', 300, []],
])('by run, a value typed right after a test’s code %s', async (_, lateMs, saved) => {
  const scene = await openScene('reading/typed-whole/Runs', CLOCK);
  await scene.answerLate(lateMs);
  await scene.getByRole('searchbox').focus();
  // The code is “pt” and the value is 14.2, typed without waiting for the test to open.
  for (const key of ['p', 't', 'Enter', '1', '4', '.', '2', 'Enter']) {
    await scene.keyboard.press(key);
    // With responses 300 ms late, the one for the “t” typed at 50 ms can't arrive before 350 ms,
    // but the value starts at 150 ms.
    await scene.clock.runFor(50);
  }
  await scene.clock.runFor(2000);
  // Compares only the first argument of each save, which tells the test that got the value.
  expect((await scene.calls('save')).map(([test]) => test)).toEqual(saved);
  // The notice is expected exactly when nothing was saved: 1 for an empty list, otherwise 0.
  expect(await scene.getByText('Your last keys or clicks may not have been used.').count()).toBe(Number(saved.length === 0));
});

test('at the front desk, the next search can be typed right after Enter has opened an invoice', async () => {
  const scene = await openScene('reading/typed-whole/Invoices', CLOCK);
  const search = scene.getByRole('searchbox');
  await search.focus();
  await scene.keyboard.type('anu');
  // The search has finished before Enter, so the invoice opens at once.
  await scene.clock.runFor(1000);
  // Backspace turns “anu” into “an”, and x makes it “anx”. Ignored keys would leave “anu”, and a
  // selected text would leave just “x”.
  for (const key of ['Enter', 'Backspace', 'x']) {
    await scene.keyboard.press(key);
    await scene.clock.runFor(100);
  }
  expect([await search.inputValue(), await scene.getByText('Your last keys or clicks may not have been used.').count()]).toEqual([
    'anx',
    0,
  ]);
});

test('searching for a complete name opens that patient', async () => {
  const scene = await openScene('reading/typed-whole/Patients', CLOCK);
  // Enter isn't pressed here. The complete name alone opens the patient.
  await scene.getByRole('searchbox').fill('anu');
  await scene.clock.runFor(1000);
  await expect.poll(() => openRow(scene)).toMatch(/\bAnu$/);
});

test('searching for a complete code opens that record without moving it in the list', async () => {
  // The list's response is held back until the test supplies its own packages below.
  const scene = await openScene('catalog/packages/Packages', { held: ['listPackages'], asShipped: true });
  await scene.answer('listPackages', [
    { ...PACKAGE, shortCode: 'AB' },
    { ...WOMEN, shortCode: 'B' },
  ]);
  // Both codes contain a “b”, and AB comes first in the list, but only B matches completely.
  await scene.getByRole('searchbox', { name: 'Search packages' }).fill('b');
  await expect.poll(() => openRow(scene)).toMatch(/^B /);
  const rows = scene.locator('[data-row]').evaluateAll(rows => rows.map(row => row.ariaLabel?.split(' ')[0]));
  // The complete match is opened where it stands and isn't moved to the top.
  expect(await rows).toEqual(['AB', 'B']);
});

test.each([0, 300])(
  'with responses %i ms late, a price typed for an item that already has a rate isn’t given to another item',
  async lateMs => {
    const scene = await openScene('reading/typed-whole/Rates', CLOCK);
    await scene.answerLate(lateMs);
    await scene.getByRole('combobox').focus();
    // The digits 80 are meant as a price for CBC. Taken as a search text, they could choose
    // another item, and Enter would then start a rate for it.
    for (const key of ['c', 'b', 'c', 'Enter', '8', '0', 'Enter']) {
      await scene.keyboard.press(key);
      await scene.clock.runFor(50);
    }
    await scene.clock.runFor(2000);
    // Neither a saved rate nor a started row may result.
    expect([await scene.calls('saveRate'), await scene.getByRole('row', { name: /^New rate/ }).count()]).toEqual([[], 0]);
    await scene.getByText('CBC already has a rate. Change it in the list.').waitFor();
  },
);

test('once the user has seen that an item already has a rate, typed digits search for the next item', async () => {
  const scene = await openScene('reading/typed-whole/Rates', CLOCK);
  await scene.getByRole('combobox').focus();
  await typeOn(scene, 'cbc Enter');
  await scene.getByText('CBC already has a rate. Change it in the list.').waitFor();
  // The pause gives the user time to read the message. The same digits, typed 50 ms after Enter in
  // the test above, must not start a new rate.
  await scene.clock.runFor(3000);
  await typeOn(scene, '80 Enter');
  await scene.getByRole('row', { name: /^New rate/ }).waitFor();
});
