// If Enter in the search box of a list of invoices opens nobody, the open record is hidden. Otherwise, the user could press its
// buttons for the patient who was searched for.
import { expect, test } from 'vitest';
import { letPass, lookUp, openScene, type SceneWindow } from '../../test/scene.ts';

const open = (address: string) => openScene(address, { clockAt: '2026-11-08T07:00:00Z' });
/**
 * Playwright locators run their query again on each use, so one made before a search can still be
 * used once the screen has changed.
 */
const search = (scene: SceneWindow) => scene.getByRole('searchbox').first();
const notice = (scene: SceneWindow) => scene.getByText('Your last keys or clicks may not have been used.');
/**
 * Null means that no listed row is marked as current. This is also the case when the open record's
 * row is filtered out of the list, so tests combine it with a check of the record's button or of
 * the text shown in its place.
 */
const openRow = (scene: SceneWindow) =>
  scene.evaluate(() => document.querySelector('[data-row][aria-current]')?.getAttribute('aria-label') ?? null);

/**
 * Returns straight after Enter, without waiting for a result. Callers must let time pass or wait
 * for an element, unless they want to see the state directly after the key.
 */
async function searchFor(scene: SceneWindow, typed: string) {
  await search(scene).fill(typed);
  await letPass(scene, 1000);
  await scene.keyboard.press('Enter');
}

test.each([
  ['front-desk/invoices/Day', 'zzz', /^Take ₹/],
  ['front-desk/invoices/MoneyOfCashier', 'zzz', /^Take /],
  ['reading/typed-whole/FamilyInReports', '0484222', /Print report$/],
  ['laboratory/worklist/Collect', 'zzz', /^Collect \d samples?/],
  ['reading/typed-whole/NamesakesInResults', 'deepa nair', 'Enter results'],
])('%s: after “%s” and Enter, a click on the place of “%s” reaches nobody, until the search is emptied', async (...row) => {
  const [address, typed, name] = row;
  const scene = await open(address);
  const button = scene.getByRole('button', { name }).last();
  await button.waitFor();
  const before = await openRow(scene);
  // The position must be read now, because the button has no box once the record is hidden.
  const { x = 0, y = 0 } = (await button.boundingBox()) ?? {};
  await searchFor(scene, typed);
  await letPass(scene, 5000);
  expect([await button.count(), await openRow(scene)]).toEqual([0, null]);
  // Clicks at bare coordinates, 8 pixels inside the button's former corner. A click through the
  // locator would wait for a button that is gone.
  await scene.mouse.click(x + 8, y + 8);
  await letPass(scene, 500);
  // The buttons in the table do different things, so both outcomes are ruled out: an opened dialog
  // and a printed report.
  expect([await scene.getByRole('dialog').count(), await scene.calls('printReport')]).toEqual([0, []]);
  await search(scene).fill('');
  await button.waitFor();
  expect(await openRow(scene)).toBe(before);
});

test('the hidden record appears again after a click on its row, but not after Ctrl+Enter', async () => {
  const scene = await open('reading/typed-whole/NamesakesInResults');
  const name = await openRow(scene);
  await searchFor(scene, '0484');
  await letPass(scene, 3000);
  await scene.keyboard.press('Control+Enter');
  expect(await openRow(scene)).toBeNull();
  await scene.getByRole('button', { name: name ?? '' }).click();
  await scene.getByRole('button', { name: 'Enter results' }).last().waitFor();
  expect(await openRow(scene)).toBe(name);
});

test.each([
  ['invoicing/clients/Clients', 'Record payment'],
  ['finance/vendors/Office', 'Invoice received'],
  ['catalog/packages/Packages', 'Deactivate'],
])('%s: Enter in the search box opens nothing there, so the chosen record stays visible after it', async (address, name) => {
  const scene = await open(address);
  // Index 1 is the second row, so the record under test is one that the user chose.
  await scene.locator('[data-row]').nth(1).click();
  const button = scene.getByRole('button', { name, exact: true });
  await button.waitFor();
  await searchFor(scene, 'zzz');
  await letPass(scene, 3000);
  // The list is empty by now, so ↓ has no row to move to. The record has to survive this key too.
  await scene.keyboard.press('ArrowDown');
  await letPass(scene, 500);
  expect([await scene.locator('[data-row]').count(), await button.isVisible()]).toEqual([0, true]);
});

test('a user who reads that nobody was found, and goes back by Esc and Esc, can use the shortcuts of the open record', async () => {
  const scene = await open('front-desk/invoices/Day');
  await scene.getByRole('button', { name: /^Take ₹/ }).waitFor();
  await searchFor(scene, 'zzz');
  // The pause comes before each key, so the three keys arrive about 1.1, 2.2 and 3.3 seconds after
  // Enter.
  for (const key of ['Escape', 'Escape', 'p']) {
    await letPass(scene, 1100);
    await scene.keyboard.press(key);
  }
  await scene.getByRole('dialog', { name: 'Take payment' }).waitFor();
});

test('the open record is also hidden if the user changes the text before the search has finished', async () => {
  const scene = await open('front-desk/invoices/Day');
  const pay = scene.getByRole('button', { name: /^Take ₹/ });
  await pay.waitFor();
  // Set only after the first invoice is on the screen, so that the delay affects the search and
  // not the first load.
  await scene.answerLate(4000);
  await search(scene).fill('devi');
  await search(scene).press('Enter');
  await letPass(scene, 2100);
  // Turns “devi” into “dev” after 2.1 of the 4 seconds, while the answer to the first text is
  // still due.
  await search(scene).press('Backspace');
  await pay.waitFor({ state: 'hidden' });
  await search(scene).fill('');
  await pay.waitFor();
});

test('the hidden record doesn’t appear during the next search, or after a letter that was meant for a found record', async () => {
  const scene = await open('front-desk/invoices/Day');
  await scene.getByRole('button', { name: /^Take ₹/ }).waitFor();
  const nothing = scene.getByText('Choose an invoice to see it');
  await searchFor(scene, 'zzz');
  await nothing.waitFor();
  await letPass(scene, 3000);
  await searchFor(scene, 'p');
  // `count` doesn't wait, unlike `waitFor`. It is read directly after Enter, so a record that
  // appeared even briefly at this moment would fail the test. The single letter takes its own path
  // in `openMeant`, which opens nothing and leaves a hidden record hidden.
  expect(await nothing.count()).toBe(1);
  await letPass(scene, 3000);
  await scene.answerLate(1000);
  await search(scene).fill('devi');
  await search(scene).press('Enter');
  // The answer takes a second, so this looks at the screen while the search for “devi” is still
  // running.
  expect(await nothing.count()).toBe(1);
});

test('the open record is also hidden after ↓ if the search hasn’t found anybody yet', async () => {
  const scene = await open('front-desk/invoices/Day');
  const pay = scene.getByRole('button', { name: /^Take ₹/ });
  await pay.waitFor();
  await scene.answerLate(3000);
  await search(scene).fill('devi');
  // Long enough for typing to settle, but far below the 3 seconds of the answer, so ↓ is pressed
  // before anybody is found.
  await letPass(scene, 600);
  await scene.keyboard.press('ArrowDown');
  await pay.waitFor({ state: 'hidden' });
  // Each attempt presses ↓ again, so a later attempt may be on a lower row. The check therefore
  // accepts any row with “Devi” in its label.
  const firstFoundOpens = async () => {
    await letPass(scene, 3000);
    await scene.keyboard.press('ArrowDown');
    return openRow(scene);
  };
  await expect.poll(firstFoundOpens).toMatch(/Devi/);
});

test('a new invoice that is saved after a search in vain stays hidden', async () => {
  const scene = await open('front-desk/invoices/DayOfMaker');
  await scene.getByPlaceholder('Phone number or name, then Enter').fill('Ravi');
  await scene.keyboard.press('Enter');
  await scene.getByPlaceholder('Code or name, then Enter').fill('CBC');
  await scene.keyboard.press('Enter');
  await scene.getByRole('region', { name: 'Detail' }).getByText('1 × Whole blood (EDTA)').waitFor();
  // Saving takes 2.5 seconds, but `searchFor` presses Enter after one. The invoice is thus saved
  // when the search has already hidden it.
  await scene.answerLate(2500);
  await scene.keyboard.press('Control+Enter');
  await searchFor(scene, 'zzz');
  const nothing = scene.getByText('Choose an invoice to see it');
  const isSavedAndHidden = async () => {
    await letPass(scene, 1000);
    return nothing.isVisible();
  };
  await expect.poll(isSavedAndHidden).toBe(true);
  // Once the invoice is hidden, it must also stay so. The extra 9 seconds would reveal a late
  // answer that opens it again.
  await letPass(scene, 9000);
  expect([await nothing.count(), await openRow(scene)]).toEqual([1, null]);
});

test('an unsaved new invoice stays visible, and the list says that no invoice matches', async () => {
  const scene = await open('front-desk/invoices/DayOfMaker');
  await searchFor(scene, 'zzz');
  await scene.getByRole('listitem').getByText('No invoice matches “zzz”.').waitFor();
  await letPass(scene, 1000);
  await scene.getByPlaceholder('Phone number or name, then Enter').click();
  // The form never left the screen, so a click in it counts as usual and no notice about ignored
  // input may appear.
  expect(await notice(scene).count()).toBe(0);
});

/** Types a value, and searches for somebody else in vain while the value is being saved. */
async function hideTypedValue() {
  const scene = await open('laboratory/worklist/Enter');
  await scene.getByRole('button', { name: 'R1-011 Meenakshi Amma' }).click();
  await scene.getByRole('button', { name: 'Enter results' }).last().click();
  const value = scene.getByRole('textbox', { name: 'URIC' });
  await value.fill('7.2');
  // Must come before the search, so that the save is still unanswered when the record is hidden.
  await scene.hold('save');
  await searchFor(scene, 'zzz');
  // The text box has left the page, but the returned locator finds it again as soon as the record
  // is shown.
  expect(await value.count()).toBe(0);
  return { scene, value };
}

test('a hidden record keeps what is typed in it, and saves it', async () => {
  const { scene, value } = await hideTypedValue();
  expect(await scene.calls('save')).toHaveLength(1);
  await search(scene).fill('');
  // Nothing here answers the held save, so 7.2 has to come from what the screen kept.
  expect(await value.inputValue()).toBe('7.2');
});

test('if a hidden record can’t be saved, it appears again with the message, and a notice says that keys are ignored', async () => {
  const { scene, value } = await hideTypedValue();
  await scene.refuse('save', 'INTERNAL');
  await notice(scene).waitFor();
  // The search text is still there, so the record came back because of the refusal and not because
  // the search was emptied.
  expect([await value.inputValue(), await search(scene).inputValue()]).toEqual(['7.2', 'zzz']);
});

test('if a dialog of the hidden record opens late, the record appears again behind it', async () => {
  const scene = await open('front-desk/invoices/Day');
  await scene.answerLate(4000);
  // Excludes the row that is already open, so that the click has to load another invoice, slowly.
  await scene.locator('[data-row]:not([aria-current])').first().click();
  await lookUp(scene);
  await scene.keyboard.press('p');
  // Ends the delay before the search. Otherwise the search would be slow too, and might not hide
  // the record before the dialog opens.
  await scene.answerLate(0);
  await searchFor(scene, 'zzz');
  const nothing = scene.getByText('Choose an invoice to see it');
  // Proves that the record was hidden first. Without this wait, the test would also pass if the
  // record had stayed visible all the time.
  await nothing.waitFor();
  const hasDialog = async () => {
    await letPass(scene, 500);
    return scene.getByRole('dialog', { name: 'Take payment' }).isVisible();
  };
  await expect.poll(hasDialog).toBe(true);
  expect(await nothing.count()).toBe(0);
});

test('while a link to an invoice of another day is being followed, the open invoice is hidden', async () => {
  const scene = await open('front-desk/invoices/Linked');
  const pay = scene.getByRole('button', { name: /^Take ₹/ });
  await pay.waitFor();
  const before = await openRow(scene);
  await scene.answerLate(1000);
  await scene.getByRole('button', { name: 'yesterday' }).click();
  await pay.waitFor({ state: 'hidden' });
  const openRowLater = async () => {
    await letPass(scene, 500);
    return openRow(scene);
  };
  // While the link is being followed no row is current, so the poll repeats until one is. The next
  // line then checks that it isn't the old invoice.
  await expect.poll(openRowLater).toMatch(/^R1-/);
  expect(await openRow(scene)).not.toBe(before);
});

test('if the invoice of a link isn’t on this computer, the open one is hidden until the user chooses it again', async () => {
  const scene = await open('front-desk/invoices/Linked');
  await scene.getByRole('button', { name: /^Take ₹/ }).waitFor();
  const first = (await openRow(scene)) ?? '';
  const nothing = scene.getByText('Choose an invoice to see it');
  const openRowAfter = async (key: string) => {
    await scene.keyboard.press(key);
    await letPass(scene, 1500);
    return [await openRow(scene), await nothing.count()];
  };
  await scene.getByRole('button', { name: 'unknown' }).click();
  await nothing.waitFor();
  await search(scene).focus();
  // The hidden invoice is the first row, and ↓ goes to the second. The arrow keys continue from
  // the hidden row instead of starting at the top.
  expect(await openRowAfter('ArrowDown')).toEqual([await scene.locator('[data-row]').nth(1).getAttribute('aria-label'), 0]);
  expect(await openRowAfter('ArrowUp')).toEqual([first, 0]);

  await scene.getByRole('button', { name: 'unknown' }).click();
  await nothing.waitFor();
  // Removes the number from the label and searches for the rest, as “R1-011 Meenakshi Amma” would
  // become “Meenakshi Amma”.
  await search(scene).fill(first.replace(/^\S+ /, ''));
  await letPass(scene, 3000);
  // After a search, ↓ has to choose the found invoice itself, although it is the hidden one, and
  // not the row after it.
  expect(await openRowAfter('ArrowDown')).toEqual([first, 0]);
});

test('a link to the invoice that a search has hidden shows it again, and moves the focus to it', async () => {
  const scene = await open('front-desk/invoices/Linked');
  const focused = () => scene.evaluate(() => document.activeElement?.getAttribute('aria-label'));
  // `exact` also makes the match case-sensitive, so a button named “Today”, like the one in
  // `ListDay`, isn't clicked instead.
  const follow = () => scene.getByRole('button', { name: 'today', exact: true }).click();
  await scene.getByRole('button', { name: /^Take ₹/ }).waitFor();
  await follow();
  await expect.poll(focused).toMatch(/^Money on invoice/);
  await searchFor(scene, 'zzz');
  expect(await openRow(scene)).toBeNull();
  await letPass(scene, 1000);
  // Follows the same link a second time, which must work although its target hasn't changed.
  await follow();
  await expect.poll(focused).toMatch(/^Money on invoice/);
});
