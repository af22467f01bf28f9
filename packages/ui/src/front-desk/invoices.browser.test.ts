/*
 * Drives the Invoices screen in a browser, with made-up scenes instead of a real backend, and
 * checks where rows, focus, typed keys and notices end up. A test opens a scene, finds elements
 * through the small helpers below, acts with keyboard and mouse, and then reads the page or the
 * recorded bridge calls. Many tests are about timing: they hold a bridge call, act while it is
 * pending, and then answer or refuse it. The hold must come before the action that sends the
 * request. The tests share no state, as each opens its own scene.
 */
import { expect, test } from 'vitest';
import { COUNTER_SETUP, findItems } from '../../page/made-up-counter.ts';
import { at, dayPage, invoiceLine, lineTest, listedInvoice } from '../../page/made-up-invoices.ts';
import { lookUp, openScene, type SceneWindow, typeElsewhere } from '../../test/scene.ts';

/**
 * Tests that need a set clock, or calls held from the very start, use openScene with the full path
 * instead.
 */
const open = (scene: string) => openScene(`front-desk/invoices/${scene}`);

const list = (scene: SceneWindow) => scene.getByRole('list', { name: 'Invoices' });
/**
 * Gives the day numbers in the order of the page: the label "R1-007 Zara Varma" becomes "R1-007".
 * It reads the rows once and doesn't wait for them, so callers poll it or first wait for something
 * else.
 */
const rows = (scene: SceneWindow) =>
  list(scene)
    .locator('[data-row]')
    .evaluateAll(rows => rows.map(row => row.getAttribute('aria-label')?.split(' ')[0]));
const detail = (scene: SceneWindow) => scene.getByRole('region', { name: 'Detail' });
/**
 * Waits until the details show this name. It is the usual sign that an invoice has opened, and
 * fails by timeout if another one stays open.
 */
const patient = (scene: SceneWindow, name: string) => detail(scene).getByRole('heading', { name }).waitFor();
const search = (scene: SceneWindow) => scene.getByRole('searchbox', { name: 'Search invoices' });
/**
 * Only the start of the name is matched, because the button's text also contains the chosen
 * status, such as "Handed over".
 */
const status = (scene: SceneWindow) => scene.getByRole('button', { name: /^Status/ });

/** Fills in a new invoice for Ravi with one test, but doesn't save it. */
async function billRavi(scene: SceneWindow) {
  await scene.getByPlaceholder('Phone number or name, then Enter').fill('Ravi');
  await scene.keyboard.press('Enter');
  await scene.getByPlaceholder('Code or name, then Enter').fill('CBC');
  await scene.keyboard.press('Enter');
  // The test is looked up after Enter. Waiting for its tube makes sure that it is on the invoice
  // before a caller goes on to save.
  await detail(scene).getByText('1 × Whole blood (EDTA)').waitFor();
}

test('the invoices of a day are grouped by status, and one group or the cancelled ones can be shown alone', async () => {
  const scene = await open('Day');
  await patient(scene, 'Devi');
  const headings = await list(scene).getByRole('button', { expanded: true }).allInnerTexts();
  // Each heading's text has two characters in front of the name. Without them the rest is the name
  // and the count, such as "In the lab · 4".
  expect(headings.map(text => text.slice(2))).toEqual(['Awaiting collection · 4', 'Ready to hand over · 3', 'In the lab · 4']);
  await status(scene).click();
  await scene.getByRole('menuitemradio', { name: /Handed over/ }).click();
  // Showing one group alone leaves only its rows, and the button then names that group.
  expect([await rows(scene), await status(scene).innerText()]).toEqual([['R1-001'], expect.stringContaining('Handed over')]);
  await status(scene).click();
  await scene.getByRole('menuitemradio', { name: /Cancelled/ }).click();
  expect(await rows(scene)).toEqual(['R1-008']);
});

test('an invoice becomes late without a reload, and the next day is loaded by itself', async () => {
  // The clock is set before the scene loads, so that lateness is worked out from 12:30 and not
  // from the real time.
  const scene = await openScene('front-desk/invoices/DayGoesOn', { clockAt: at('12:30') });
  const muhammed = list(scene).getByRole('button', { name: /^R1-004/ });
  expect(await muhammed.innerText()).not.toContain('late');
  const reads = await scene.calls('workInvoiceList');
  // Moves the clock from 12:30 to 13:20 and fires the timers on the way, so the row has to update
  // through a timer of the page.
  await scene.clock.runFor(50 * 60_000);
  await expect.poll(() => muhammed.innerText()).toContain('5m late');
  // No list was requested in those 50 minutes, so the page itself worked out that the invoice is
  // late.
  expect(await scene.calls('workInvoiceList')).toEqual(reads);
  // Jumps to 13:20 of the next day. Now a new request is expected, because the list of the old day
  // no longer fits.
  await scene.clock.fastForward('24:00:00');
  await expect.poll(async () => (await scene.calls('workInvoiceList')).length).toBeGreaterThan(reads.length);
});

test('the list of money due covers all days and includes refunds', async () => {
  const scene = await open('Day');
  await patient(scene, 'Devi');
  await scene.getByRole('group', { name: 'Money' }).getByRole('button').click();
  // R1-008 is the cancelled invoice. It is in this list because money has to be paid back on it.
  await expect.poll(() => rows(scene)).toEqual(['R1-002', 'R1-004', 'R1-008']);
  await list(scene).getByText('Cancelled, refund due ₹250').waitFor();
  // The list covers all days, so choosing a day would have no effect here. The field says "All
  // days" and is disabled.
  expect(await scene.getByLabel('Day, All days').isDisabled()).toBe(true);
});

test('a new invoice whose form loads late leaves the focus in the search box', async () => {
  // The setup is held from the start, so the form of the new invoice can't appear before the focus
  // is in the search box.
  const scene = await openScene('front-desk/invoices/DayOfMaker', { held: ['invoicingSetup'] });
  await search(scene).focus();
  const asked = await scene.calls('invoicingSetup');
  // The screen may ask for the setup more than once, so each recorded request gets its own answer.
  // One left pending could keep the form from appearing.
  for (const _ of asked) await scene.answer('invoicingSetup', COUNTER_SETUP);
  await scene.getByPlaceholder('Phone number or name, then Enter').waitFor();
  // The form is in the page by now. If it took the focus when it appeared, the user's next keys
  // would go to the wrong box.
  expect(await search(scene).evaluate(box => box === document.activeElement)).toBe(true);
});

test('an unsaved invoice keeps its input while others are open, and is replaced by the saved one', async () => {
  const scene = await open('DayOfMaker');
  const patientBox = scene.getByPlaceholder('Phone number or name, then Enter');
  // The name is typed but not looked up yet. So this is plain input that exists only in the form,
  // and it would be lost if the form were removed from the page.
  await patientBox.fill('Ravi');
  await list(scene).getByRole('button', { name: 'R1-007 Zara Varma' }).click();
  await patient(scene, 'Zara Varma');
  await scene.keyboard.press('Control+n');
  // The scene starts with one unsaved invoice, and Ctrl+N adds a second one instead of going back
  // to the first.
  expect(await list(scene).getByText('Not saved · 2').count()).toBe(1);
  // Groups can't be collapsed in the list of money due. A click there must not collapse them in the full list either.
  const due = scene.getByRole('group', { name: 'Money' }).getByRole('button');
  await due.click();
  // This click falls on a heading while the list of money due is on. If it collapsed the group,
  // the row clicked below would be hidden in the full list.
  await list(scene).getByText('Not saved · 2').click();
  await due.click();
  await list(scene).getByRole('button', { name: 'New patient', exact: true }).click();
  // The form of the other unsaved invoice has a box with the same placeholder. The filter picks
  // the one that is showing, as a locator that matches two boxes can't be read.
  await expect.poll(() => patientBox.locator('visible=true').inputValue()).toBe('Ravi');

  await scene.keyboard.press('Enter');
  await scene.getByPlaceholder('Code or name, then Enter').locator('visible=true').fill('CBC');
  await scene.keyboard.press('Enter');
  await detail(scene).getByText('1 × Whole blood (EDTA)').waitFor();
  // Held before saving, so that the test can answer the two requests that follow the save one at a
  // time.
  await scene.hold('workInvoiceList');
  await scene.keyboard.press('Control+Enter');
  const placed = invoiceLine(12, { tests: [lineTest('CBC')] });
  // The new invoice is loaded first, by itself. The whole day follows later.
  await scene.answer('workInvoiceList', dayPage([placed]));
  await patient(scene, 'Patient 12');
  // The row of the unsaved invoice isn't removed at once. It stays, marked as saved and disabled,
  // so that the rows below it keep their places.
  await list(scene).getByRole('button', { name: /^Ravi/, disabled: true }).getByText('Saved', { exact: true }).waitFor();
  expect(await list(scene).getByText('Not saved · 1').count()).toBe(1);
  // The first request names the day and the one new id, and the second has no arguments and loads
  // the whole list. Asking for the single invoice first lets it open without waiting for the rest.
  expect((await scene.calls('workInvoiceList')).slice(-2)).toEqual([['2026-11-08', [placed.patientInvoiceId]], []]);

  await list(scene).getByRole('button', { name: 'New patient', exact: true }).hover();
  await list(scene).getByRole('button', { name: 'Close', exact: true }).click();
  // After the open row is closed, the focus must be on a row that can be seen. If it had fallen
  // back to the page's body, there would be no list item around it and the result would be
  // undefined.
  expect(await scene.evaluate(() => document.activeElement?.closest('li')?.checkVisibility())).toBe(true);
});

test('saving an invoice does not move the row under the pointer, so that a click opens that row', async () => {
  const scene = await open('Busy');
  await billRavi(scene);
  // With the list scrolled down, a row that is added or removed higher up would shift the rows
  // under the pointer.
  await list(scene).evaluate(list => list.scrollTo(0, 4000));
  // The pointer is put on this row before the invoice is saved. The click at the end uses only
  // mouse down and up, which act at the pointer's place. A click through the locator would look
  // for the row again and pass even if it had moved.
  const payer = list(scene).getByRole('button', { name: 'R1-090 Patient 90' });
  await payer.hover();
  await scene.keyboard.press('Control+Enter');
  await patient(scene, 'Patient 12');
  await lookUp(scene);
  // A click without moving the pointer.
  await scene.mouse.down();
  await scene.mouse.up();
  await patient(scene, 'Patient 90');
});

// Both cases save the same invoice while the list of money due is on. They differ only in where
// the pointer rests: on a row of that list, or on a button outside it.
test.each([
  ['stays while the pointer rests on one of its rows', 'R1-004', 'true'],
  ['makes way for a saved invoice', 'New invoice', 'false'],
])('the list of money due %s', async (_, pointed, isOn) => {
  const scene = await open('DayOfMaker');
  await billRavi(scene);
  const due = scene.getByRole('group', { name: 'Money' }).getByRole('button');
  await due.click();
  // The click on the Money button moved the focus out of the form. It goes back there, so that
  // Ctrl+Enter saves the invoice.
  await scene.getByLabel('Add a test or package').focus();
  await scene.getByRole('button', { name: pointed }).hover();
  await scene.keyboard.press('Control+Enter');
  // The form is gone only after the save has gone through. Read earlier, the button would still
  // show its old state in both cases.
  await scene.getByRole('button', { name: 'Save invoice' }).waitFor({ state: 'detached' });
  expect(await due.getAttribute('aria-pressed')).toBe(isOn);
});

test('a closed invoice stays in the list for a moment and says so, and the focus stays in the list', async () => {
  const scene = await open('DayOfMaker');
  const first = list(scene).getByRole('button', { name: 'R1-005 Devi' });
  // Measured while the unsaved row is still above this one. The same position after closing shows
  // that the closed row keeps its space.
  const before = await first.boundingBox();
  await scene.getByLabel('Add a test or package').fill('CBC');
  await scene.keyboard.press('Enter');
  const row = list(scene).getByRole('button', { name: 'New patient · 1 test' });
  await row.click();
  await list(scene).getByRole('button', { name: 'Close' }).click();
  // The invoice already has a test on it, so closing it first asks whether to lose what was typed.
  await scene.getByRole('button', { name: 'Close it' }).click();
  await row.getByText('Closed').waitFor();
  expect([await first.boundingBox(), await row.isDisabled()]).toEqual([before, true]);
  // The closed row can't hold the focus once it is disabled. The focus must move within the list,
  // or the arrow keys would stop working there.
  expect(await list(scene).evaluate(list => list.contains(document.activeElement))).toBe(true);
  // The user clicks the closed row and presses Enter to open it. It can't be opened, so both are ignored and a notice appears.
  await list(scene).click({ position: { x: 99, y: 50 } });
  await scene.keyboard.press('Enter');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
});

test('an invoice can’t be closed while it is being saved, and a refusal is shown', async () => {
  const scene = await open('DayOfMaker');
  await billRavi(scene);
  const row = list(scene).getByRole('button', { name: /^Ravi .*1 test/ });
  const close = list(scene).getByRole('button', { name: 'Close', exact: true });
  const question = scene.getByRole('dialog', { name: 'Close this invoice? What you typed will be lost.' });
  // Keeps the save pending, so that the click on Close falls in the middle of it.
  await scene.hold('placePatientInvoice');
  await scene.keyboard.press('Control+Enter');
  // Waits until the request has really been sent. Before that, the invoice could still be closed.
  await expect.poll(async () => (await scene.calls('placePatientInvoice')).length).toBe(1);
  await row.hover();
  await close.click();
  // The click on Close does nothing: there is no question and the row is still there. Otherwise
  // the user could throw away an invoice that is about to be saved.
  expect([await question.count(), await row.count()]).toEqual([0, 1]);
  await scene.refuse('placePatientInvoice', 'PATIENT_NOT_FOUND');
  await scene.getByText('That patient is not on this computer. Find them again.').waitFor();
  // The earlier click must not count after all once the save is refused. The invoice stays open
  // with its input, so that the patient can be found again.
  expect(await question.count()).toBe(0);
});

test('an invoice that its maker closed while a typed test was looked up isn’t saved', async () => {
  const scene = await open('DayOfMaker');
  await billRavi(scene);
  // Only the lookup of TSH is held. The first test was added before this.
  await scene.hold('findItems');
  await scene.getByPlaceholder('Code or name, then Enter').fill('TSH');
  await scene.keyboard.press('Enter');
  // Asks to save while TSH is still being looked up. The save has to wait for the lookup, and this
  // leaves time to close the invoice.
  await scene.keyboard.press('Control+Enter');
  await list(scene)
    .getByRole('button', { name: /^Ravi .*1 test/ })
    .hover();
  await list(scene).getByRole('button', { name: 'Close', exact: true }).click();
  await scene.getByRole('button', { name: 'Close it' }).click();
  // The lookup is answered only after the invoice was closed. A save that was still waiting for it
  // would go out now.
  for (const _ of await scene.calls('findItems')) {
    await scene.evaluate(found => window.madeUp?.bridge.settle('findItems', 0, { data: found }), findItems('TSH'));
  }
  await lookUp(scene);
  // The made-up bridge records each request, so an empty list shows that the closed invoice was
  // never sent.
  expect(await scene.calls('placePatientInvoice')).toEqual([]);
});

test('closing the open unsaved invoice keeps what was entered in the others', async () => {
  const scene = await open('DayOfMaker');
  await billRavi(scene);
  await scene.keyboard.press('Control+n');
  const second = list(scene).getByRole('button', { name: 'New patient', exact: true });
  await second.hover();
  // With two unsaved invoices there can be two Close buttons, and a click needs exactly one. The
  // last one belongs to the invoice that was started second.
  await list(scene).getByRole('button', { name: 'Close', exact: true }).last().click();
  await second.waitFor({ state: 'detached' });
  // Ravi's invoice takes the place of the closed one and still has its test, so closing one form
  // leaves the other's input alone.
  expect(await detail(scene).getByText('1 × Whole blood (EDTA)').isVisible()).toBe(true);
});

test('a user who types in the search box while an invoice is saved can type on', async () => {
  const scene = await open('DayOfMaker');
  await billRavi(scene);
  await scene.hold('workInvoiceList');
  await scene.keyboard.press('Control+Enter');
  await expect.poll(async () => (await scene.calls('placePatientInvoice')).length).toBe(1);
  // The user moves to the search box after the save was sent but before the saved invoice is
  // loaded.
  await search(scene).fill('dev');
  await scene.answer('workInvoiceList', dayPage([invoiceLine(12, { tests: [lineTest('CBC')] })]));
  await patient(scene, 'Patient 12');
  // Types into whatever has the focus. The "i" completes "devi" only if opening the saved invoice
  // left both the focus and the cursor in the box.
  await scene.keyboard.type('i');
  expect(await search(scene).inputValue()).toBe('devi');
});

test('the shortcuts of the open invoice also work on its row in the list, but not in the search box', async () => {
  const scene = await open('DayOfMaker');
  const row = list(scene).getByRole('button', { name: 'New patient', exact: true });
  await row.focus();
  await scene.keyboard.press('Alt+d');
  await scene.getByRole('dialog', { name: 'Discount' }).waitFor();
  await scene.keyboard.press('Escape');
  // The dialog took the focus. It is put back on the row, because this part is about keys pressed
  // there and not in the form.
  await row.focus();
  await scene.keyboard.press('Control+Enter');
  // This message shows that Ctrl+Enter reached the form of the unsaved invoice, which can't be
  // saved without a patient.
  await scene.getByText('Find or add the patient first.').waitFor();

  await list(scene).getByRole('button', { name: 'R1-002 Thomas Kurian' }).focus();
  // The row had the focus just before. In the search box the same keys must only be text: a "p"
  // there must not open the payment dialog, as it does on a row further below.
  await search(scene).focus();
  await scene.keyboard.press('Control+Enter');
  await scene.keyboard.type('p');
  expect(await scene.getByRole('dialog').count()).toBe(0);
  // The typed "p" filters the list. It is cleared so that the arrow key finds the next row again.
  await search(scene).fill('');
  await row.focus();
  await scene.keyboard.press('ArrowDown');
  // The shortcut "p" belongs to the step of the saved invoice, so the test waits until that step
  // is shown.
  await scene.getByRole('button', { name: /^Take ₹/ }).waitFor();
  await scene.keyboard.press('p');
  await scene.getByRole('dialog', { name: 'Take payment' }).waitFor();
});

// The letter "p" is also the key for taking a payment. The cases cover several matches, matches
// that arrive 500 ms late, and a single match, which must not be opened by a lone letter either.
test.each([
  ['several invoices match', 'p', 0],
  ['several invoices match, and are found late', 'p', 500],
  ['one invoice matches', 'z', 0],
])('a step’s key typed into the search opens nobody else’s invoice: %s', async (_, letter, lateMs) => {
  const scene = await open('Day');
  await patient(scene, 'Devi');
  await scene.answerLate(lateMs);
  await search(scene).click();
  for (const key of [letter, 'Enter', letter, 'Enter']) {
    await scene.keyboard.press(key);
    // Quicker keys are not taken by what has just opened.
    await scene.waitForTimeout(400);
  }
  // Gives late results the time to arrive. Without this wait, an invoice that they open by mistake
  // would be missed.
  await scene.waitForTimeout(lateMs);
  await patient(scene, 'Devi');
  // The letter was typed twice but is in the box once, and the next line finds it selected. So a
  // further search replaces it instead of adding to it.
  expect(await search(scene).inputValue()).toBe(letter);
  expect(await scene.evaluate(() => getSelection()?.toString())).toBe(letter);
});

test('an invoice that is saved while another screen is open takes no focus from that screen', async () => {
  const scene = await open('DayOfMaker');
  await billRavi(scene);
  await scene.hold('workInvoiceList');
  await scene.keyboard.press('Control+Enter');
  await expect.poll(async () => (await scene.calls('placePatientInvoice')).length).toBe(1);
  // Imitates a switch to another screen: a button outside the list gets the focus, and the list
  // stays in the page but hidden.
  await scene.evaluate(() => {
    const other = document.createElement('button');
    other.ariaLabel = 'Of another screen';
    document.body.append(other);
    other.focus();
    for (const mailbox of document.querySelectorAll<HTMLElement>('[data-mailbox]')) mailbox.hidden = true;
  });
  await scene.answer('workInvoiceList', dayPage([invoiceLine(12, { tests: [lineTest('CBC')] })]));
  // The details of the saved invoice are requested when it opens. That is when it could wrongly
  // take the focus, so the check waits for it.
  await expect.poll(async () => (await scene.calls('getPatientInvoice')).length).toBeGreaterThan(0);
  expect(await scene.evaluate(() => document.activeElement?.ariaLabel)).toBe('Of another screen');
});

test('a user who has started the next invoice stays there while the last one is saved and printed', async () => {
  const scene = await open('DayOfMaker');
  const patientBox = scene.getByPlaceholder('Phone number or name, then Enter').locator('visible=true');
  await patientBox.fill('Ravi');
  await scene.keyboard.press('Enter');
  await scene.getByPlaceholder('Code or name, then Enter').fill('CBC');
  await scene.keyboard.press('Enter');
  await detail(scene).getByText('1 × Whole blood (EDTA)').waitFor();
  await scene.hold('workInvoiceList');
  // Ctrl+P on an unsaved invoice both saves and prints it. The held list keeps that unfinished
  // while the next invoice is started.
  await scene.keyboard.press('Control+p');
  await scene.keyboard.press('Control+n');
  await scene.keyboard.type('Mar');
  const placed = invoiceLine(12, { tests: [lineTest('CBC')] });
  // The first answer is for the saved invoice alone, and the second is for the list that is loaded
  // after it.
  await scene.answer('workInvoiceList', dayPage([placed]));
  await scene.answer('workInvoiceList', dayPage([placed]));
  // The key "y" also answers the question whether the invoice printed. Here it has to complete the
  // name "Mary", as that question belongs to an invoice that isn't open.
  await scene.keyboard.type('y');
  expect([await patientBox.inputValue(), await scene.calls('printPatientInvoice')]).toEqual([
    'Mary',
    [[placed.patientInvoiceId]],
  ]);

  // The arrow keys move past an invoice without answering its question.
  await list(scene).getByRole('button', { name: 'New patient', exact: true }).focus();
  await scene.keyboard.press('ArrowDown');
  const question = scene.getByRole('dialog', { name: 'Did it print?' });
  await question.waitFor();
  await scene.keyboard.press('ArrowUp');
  await question.waitFor({ state: 'detached' });
  // Passing the invoice with the arrow keys hid the question but recorded nothing, so it is asked
  // again when the invoice is opened below.
  expect(await scene.calls('confirmPrinted')).toEqual([]);
  await list(scene).getByRole('button', { name: 'R1-012 Patient 12' }).click();
  await question.getByRole('button', { name: 'Y Yes, it printed' }).click();
  await scene.getByText('Printed the invoice.').waitFor();
  expect(await scene.calls('confirmPrinted')).toEqual([[{ confirmId: 'print' }]]);
});

test('Ctrl+P pressed twice by accident prints a new invoice once, without the notice about ignored keys', async () => {
  const scene = await open('DayOfMaker');
  await billRavi(scene);
  // Keeps the first print unfinished, so that the second Ctrl+P comes while it is still under way.
  await scene.hold('printPatientInvoice');
  await scene.keyboard.press('Control+p');
  await expect.poll(() => scene.calls('printPatientInvoice')).toHaveLength(1);
  await scene.keyboard.press('Control+p');
  expect(await scene.getByText('Your last keys or clicks may not have been used.').count()).toBe(0);
  // Compares only how many requests there were: one to save and one to print. A second one would
  // mean a double invoice or a double printout.
  expect(
    [await scene.calls('placePatientInvoice'), await scene.calls('printPatientInvoice')].map(({ length }) => length),
  ).toEqual([1, 1]);
});

test('Enter pressed before the print dialog opens is ignored without a notice, and an arrow key with one', async () => {
  const scene = await open('DayOfMaker');
  const notice = scene.getByText('Your last keys or clicks may not have been used.');
  const row = list(scene).getByRole('button', { name: 'R1-002' }).first();
  await row.click();
  await scene.hold('printPatientInvoice');
  await scene.getByRole('button', { name: 'Print invoice' }).click();
  await row.focus();
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  // Enter has neither brought up the notice nor moved the focus. The combined locator counts 1
  // only if the focused element is this very row.
  expect([await notice.count(), await row.and(scene.locator(':focus')).count()]).toEqual([0, 1]);
  await scene.keyboard.press('ArrowDown');
  await notice.waitFor();
});

test('the question whether an invoice printed stays until answered, even if another one was opened', async () => {
  const scene = await open('DayOfMaker');
  const question = scene.getByRole('dialog', { name: 'Did it print?' });
  const openRow = (name: string) => list(scene).getByRole('button', { name }).first().click();
  await openRow('R1-002');
  await scene.hold('printPatientInvoice');
  await scene.getByRole('button', { name: 'Print invoice' }).click();
  // Another invoice is opened before the print request is answered, so the answer arrives while
  // its own invoice is out of view.
  await openRow('R1-007');
  await scene.answer('printPatientInvoice', { outcome: 'opened', opened: { confirmId: 'print' } });
  await scene.getByRole('button', { name: 'Print invoice' }).waitFor();
  // The question must not appear over R1-007, where a "yes" would seem to be about the wrong
  // invoice.
  expect(await question.count()).toBe(0);
  await openRow('R1-002');
  await question.waitFor();
  await openRow('R1-007');
  await question.waitFor({ state: 'detached' });
  await openRow('R1-002');
  // Waits until the Yes button has the focus, because a key pressed before that might not count as
  // an answer.
  await question.getByRole('button', { name: 'Y Yes, it printed' }).and(scene.locator(':focus')).waitFor();
  await scene.keyboard.press('y');
  await scene.getByText('Printed the invoice.').waitFor();
  await openRow('R1-007');
  await openRow('R1-002');
  await scene.getByRole('button', { name: 'Print invoice' }).waitFor();
  // Once answered, the question doesn't come back when the invoice is opened again, and the answer
  // was recorded exactly once.
  expect([await question.count(), await scene.calls('confirmPrinted')]).toEqual([0, [[{ confirmId: 'print' }]]]);
});

test('the question whether an invoice was sent stays until answered, even if another one was opened', async () => {
  const scene = await open('DayOfMaker');
  const openRow = (name: string) => list(scene).getByRole('button', { name }).first().click();
  const sent = scene.getByRole('button', { name: 'Sent', exact: true });
  await openRow('R1-002');
  await scene.getByRole('button', { name: 'Send invoice' }).click();
  await scene.getByRole('menuitem', { name: 'On WhatsApp' }).click();
  await scene.getByLabel('WhatsApp number').fill('98470 12345');
  await scene.getByRole('button', { name: 'Open WhatsApp' }).click();
  await sent.waitFor();
  await openRow('R1-007');
  await sent.waitFor({ state: 'detached' });
  await openRow('R1-002');
  await sent.click();
  await scene.getByText('Recorded the invoice as sent on WhatsApp.').waitFor();
  // The number typed as "98470 12345" is recorded without its space and with 91 in front. The
  // confirmation went out once, although the invoice was left and opened again in between.
  expect(await scene.calls('confirmSent')).toEqual([[{ confirmId: 'chat', phone: '919847012345' }]]);
});

test('a cashier first sees the invoices with money due, and can switch to all', async () => {
  const scene = await open('MoneyOfCashier');
  await expect.poll(() => rows(scene)).toEqual(['R1-008', 'R1-004', 'R1-002']);
  await search(scene).fill('98470 12-345');
  // Spaces and hyphens are dropped from a phone number before searching, so "98470 12-345" is
  // looked up and shown as "9847012345".
  await expect.poll(() => list(scene).innerText()).toBe('No invoice matches “9847012345” with money due.');
  await search(scene).fill('');
  await scene.getByRole('button', { name: 'All', exact: true }).click();
  await expect.poll(() => rows(scene)).toEqual(['R1-009', 'R1-008', 'R1-006', 'R1-004', 'R1-002']);
  // This user handles money but may not make invoices, so there is no button for a new one in
  // either list.
  expect(await scene.getByRole('button', { name: 'New invoice' }).count()).toBe(0);
});

test('if a user may no longer make invoices, the list doesn’t request the unsaved one that was open before a reload', async () => {
  const scene = await open('MoneyOfFormerMaker');
  await scene.getByPlaceholder('Phone number or name, then Enter').waitFor();
  await scene.reload();
  await detail(scene).getByText('Balance due').waitFor();
  // Each call is recorded as a list of its arguments. Flattening gives the plain ids, and the set
  // below ignores repeated requests. An id of the unsaved invoice would show up as a second
  // member.
  const asked = (await scene.calls('getPatientInvoice')).flat();
  expect(new Set(asked)).toEqual(new Set([invoiceLine(8).patientInvoiceId]));
});

test('an invoice that was paid stays in the list of money due, but is no longer counted', async () => {
  const scene = await open('MoneyOfCashier');
  await expect.poll(() => rows(scene)).toEqual(['R1-008', 'R1-004', 'R1-002']);
  await scene.hold('listPatientInvoices');
  await scene.finishSync();
  // The new list has only R1-002 in it, with 35,050 paise or ₹350.50 due. The other two no longer
  // owe anything.
  await scene.answer('listPatientInvoices', [listedInvoice(2, { balanceDuePaise: 35_050 })]);
  await scene.getByRole('button', { name: 'Due 1', exact: true }).waitFor();
  // The count drops to 1 at once, but all three rows stay, so that nothing moves while the user is
  // looking at the list.
  expect(await rows(scene)).toEqual(['R1-008', 'R1-004', 'R1-002']);
  await list(scene).getByRole('button', { name: 'R1-002' }).click();
  // Once the user opens another invoice, the paid one can no longer be chosen.
  expect(await list(scene).getByRole('button', { name: 'R1-004' }).isDisabled()).toBe(true);
});

test('typing a day number opens the invoice of today, even if nothing is due on it', async () => {
  const scene = await open('MoneyOfCashier');
  // R1-009 has nothing due and so isn't in the list on screen. The number is found even when typed
  // in small letters.
  await search(scene).fill('r1-009');
  await scene.keyboard.press('Enter');
  await expect.poll(async () => (await scene.calls('getPatientInvoice')).at(-1)).toEqual([invoiceLine(9).patientInvoiceId]);
});

test('Enter after the number of another day says why it opens nothing, and the Down key opens that invoice', async () => {
  const scene = await open('Day');
  await patient(scene, 'Devi');
  await search(scene).fill('R1-042');
  await scene.keyboard.press('Enter');
  const reason = scene.getByText('No invoice of today has this number. Press ↑ or ↓ to choose an invoice.');
  await reason.waitFor();
  // The arrow key is a deliberate choice, unlike Enter. So it may open the invoice of another day
  // that the search found.
  await scene.keyboard.press('ArrowDown');
  await patient(scene, 'Sheela George');
  expect(await reason.count()).toBe(0);
});

test.each([
  { typed: '42', is: 'the number of another day', says: 'No invoice of today has this number', lateMs: 0 },
  { typed: '77', is: 'the number of no invoice', says: 'No invoice matches “77”', lateMs: 0 },
  { typed: '77', is: 'the number of no invoice, found out late', says: 'No invoice matches “77”', lateMs: 200 },
])(
  'if Enter opens nothing for $typed, $is, typing is ignored until Esc, and the next number replaces $typed',
  async ({ typed, says, lateMs }) => {
    const scene = await open('Day');
    await patient(scene, 'Devi');
    await scene.answerLate(lateMs);
    await search(scene).focus();
    await scene.keyboard.type(typed);
    await scene.keyboard.press('Enter');
    await scene.getByText(says).waitFor();
    // These keys would look up another number and start a payment. They are ignored, because the
    // user may not have seen yet that nothing was opened.
    for (const key of ['2', 'Enter', 'p']) await scene.keyboard.press(key);
    await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
    expect(await search(scene).inputValue()).toBe(typed);
    // After Esc the "2" replaces the old number and opens R1-002. If it were added to "42", the
    // search would be for "422" and find nothing.
    for (const key of ['Escape', '2', 'Enter']) await scene.keyboard.press(key);
    await patient(scene, 'Thomas Kurian');
  },
);

test('after a search that found no invoice, a click in the new invoice counts at once', async () => {
  const scene = await open('DayOfMaker');
  await search(scene).fill('zzz');
  await scene.getByText(/^0 invoices/).waitFor();
  await search(scene).press('Enter');
  // The click shows that the user has moved on, so the keys that follow must not be ignored as
  // they are after a failed search.
  await scene.getByLabel('Find or add a patient').click();
  await scene.keyboard.type('anu');
  expect(await scene.getByLabel('Find or add a patient').inputValue()).toBe('anu');
});

test('a number that opened nothing can be corrected at once without the notice', async () => {
  const scene = await open('Day');
  await search(scene).focus();
  await scene.keyboard.type('77');
  await scene.keyboard.press('Enter');
  await scene.getByText('No invoice matches “77”').waitFor();
  // Backspace clears the whole number, not just its last digit. What is left is "2", which opens
  // R1-002, while "72" would not.
  for (const key of ['Backspace', '2', 'Enter']) await scene.keyboard.press(key);
  await patient(scene, 'Thomas Kurian');
});

test('a sync neither moves the row under the pointer nor takes the focus', async () => {
  const scene = await open('DayEmpty');
  // Makes an invoice whose sample is collected and whose results are due at the given time. The
  // short name gives labels such as "R1-005 P5".
  const collected = (number: number, time: string) =>
    invoiceLine(number, {
      tests: [lineTest('HB', 'collected')],
      readyAt: at(time),
      patient: { ...invoiceLine(number).patient, name: `P${number}` },
    });
  // Forty invoices, R1-001 to R1-040, all due at 18:00. That leaves room for earlier ones to come
  // in above them.
  const day = Array.from({ length: 40 }, (_, index) => collected(index + 1, '18:00'));
  await scene.hold('workInvoiceList');
  // A finished sync makes the screen load the list again. That request is held, so each sync gets
  // exactly the lines passed in here.
  const sync = async (lines: typeof day) => {
    await scene.finishSync();
    await scene.answer('workInvoiceList', dayPage(lines));
  };
  await sync(day);
  const row = list(scene).getByRole('button', { name: 'R1-005 P5' });
  await row.hover();
  const before = await row.boundingBox();
  // The two new invoices are due at 13:00 and go above those due at 18:00. The row under the
  // pointer must still be at the same place on the screen.
  await sync([collected(50, '13:00'), collected(51, '13:00'), ...day]);
  expect([(await rows(scene)).slice(0, 2), await row.boundingBox()]).toEqual([['R1-050', 'R1-051'], before]);

  await row.focus();
  // Removes the invoice whose row has the focus. The Down key must go on from that place to
  // R1-006, and not start again at the top.
  await sync(day.filter(({ dayNumber }) => dayNumber !== 'R1-005'));
  await scene.keyboard.press('ArrowDown');
  expect(await scene.evaluate(() => document.activeElement?.getAttribute('aria-label'))).toBe('R1-006 P6');
});

test('a link opens an invoice of any day, even in a collapsed group, or says that it was not found', async () => {
  const scene = await open('Linked');
  await patient(scene, 'Devi');
  const follow = (link: string) => scene.getByRole('button', { name: link, exact: true }).click();
  await follow('today');
  await patient(scene, 'Asha Pillai');
  // The invoice is in a group that is collapsed at first. The link has to expand it, or the open
  // invoice would have no visible row.
  await list(scene).getByRole('button', { name: 'Handed over · 1', expanded: true }).waitFor();
  await follow('yesterday');
  await patient(scene, 'Sheela George');
  // Following a link to another day also changes the day of the list, so that the list and the
  // open invoice belong together.
  expect(await scene.getByLabel('Day', { exact: true }).inputValue()).toBe('2026-11-07');
  await follow('unknown');
  await scene.getByText('That invoice isn’t on this computer.').waitFor();
  await list(scene).getByRole('button', { name: 'R1-041 Rajan Nambiar' }).click();
  await patient(scene, 'Rajan Nambiar');
  expect(await scene.getByText('That invoice isn’t on this computer.').count()).toBe(0);

  // This invoice was billed on another computer after the list was loaded.
  await scene.getByRole('button', { name: 'Today', exact: true }).click();
  // Holds both the search for the invoice and the loading of its day, so that the user can move
  // elsewhere before either is answered.
  await scene.hold('workInvoiceList', 'findPatientInvoice');
  await follow('unknown');
  await typeElsewhere(scene);
  const line = invoiceLine(77, { tests: [lineTest('HB')] });
  // The search gives the day of the invoice, and only the list of that day, answered next, has its
  // line.
  await scene.answer('findPatientInvoice', [{ patientInvoiceId: line.patientInvoiceId, labBusinessDay: '2026-11-08' }]);
  await scene.answer('workInvoiceList', dayPage([line]));
  await patient(scene, 'Patient 77');
  await scene.keyboard.type('next');
  // The invoice has opened, but the user was already typing elsewhere, so the text must still
  // arrive there.
  expect(await scene.getByLabel('Elsewhere').inputValue()).toBe('next');
});

test('a link to a missing invoice opens no other invoice, and says why', async () => {
  const scene = await open('FollowsLostLink');
  await scene.getByText('That invoice isn’t on this computer.').waitFor();
  // A sync loads the list again. That must not make the screen open some other invoice in place of
  // the missing one.
  await scene.finishSync();
  expect(await detail(scene).innerText()).toBe('Choose an invoice to see it (↑ ↓ moves)');
  await list(scene).getByRole('button', { name: 'R1-005 Devi' }).click();
  await patient(scene, 'Devi');
  expect(await scene.getByText('That invoice isn’t on this computer.').count()).toBe(0);
});

test('an invoice opened by a link takes the focus from the new invoice that the screen started with', async () => {
  // With the list held, the linked invoice can't open yet. So the new invoice gets the focus
  // first, which the next check confirms.
  const scene = await openScene('front-desk/invoices/MakerFollowsLink', { held: ['workInvoiceList'] });
  const focused = () => scene.evaluate(() => document.activeElement?.getAttribute('aria-label'));
  await expect.poll(focused).toBe('Find or add a patient');
  for (const _ of await scene.calls('workInvoiceList')) await scene.answer('workInvoiceList', dayPage([invoiceLine(1)]));
  await expect.poll(focused).toMatch(/^Money on invoice/);
});

test('only the shortcuts of the open invoice are shown, even if the browser reports changes late', async () => {
  const scene = await open('DayOfMaker');
  await scene.evaluate(() => {
    // Replaces the browser's observer with one that reports 500 ms late. Only observers created
    // from now on are affected, such as those of the forms opened below.
    window.IntersectionObserver = class extends IntersectionObserver {
      constructor(hear: IntersectionObserverCallback, options?: IntersectionObserverInit) {
        const changes: IntersectionObserverEntry[] = [];
        super((latest, observer) => {
          changes.push(...latest);
          // Each report starts its own timer. The first to fire passes on all the changes
          // collected so far and empties the list, so later timers find nothing and stay silent.
          setTimeout(() => changes.length > 0 && hear(changes.splice(0), observer), 500);
        }, options);
      }
    };
  });
  // Three forms open about 50 ms apart, well before the first late report. For a while several
  // forms may therefore seem to be visible at once.
  for (let times = 0; times < 3; times++) {
    await scene.keyboard.press('Control+n');
    await scene.waitForTimeout(50);
  }
  // Exactly one list of keys must remain. If the forms relied on the late reports alone, more than
  // one could show its shortcuts.
  await expect.poll(() => scene.getByRole('list', { name: 'Invoice keys' }).count()).toBe(1);
});
