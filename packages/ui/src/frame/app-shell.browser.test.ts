/*
 * Runs the application's frame (menu, tabs, status bar, dialogs) in a browser page and checks it
 * from outside, as a user would meet it. Each test opens a made-up scene, acts through roles and
 * labels, and then reads visible text or the recorded calls. `calls(name)` gives one list of
 * arguments per call, so `[[]]` means one call without arguments. Requests that a test holds stay
 * unanswered until `answer` or `refuse`, which lets a test choose the order of replies. Text typed
 * into a page's note stands for unsaved work, and `lose` changes the session from outside.
 */
import type { ConflictItem } from '@orvane/application';
import { expect, test } from 'vitest';
import { flag } from '../../page/made-up-flags.ts';
import { IN_STEP } from '../../page/made-up-lab.ts';
import { pickChoice } from '../../test/pick-choice.ts';
import { drawn, lookUp, openScene, type SceneWindow } from '../../test/scene.ts';

/**
 * The options type is taken from `openScene` itself, so the two can't drift apart.
 */
const open = (scene: string, options?: Parameters<typeof openScene>[1]) => openScene(`frame/shell/${scene}`, options);
/**
 * The exact match matters because a waiting count is part of a button's name: "Discounts" must not
 * match "Discounts, 1".
 */
const press = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true }).click();
/**
 * A hidden page such as Invoices can stay in the document with its own heading. Without the
 * filter, two headings could match and `innerText` would fail.
 */
const title = (scene: SceneWindow) => scene.getByRole('heading', { level: 1 }).filter({ visible: true }).innerText();
/**
 * This also finds the note of a hidden page, so a test can read a value there without opening the
 * page first.
 */
const note = (scene: SceneWindow, screen: string) => scene.getByLabel(`Note in ${screen}`);

test('after login, the tabs of the first menu group open their pages', async () => {
  const scene = await open('Accounts');
  expect(await title(scene)).toBe('Day book');
  await press(scene, 'Vendors');
  expect(await title(scene)).toBe('Vendors');
  // The page's shortcut keys work at once, without a click on the page.
  const hasKeyboard = () => scene.evaluate(() => document.activeElement?.tagName);
  // The focus is on the page's main element and not on the tab that was clicked. Otherwise, keys
  // would still go to the tab.
  expect(await hasKeyboard()).toBe('MAIN');
  await press(scene, 'Vendors');
  expect(await hasKeyboard()).toBe('MAIN');
  // Pressing the menu group keeps its current tab open. It doesn't go back to the first tab, Day
  // book.
  await press(scene, 'Finance');
  expect(await title(scene)).toBe('Vendors');
});

test('with unsaved text, the user is asked before another page opens', async () => {
  const scene = await open('Accounts');
  await note(scene, 'Day book').fill('tea for the bench');
  // Choosing the page that is already open loses nothing, so no question may appear.
  await press(scene, 'Day book');
  expect(await scene.getByRole('dialog').count()).toBe(0);

  await press(scene, 'Vendors');
  const question = scene.getByRole('dialog', { name: 'Leave this screen?' });
  expect(await question.innerText()).toContain('What you have typed here will be lost.');
  // Enter presses the button that has the focus when the dialog opens. The text survives, so that
  // button must be the one that stays on the page.
  await scene.keyboard.press('Enter');
  expect(await question.count()).toBe(0);
  expect(await note(scene, 'Day book').inputValue()).toBe('tea for the bench');

  await press(scene, 'Vendors');
  await press(scene, 'Leave and lose it');
  expect(await title(scene)).toBe('Vendors');
  await press(scene, 'Day book');
  // The page was discarded on leaving, so it comes back empty and not with its earlier text.
  expect(await note(scene, 'Day book').inputValue()).toBe('');
});

test('the second click of a quick double click doesn’t press anything on the page that has just opened', async () => {
  const scene = await open('Manager');
  await press(scene, 'Front desk');
  await press(scene, 'Patients');
  // Records the clicks that reach the window. A double click sends two, so a swallowed second
  // click leaves exactly one record.
  await scene.evaluate(() => window.addEventListener('click', () => window.madeUp?.bridge.note('click')));
  await scene.getByRole('button', { name: 'Open an invoice' }).filter({ visible: true }).dblclick();
  // `[[]]` is that single record: the first click opened Invoices, and the second one got no
  // further.
  expect([await title(scene), await scene.calls('click')]).toEqual(['Invoices', [[]]]);
});

test('leaving the flags returns to the page that was open before', async () => {
  const scene = await open('Manager');
  await press(scene, 'Front desk');
  await press(scene, 'Patients');
  await press(scene, 'Flags');
  expect([await title(scene), await scene.getByRole('navigation', { name: 'Screens' }).count()]).toEqual(['Flags', 0]);
  // Front desk reopens Patients, the tab that was in use before Flags, and not the group's first
  // tab.
  await press(scene, 'Front desk');
  expect(await title(scene)).toBe('Patients');
});

test('a refresh reloads the page and the status bar, and asks first if there is unsaved text', async () => {
  const scene = await open('Accounts', { clockAt: '2026-11-08T04:30:00Z' });
  await note(scene, 'Day book').fill('tea');
  // F5 has to be handled by the application. A plain browser reload would throw the text away
  // without the question that the next step answers.
  await scene.keyboard.press('F5');
  await press(scene, 'Refresh and lose it');
  expect(await note(scene, 'Day book').inputValue()).toBe('');
  const reads = (await scene.calls('syncStatus')).length;
  await press(scene, 'Refresh this screen');
  // The status is also requested again as time passes, so a check for exactly one more request
  // depends on the test controlling the clock.
  expect((await scene.calls('syncStatus')).length).toBe(reads + 1);
  // The first opening and the two refreshes make three. The check sets a lower limit and doesn't
  // fix the number.
  expect((await scene.calls('opened')).length).toBeGreaterThanOrEqual(3);
});

test('refreshing the patients page doesn’t reopen the patient for whom it was opened', async () => {
  const scene = await open('Manager');
  await press(scene, 'Open a patient');
  await scene.getByText('Opened with').waitFor();
  await scene.keyboard.press('F5');
  // Waits until the text has left the document. A page that was merely hidden would not satisfy
  // this.
  await scene.getByText('Opened with').waitFor({ state: 'detached' });
  expect(await title(scene)).toBe('Patients');
});

test('refreshing the invoices page reopens the requested invoice only if no other one has been opened since', async () => {
  const scene = await open('Manager');
  await press(scene, 'Open an invoice');
  await scene.keyboard.press('F5');
  await scene.getByText('Opened with').waitFor();
  // From here on, the user has moved away from the requested invoice. The next refresh must
  // therefore forget the request, although the refresh before it repeated it.
  await press(scene, 'Choose another row');
  await scene.keyboard.press('F5');
  await scene.getByText('Opened with').waitFor({ state: 'detached' });
  expect(await title(scene)).toBe('Invoices');
});

test('F5 removes the focus from the current field first, because some fields save when they lose the focus', async () => {
  const scene = await open('Accounts');
  await note(scene, 'Day book').focus();
  await scene.keyboard.press('F5');
  // The recorded call comes from the field losing the focus. Pressing a key doesn't cause that by
  // itself, so the refresh has to do it.
  expect(await scene.calls('left')).toEqual([['day-book']]);
});

test('closing the window by keyboard asks first if there is unsaved text, even on the hidden invoices page', async () => {
  const scene = await open('Manager');
  await scene.evaluate(() => {
    // Replaces the real `close`, which would end the page under test, with one that only leaves a
    // record.
    window.close = () => window.madeUp?.bridge.note('closed');
  });
  await press(scene, 'Front desk');
  await note(scene, 'Invoices').fill('CBC');
  // Moving to Bench hides Invoices but keeps its text, so the shortcut has to look at more than
  // the visible page.
  await press(scene, 'Bench');
  await scene.keyboard.press('Control+W');
  await scene.getByRole('dialog', { name: 'Close the window?' }).waitFor();
  // Pressing the shortcut again while the question is open must not count as a yes.
  await scene.keyboard.press('Control+W');
  expect(await scene.calls('closed')).toEqual([]);
  await press(scene, 'Close and lose it');
  expect(await scene.calls('closed')).toEqual([[]]);
});

test('if there is unsaved text, logging out asks first and says where the text is', async () => {
  const scene = await open('Manager');
  const logOut = async () => {
    await press(scene, 'Anjali Varkala');
    await scene.getByRole('menuitem', { name: 'Log out' }).click();
  };
  await press(scene, 'Front desk');
  await note(scene, 'Invoices').fill('CBC');
  await logOut();
  await press(scene, 'Stay here');
  expect(await note(scene, 'Invoices').inputValue()).toBe('CBC');
  // No question comes here, because Invoices keeps its text while it is hidden. The message after
  // the next logout therefore names that page.
  await press(scene, 'Patients');
  await logOut();
  await scene.getByText('What you have typed in Invoices will be lost.').waitFor();
  await press(scene, 'Stay here');
  await note(scene, 'Patients').fill('Asha');
  await logOut();
  // The open page is called "here" and the hidden one goes by its name, so the user can find both
  // texts.
  await scene.getByText('What you have typed here and in Invoices will be lost.').waitFor();
  expect(await scene.calls('onLogout')).toEqual([]);
  await press(scene, 'Log out and lose it');
  expect(await scene.calls('onLogout')).toEqual([[]]);
});

test('Ctrl+L locks the computer once, and reports whether unsaved text is lost', async () => {
  const scene = await open('Accounts');
  await scene.keyboard.press('Control+Shift+L');
  // Some systems report AltGr as Ctrl+Alt. With L, it types a letter on some keyboards.
  await scene.keyboard.press('Control+Alt+L');
  await scene.keyboard.press('Control+L');
  // Three key combinations were pressed, but just the plain Ctrl+L locked. The argument is false
  // because nothing had been typed.
  expect(await scene.calls('onLock')).toEqual([[false]]);
  await note(scene, 'Day book').fill('tea');
  await scene.keyboard.down('Control');
  await scene.keyboard.down('l');
  // A second `down` without an `up` in between is what a held key sends. It must not lock again,
  // so the whole press adds a single `[true]`.
  await scene.keyboard.down('l');
  await scene.keyboard.up('l');
  await scene.keyboard.up('Control');
  expect(await scene.calls('onLock')).toEqual([[false], [true]]);
});

/**
 * Fills in the dialog but doesn't submit it, so that a test can leave it half done or press Enter
 * itself.
 */
async function typePin(scene: SceneWindow) {
  await press(scene, 'Suresh Vettath');
  await scene.getByRole('menuitem', { name: 'Change PIN' }).click();
  await scene.getByLabel('New PIN').fill('2580');
  await scene.getByLabel('Current password').fill('try-orvane-now');
}

test('a half-typed PIN counts as unsaved text', async () => {
  const scene = await open('Accounts', { clockAt: '2026-11-08T04:30:00Z' });
  await typePin(scene);
  // Five minutes without input trigger the automatic lock. Its argument is true although no page
  // holds text: the open dialog counts too.
  await scene.clock.runFor(5 * 60_000);
  expect(await scene.calls('onLock')).toEqual([[true]]);
});

test('a change of the session keeps the typed text', async () => {
  const scene = await open('Accounts');
  await note(scene, 'Day book').fill('tea');
  await typePin(scene);
  // Keeps the request unanswered, so that Escape is pressed while the PIN is still being saved.
  // The dialog must then stay open.
  await scene.hold('setPin');
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('Escape');
  expect(await scene.getByRole('dialog', { name: 'Change PIN' }).count()).toBe(1);
  await scene.answer('setPin', undefined);
  // The callback runs some time after the answer arrives, so the check is repeated until it has.
  await expect.poll(() => scene.calls('onPinSet')).toHaveLength(1);
  expect(await note(scene, 'Day book').inputValue()).toBe('tea');
});

test('the computer locks automatically when nobody uses it', async () => {
  const scene = await open('Accounts', { clockAt: '2026-11-08T04:30:00Z' });
  await scene.clock.runFor(4 * 60_000);
  expect(await scene.calls('onLock')).toEqual([]);
  // Together with the first 4 minutes, this makes 5 minutes and 1 second, just past the limit.
  // After 4 minutes alone, nothing had locked.
  await scene.clock.runFor(61_000);
  expect(await scene.calls('onLock')).toEqual([[false]]);
});

test('the computer isn’t locked while somebody types, even if all keys are ignored until a notice is closed', async () => {
  const scene = await open('Accounts', { clockAt: '2026-11-08T04:30:00Z' });
  await scene.evaluate(() => window.dispatchEvent(new Event('keysignored')));
  // Six rounds of one minute go beyond the five-minute limit. Since a key follows each minute, the
  // idle time has to start again with each key, even though the notice keeps the key from doing
  // anything else.
  for (let minute = 0; minute < 6; minute++) {
    await scene.clock.runFor(60_000);
    await scene.keyboard.press('a');
  }
  expect([await scene.getByRole('alert').count(), await scene.calls('onLock')]).toEqual([1, []]);
});

test('the invoices page keeps its unsaved invoices while other pages are open', async () => {
  const scene = await open('Manager');
  await press(scene, 'Front desk');
  await note(scene, 'Invoices').fill('CBC');
  await press(scene, 'Patients');
  expect([await scene.getByRole('dialog').count(), await title(scene)]).toEqual([0, 'Patients']);
  // The refresh concerns Patients, the open page. The hidden Invoices page must come through it
  // unchanged.
  await press(scene, 'Refresh this screen');
  await press(scene, 'Invoices');
  expect(await note(scene, 'Invoices').inputValue()).toBe('CBC');
  await press(scene, 'Lock');
  // True, because the text on Invoices would be lost. The same holds when that page is hidden, as
  // the tests for closing and logging out show.
  expect(await scene.calls('onLock')).toEqual([[true]]);
  // Now Invoices itself is the open page, so the refresh asks first and then clears it.
  await press(scene, 'Refresh this screen');
  await press(scene, 'Refresh and lose it');
  expect(await note(scene, 'Invoices').inputValue()).toBe('');
});

test('a new invoice for a patient chosen on another page starts once the invoices page is open', async () => {
  const scene = await open('Manager');
  await press(scene, 'Invoice for Asha');
  expect(await title(scene)).toBe('Invoices');
  // The invoice can start only after the page is there, which may be later than the moment the
  // title changes. That is why this check repeats.
  await expect.poll(() => scene.calls('new invoice')).toEqual([['Asha Pillai']]);
  await lookUp(scene);
  await press(scene, 'Invoice for Asha');
  // The second request names the same patient. It must still start another invoice and not be
  // dropped as a repeat.
  expect((await scene.calls('new invoice')).length).toBe(2);
});

test('a record opens on its own page each time, and the link also works for users with other pages', async () => {
  const scene = await open('Manager');
  await press(scene, 'Open a patient');
  expect(await title(scene)).toBe('Patients');
  expect(await scene.getByText('Opened with').innerText()).toContain('"name":"Asha Pillai"');
  await press(scene, 'Front desk');
  // Pressing the menu group must not discard the record that was opened in its tab.
  expect(await scene.getByText('Opened with').count()).toBe(1);

  // This user has no Invoices page of the same kind. The same link has to lead to the page where
  // they deal with invoices, here "To collect".
  const collector = await open('Collector');
  await press(collector, 'Open a patient');
  await press(collector, 'Close');
  await press(collector, 'Open an invoice');
  expect(await title(collector)).toBe('To collect');
});

test('an older sync status never replaces a newer one', async () => {
  const scene = await open('Accounts', { held: ['syncStatus'], clockAt: '2026-11-08T04:30:00Z' });
  const strip = scene.getByRole('group', { name: 'This computer' });
  const status = (pending: number) => ({ ...IN_STEP, pending });
  // Long enough for at least two status requests to be waiting, which the next step needs to
  // answer them out of order.
  await scene.clock.runFor(4000);
  // The number at the end picks a request among those still waiting, counted from 0. Here the
  // second request is answered before the first.
  await scene.answer('syncStatus', status(2), 1);
  expect(await strip.innerText()).toContain('Online · 2 waiting');
  // The older request now reports 1 waiting. The bar must stay at 2, because a newer answer has
  // already been shown.
  await scene.answer('syncStatus', status(1), 0);
  expect(await strip.innerText()).toContain('Online · 2 waiting');
  expect(await scene.calls('onSynced')).toEqual([]);
  // The first two requests are answered, so 0 now means the next one in line.
  await scene.answer('syncStatus', status(0), 0);
  expect(await strip.innerText()).toContain('Online · synced');
  const told = (await scene.log()).filter(call => /sync\(|refresh|onSynced/.test(call));
  // The order counts: the open page hears about the sync first, then the refresh runs, and
  // `onSynced` comes last.
  expect(told).toEqual(['heard a sync("day-book")', 'refresh()', 'onSynced()']);
  await scene.clock.runFor(2000);
  await scene.refuse('syncStatus', 'NOT_READY');
  expect(await strip.innerText()).toContain('Can’t read data');
});

test('the status bar only warns about the page that is open', async () => {
  const scene = await open('Manager');
  const strip = scene.getByRole('group', { name: 'This computer' });
  await press(scene, 'Front desk');
  await press(scene, 'Fail to read');
  expect(await strip.innerText()).toContain('Can’t read data');
  await press(scene, 'Patients');
  // The failure belongs to Invoices, so it doesn't show on Patients. It isn't forgotten either,
  // and returns below when Invoices is opened again.
  expect(await strip.innerText()).toContain('synced');
  await press(scene, 'Invoices');
  expect(await strip.innerText()).toContain('Can’t read data');
});

/**
 * The choice of lab sits in the menu behind the user's name, so that menu has to be opened first.
 */
const pickLab = async (scene: SceneWindow, label: string) => {
  await press(scene, 'Anjali Varkala');
  await pickChoice(scene, 'Working lab', label);
};
/**
 * The same text serves as the choice in the list and as the lab's name in the notice, so both have
 * to be worded alike.
 */
const HILLS = 'Kayal Diagnostics and Imaging, High Range Collection Centre';

test('if the login ends because changing the lab failed, a message says so and the pages stay open', async () => {
  const scene = await open('Manager', { held: ['pickLab'] });
  await note(scene, 'Overview').fill('tea');
  await pickLab(scene, HILLS);
  await press(scene, 'Leave and lose it');
  // The refusal comes first and the end of the login second. The message about the refusal has to
  // survive the change of session that follows.
  await scene.refuse('pickLab', 'NEEDS_ONLINE_LOGIN');
  await lose(scene, 'login');
  const problem = scene.getByRole('alert');
  expect(await problem.innerText()).toBe('Your online login has ended. Log out and log in online to change the lab.');
  // The text typed before the attempt is still there although the user had agreed to lose it,
  // because the lab never changed.
  expect([await note(scene, 'Overview').inputValue(), await scene.calls('onLabPicked')]).toEqual(['tea', [[]]]);
});

test('the page takes no text while the lab is being changed, because the text would be lost', async () => {
  const scene = await open('Manager');
  await scene.hold('pickLab');
  await pickLab(scene, HILLS);
  const box = note(scene, 'Overview');
  const type = async () => {
    // `force` skips Playwright's check that the box can receive the click. Without it, the click
    // would wait for the blocked page instead of showing that typing has no effect.
    await box.click({ force: true });
    await scene.keyboard.type('tea');
    return box.inputValue();
  };
  expect(await type()).toBe('');
  await scene.refuse('pickLab', 'NO_LAB_ACCESS');
  await scene.keyboard.press('Escape');
  // The same helper now gets its text in, which proves that the empty result above came from the
  // block and not from the helper.
  expect(await type()).toBe('tea');
});

test('a lab that is chosen twice opens only once, so that nothing typed there is lost', async () => {
  const scene = await open('Manager');
  await scene.hold('pickLab');
  await pickLab(scene, HILLS);
  // The menu stays open while the first request waits, so the lab can be chosen again without
  // opening the menu.
  await pickChoice(scene, 'Working lab', HILLS);
  expect(await scene.calls('pickLab')).toHaveLength(1);
});

test('if the lab can’t be changed back, the button for it keeps the focus', async () => {
  const scene = await open('Manager');
  await pickLab(scene, HILLS);
  const back = scene.getByRole('button', { name: 'Back to Kayal Diagnostics' });
  await back.focus();
  await scene.hold('pickLab');
  await scene.keyboard.press('Enter');
  await scene.refuse('pickLab', 'NO_LAB_ACCESS');
  // Matches the button only while it has the focus, and waits for that, since the focus may come
  // back a moment after the refusal.
  await back.and(scene.locator(':focus')).waitFor();
});

test('while another lab is open, this computer’s own pages are hidden, and a button returns to its own lab', async () => {
  const scene = await open('Manager');
  await press(scene, 'Front desk');
  await note(scene, 'Invoices').fill('CBC');
  // Makes sure the count was there to begin with. Otherwise, its absence later would prove
  // nothing.
  await scene.getByRole('button', { name: 'Discounts, 1' }).waitFor();
  // The other lab's requests stay unanswered, so a number shown after the change could come only
  // from this computer's own lab.
  await scene.hold('listDiscountRequests');
  await pickLab(scene, HILLS);
  await press(scene, 'Leave and lose it');
  const notice = scene.getByRole('status', { name: 'Looking at another lab' });
  expect(await notice.innerText()).toContain(`Looking at ${HILLS}, online. This computer belongs to Kayal Diagnostics: its`);
  expect(await scene.getByRole('navigation', { name: 'Areas' }).innerText()).not.toContain('Bench');
  // The count of discount requests from this computer's own lab must be gone.
  await scene.getByRole('button', { name: 'Discounts', exact: true }).waitFor();
  await press(scene, 'Setup');
  await scene.getByRole('navigation', { name: 'Sections' }).getByRole('button', { name: 'Tests', exact: true }).waitFor();
  await press(scene, 'Back to Kayal Diagnostics');
  await notice.waitFor({ state: 'detached' });
  await press(scene, 'Front desk');
  // The text was given up when the lab was changed, so returning to the own lab doesn't bring it
  // back.
  expect(await note(scene, 'Invoices').inputValue()).toBe('');
});

/**
 * Changes the session without any action by the user: either their login on the server ends, or they keep only the given
 * permissions.
 */
async function lose(scene: SceneWindow, detail: 'login' | string[]) {
  // The function runs inside the page and can't see the test's variables, so `detail` is handed
  // over as an argument. `void` keeps the result of the dispatch from being sent back.
  await scene.evaluate(detail => void window.dispatchEvent(new CustomEvent('session-loses', { detail })), detail);
  await drawn(scene);
}
const CLEARED = 'Your screens have changed. Anything you hadn’t saved was cleared.';

test('a hidden page with an unsaved invoice is only removed by a role change once the invoice is closed', async () => {
  const scene = await open('Manager');
  await press(scene, 'Front desk');
  await note(scene, 'Invoices').fill('CBC');
  await press(scene, 'Patients');
  // The new permissions no longer include the Front desk pages, but removing Invoices now would
  // destroy the unsaved text. The removal has to wait.
  await lose(scene, ['voucher-entries.manage', 'lab-settings.manage']);
  await press(scene, 'Invoices');
  expect(await note(scene, 'Invoices').inputValue()).toBe('CBC');
  await note(scene, 'Invoices').fill('');
  await scene.getByRole('button', { name: 'Front desk' }).waitFor({ state: 'detached' });
  // No notice appears, because the user emptied the note and nothing was taken from them.
  expect([await note(scene, 'Invoices').count(), await scene.getByText(CLEARED).count()]).toEqual([0, 0]);
});

test('a page with unsaved text stays open if a new permission moves it to another group of the menu', async () => {
  const scene = await open('Manager');
  await lose(scene, ['cash-drawers.count']);
  await note(scene, 'Cash count').fill('2 × 500');
  // The added permission would put Cash count under Finance. Moving it at once could rebuild the
  // page and lose "2 × 500", so the Finance button appears after the note is emptied.
  await lose(scene, ['cash-drawers.count', 'voucher-entries.manage']);
  expect(await note(scene, 'Cash count').inputValue()).toBe('2 × 500');
  await note(scene, 'Cash count').fill('');
  await scene.getByRole('button', { name: 'Finance' }).waitFor();
});

test('after a permission is taken away, the warning about refused requests disappears from the open page and the next one', async () => {
  const scene = await open('Manager');
  const strip = scene.getByRole('group', { name: 'This computer' });
  await press(scene, 'Finance');
  // The first round keeps a Finance permission and the second takes it away. A new failure is made
  // in each round, so each one has its own warning to clear.
  for (const permissions of [['voucher-entries.manage', 'lab-settings.manage'], ['lab-settings.manage']]) {
    await press(scene, 'Fail to read');
    expect(await strip.innerText()).toContain('Can’t read data');
    await lose(scene, permissions);
    expect(await strip.innerText()).not.toContain('Can’t read data');
  }
});

test('the warning that data can’t be read stays if the session changes but the permissions don’t', async () => {
  const scene = await open('Manager');
  const permissions = ['voucher-entries.manage'];
  await lose(scene, permissions);
  await press(scene, 'Fail to read');
  // The list is copied on its way into the page, so this is a new array with the same entries. The
  // warning survives only if permissions are compared by content.
  await lose(scene, permissions);
  expect(await scene.getByRole('group', { name: 'This computer' }).innerText()).toContain('Can’t read data');
});

test('if the login ends while another lab is open, none of that lab’s records stay, and a notice says so until another page opens', async () => {
  const scene = await open('Manager');
  const told = scene.getByText(CLEARED);
  await press(scene, 'Setup');
  await note(scene, await title(scene)).fill('typed at home');
  await pickLab(scene, HILLS);
  await press(scene, 'Leave and lose it');
  // The title is read once here, but the note is looked up again at each use. `there` therefore
  // also finds the emptied box after the page is rebuilt.
  const there = note(scene, await title(scene));
  await expect.poll(() => there.inputValue()).toBe('');
  // The user agreed to lose the text when changing the lab, so no notice is due yet. It comes
  // after the login ends, which the user didn't choose.
  expect(await told.count()).toBe(0);
  await there.fill('a price of the other lab');
  await lose(scene, 'login');
  expect([await there.inputValue(), await told.count()]).toEqual(['', 1]);
  await press(scene, 'Front desk');
  expect(await told.count()).toBe(0);
});

test('the menu shows how many tasks are waiting, next to the pages where they are done', async () => {
  const scene = await open('Manager');
  // Home shows the sum of the tasks checked below: 1 discount and 12 tests make 13.
  await scene.getByRole('button', { name: 'Home, 13' }).waitFor();
  await press(scene, 'Front desk');
  await scene.getByRole('button', { name: 'Discounts, 1' }).waitFor();
  await press(scene, 'Setup');
  // More than one button may carry this name, as the menu and the tabs both show the count.
  // `first` avoids an error about several matches.
  await scene.getByRole('button', { name: 'Tests, 12' }).first().click();
  expect(await scene.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name: 'Tests, 12' }).count()).toBe(1);
});

test('the number next to Flags includes open flags and conflicting changes to patients', async () => {
  const scene = await open('InTrouble', { held: ['listConflicts'] });
  // While the list of conflicts is unanswered, the button shows no number at all, not even for the
  // flags.
  await scene.getByRole('button', { name: 'Flags', exact: true }).waitFor();
  // Two fields are enough here. An item without `invoicing`, `lab`, `flag` or `finance` counts as
  // a change to a patient.
  const change = { id: 'change', kind: 'conflict' } as ConflictItem;
  await scene.answer('listConflicts', [change]);
  // A second request was waiting and gets the same change. It is counted once: with the scene's
  // two open flags, that makes 3.
  await scene.answer('listConflicts', [change]);
  await scene.getByRole('button', { name: 'Flags, 3' }).waitFor();
});

test('after changing to another lab, the number next to Flags never includes this computer’s own flags', async () => {
  const scene = await open('InTrouble', { held: ['listConflicts'] });
  await scene.answer('listConflicts', [{ id: 'change', kind: 'conflict' } as ConflictItem], 1);
  await scene.getByRole('button', { name: 'Flags, 3' }).waitFor();
  // Keeps the other lab's flags back, so that the next check sees the time in between. The old 3
  // must be gone by then.
  await scene.hold('listFlags');
  await pickLab(scene, HILLS);
  await scene.getByRole('button', { name: 'Flags', exact: true }).waitFor();
  await scene.answer('listFlags', [flag(1)]);
  // The one flag from the other lab gives 1. The conflict of this computer's own lab is no longer
  // added.
  await scene.getByRole('button', { name: 'Flags, 1' }).waitFor();
});

test('a user without any pages is told that nothing is wrong', async () => {
  const scene = await open('Nobody');
  expect(await title(scene)).toBe('Your screens are coming');
  expect(await scene.getByRole('combobox').count()).toBe(0);
});

test('a menu entry with several pages shows them as tabs', async () => {
  const scene = await openScene('frame/under-tabs/TwoScreens');
  expect(await scene.getByRole('tab', { selected: true }).getAttribute('aria-label')).toBe('Tests, 12');
  await scene.getByRole('tab', { name: 'Packages' }).click();
  // A click on a tab just reports the page's key. Opening the page is left to whoever passed in
  // the callback.
  expect(await scene.calls('select')).toEqual([['packages']]);
});

test('the window itself never scrolls, even if it is very low', async () => {
  const scene = await open('Manager', { viewport: { width: 1320, height: 480 } });
  const [whole, shown] = await scene.evaluate(() => [document.documentElement.scrollHeight, window.innerHeight]);
  // Equal heights mean that nothing sticks out below the window, so there is nothing to scroll to.
  expect(whole).toBe(shown);
});

test('with text four times as large, the page keeps a usable height and the parts around it can be scrolled to', async () => {
  const scene = await open('Manager', { viewport: { width: 330, height: 190 } });
  // The page keeps at least 240 pixels although the window has 190. Something around it therefore
  // has to scroll.
  expect(await scene.getByRole('main').evaluate(main => main.clientHeight)).toBeGreaterThanOrEqual(240);
  await scene.getByRole('button', { name: 'Lock' }).focus();
  const { y = 0, height = 0 } = (await scene.getByRole('button', { name: 'Lock' }).boundingBox()) ?? {};
  // The sum is the button's lower edge. At 190 or less, the focus has brought it up into the
  // window.
  expect(y + height).toBeLessThanOrEqual(190);
});

test('with text twice as large, the page keeps the width of its columns and scrolls to the focused control', async () => {
  const scene = await open('Accounts', { viewport: { width: 660, height: 430 } });
  const last = scene.getByRole('button', { name: 'Last column' });
  // Measures the right edges of the page and of the button, in that order. `closest` finds the
  // page that contains the button.
  const edges = () =>
    last.evaluate(button => [button.closest('main'), button].map(part => part?.getBoundingClientRect().right ?? 0));
  const [seen = 0, end = 0] = await edges();
  // The last column starts out more than 200 pixels beyond the page's right edge, so the columns
  // weren't squeezed to fit. After the focus, its edge must lie within the page.
  expect(end - seen).toBeGreaterThan(200);
  await last.focus();
  const [seenNow = 0, endNow = 0] = await edges();
  expect(endNow).toBeLessThanOrEqual(seenNow);
});
