/*
 * Drives the worklist in a real browser, mostly by keyboard, and checks what is listed, what is
 * open and where the focus is. A test often holds a request with `hold`, acts while it is pending,
 * and then lets it end with `answer` or `refuse`; `finishSync` makes the screen read again in
 * between. Time passes through the page's own clock, so delays are exact and cost no real waiting.
 * Many tests guard one rule: a key meant for one patient must not record samples or open an
 * invoice for another, so they also check the calls to `collect`.
 */
import type { LabTestStage } from '@orvane/domain';
import { describe, expect, test } from 'vitest';
import { at, dayPage, invoiceLine, lineTest } from '../../../page/made-up-invoices.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { step } from '../../../page/made-up-steps.ts';
import { worklistTest } from '../../../page/made-up-worklist.ts';
import { lookUp, openScene, type SceneWindow, typeElsewhere } from '../../../test/scene.ts';

/**
 * A fixed time keeps due times and lateness the same on each run. `open` spreads it before the
 * options, so a test can still set its own.
 */
const CLOCK = { clockAt: at('12:30') };
const open = (scene: string, options = {}) => openScene(`laboratory/worklist/${scene}`, { ...CLOCK, ...options });

const list = (scene: SceneWindow) => scene.getByRole('list', { name: 'Invoices' });
/**
 * Reduces each row to the first word of its label, so "R1-006 Joseph Menon" becomes "R1-006". Rows
 * of a folded group don't appear here.
 */
const rows = (scene: SceneWindow) =>
  list(scene)
    .locator('[data-row]')
    .evaluateAll(rows => rows.map(row => row.getAttribute('aria-label')?.split(' ')[0]));
/**
 * Waits for the patient's heading in the detail region. If it doesn't come, the timeout fails the
 * test, so callers need no `expect`.
 */
const patient = (scene: SceneWindow, name: string) =>
  scene.getByRole('region', { name: 'Detail' }).getByRole('heading', { name }).waitFor();
/**
 * Gives the label of the focused element, which names a row, a field or a region alike. It tells
 * elements apart only if they have an `aria-label`.
 */
const focused = (scene: SceneWindow) => scene.evaluate(() => document.activeElement?.getAttribute('aria-label'));
const search = (scene: SceneWindow) => scene.getByRole('searchbox', { name: 'Search invoices' });

test('invoices with results to enter are listed first, and the first one opens without taking the focus', async () => {
  const scene = await open('Enter');
  await patient(scene, 'Lakshmi Iyer');
  const pressed = scene.getByRole('group', { name: 'Status' }).locator('[aria-pressed=true]');
  expect([await pressed.innerText(), await rows(scene)]).toEqual([
    expect.stringMatching(/^In the lab\s+5$/),
    ['R1-003', 'R1-006', 'R1-007', 'R1-011', 'R1-041'],
  ]);
  // With the focus on the body, the first invoice has opened without taking it. Otherwise keys
  // typed right after loading would act on a patient nobody chose.
  expect(await scene.evaluate(() => document.activeElement?.tagName)).toBe('BODY');

  // From here on the focus is in the list, and an arrow key moves the focus and the open invoice
  // together.
  await list(scene).locator('[data-row]').first().focus();
  await scene.keyboard.press('ArrowDown');
  await patient(scene, 'Joseph Menon');
  expect(await focused(scene)).toBe('R1-006 Joseph Menon');
});

test('each filter shows how many invoices it would leave', async () => {
  const scene = await open('Enter');
  await scene.getByRole('button', { name: 'More filters' }).click();
  await scene.clock.runFor(200);
  const options = await scene.getByRole('menuitemradio').allInnerTexts();
  // The names and their counts are laid out with line breaks and gaps, so runs of white space are
  // reduced to one space before comparing.
  expect(options.map(text => text.replaceAll(/\s+/g, ' ').trim())).toEqual([
    'To collect 4',
    'Handed over 1',
    'Late 1',
    'For approval 1',
    'Mine 1',
    'Biochemistry 2',
    'Haematology 1',
  ]);
  await scene.getByRole('menuitemradio', { name: 'Haematology' }).click();
  expect(await rows(scene)).toEqual(['R1-011']);
  // Status and department apply together. The only haematology invoice left is in the lab, so
  // "Ready" leaves none, and the text blames the filter because the day does have invoices.
  await scene.getByRole('button', { name: /^Ready/ }).click();
  expect(await list(scene).innerText()).toBe('No invoice fits this filter.');
});

// Neither patient waits for a sample, so the view's own rule would keep them out. Enter lists them
// all the same, and the row has to say why there is nothing to do.
test.each(['Anil Kurian', 'Meenakshi Amma'])(
  'a search in “To collect” says that there is nothing to collect from %s',
  async name => {
    const scene = await open('Collect');
    await search(scene).fill(name);
    await scene.keyboard.press('Enter');
    await list(scene)
      .getByText(/^Nothing to collect/)
      .waitFor({ timeout: 3000 });
  },
);

test('results that were sent back are marked for everybody who enters results, but not for the front desk', async () => {
  const sentBack = (scene: SceneWindow) => list(scene).locator('[data-row]', { hasText: 'Sent back' });
  const bench = await open('Enter');
  await bench.clock.runFor(600);
  await sentBack(bench).waitFor();
  expect(await sentBack(bench).getAttribute('aria-label')).toBe('R1-011 Meenakshi Amma');
  const frontDesk = await open('EnterAtFrontDesk');
  await frontDesk.clock.runFor(600);
  // The initials of the person who works on the invoice are read together with what was sent back.
  await list(frontDesk).getByText('URIC CALC · RM').waitFor();
  // A count of zero proves something only after the wait above. Asked earlier, it would also be
  // zero because the lab's work hadn't arrived yet.
  expect(await sentBack(frontDesk).count()).toBe(0);
});

// The menu is built from the departments of the current work. Without an exception for the chosen
// one, the user would face an empty list and find no option that explains it.
test('a chosen department stays in the menu after its last test is released, until the filter is cleared', async () => {
  const scene = await open('Enter');
  const menu = async () => {
    await scene.getByRole('button', { name: /^More filters/ }).click();
    await scene.clock.runFor(600);
  };
  await menu();
  await scene.getByRole('menuitemradio', { name: 'Haematology' }).click();
  await scene.hold('worklist');
  await scene.finishSync();
  await scene.clock.runFor(600);
  // Only a biochemistry test is left in the answer, so haematology drops to 0 while it is still
  // the chosen filter.
  await scene.answer('worklist', [worklistTest(3, 'Biochemistry')]);
  await list(scene).getByText('No invoice fits this filter.').waitFor();
  await menu();
  expect(await scene.getByRole('menuitemradio', { checked: true }).allInnerTexts()).toEqual([
    expect.stringMatching(/Haematology\s*0$/),
  ]);
  await scene.getByRole('menuitem', { name: 'Clear' }).click();
  await list(scene).getByRole('button', { name: 'R1-011 Meenakshi Amma' }).waitFor();
});

// The two choices belong to different filters, a status and a department. "Clear" has to reset
// both, not just the one chosen last.
test('“Clear” removes all filters that were chosen in the menu', async () => {
  const scene = await open('Enter');
  const choose = async (role: 'menuitemradio' | 'menuitem', name: string) => {
    await scene.getByRole('button', { name: /^More filters/ }).click();
    await scene.clock.runFor(600);
    await scene.getByRole(role, { name }).click();
    await scene.clock.runFor(600);
  };
  await choose('menuitemradio', 'To collect');
  await choose('menuitemradio', 'Haematology');
  await list(scene).getByText('No invoice fits this filter.').waitFor();
  await choose('menuitem', 'Clear');
  expect(await rows(scene)).toContain('R1-011');
  // The exact name matters: a button whose name goes on after "More filters" wouldn't match, so
  // this also checks that no chosen filter is named on it any more.
  expect(await scene.getByRole('button', { name: 'More filters', exact: true }).count()).toBe(1);
});

test('a screen reader also reads a row’s open flags and its values out of range', async () => {
  const scene = await open('Enter');
  await scene.getByRole('button', { name: /^All/ }).click();
  // Reads the description from the browser's accessibility tree, because that is what a screen
  // reader gets. Playwright's text of the row would not show how its parts are joined into a
  // description.
  const heard = async () => {
    const tree = await scene.context().newCDPSession(scene);
    const { nodes } = await tree.send('Accessibility.getFullAXTree');
    return nodes.find(({ name }) => name?.value === 'R1-002 Thomas Kurian')?.description?.value;
  };
  // The flags are read separately from the rows, so the description is polled until they are in
  // it.
  await expect.poll(heard).toBe('1 open flag: Paid more than due · CBC high and low FBS Ready');
});

// Goes through three searches. The first is hidden by the filter "In the lab" and appears under
// "All". The next two are typed before either has an answer, and Enter has to wait for the one
// that matches the box.
test('Enter opens the invoice of the number just typed, not the result of an earlier search', async () => {
  const scene = await open('Enter');
  await patient(scene, 'Lakshmi Iyer');
  await search(scene).fill('R1-001');
  await expect.poll(() => list(scene).innerText()).toBe('No invoice fits this filter.');
  await scene.getByRole('button', { name: /^All/ }).click();
  expect(await rows(scene)).toEqual(['R1-001']);

  await scene.hold('findPatientInvoice');
  await search(scene).fill('R1-01');
  await search(scene).fill('R1-010');
  expect(await list(scene).innerText()).toBe('Looking…');
  await scene.keyboard.press('Enter');
  const find = (number: number) => [{ patientInvoiceId: invoiceLine(number).patientInvoiceId, labBusinessDay: '2026-11-08' }];
  // The earlier search is answered first, with invoice 11. It fits "R1-01" but not "R1-010", so
  // opening it now would show the wrong patient. Only the second answer may open one.
  await scene.answer('findPatientInvoice', find(11));
  await scene.answer('findPatientInvoice', find(10));
  await patient(scene, 'Fathima Beevi');
  // Each text was asked for once. Changing the filter or pressing Enter sent no further request.
  expect((await scene.calls('findPatientInvoice')).flat()).toEqual(['R1-001', 'R1-01', 'R1-010']);

  await search(scene).focus();
  await scene.keyboard.press('Escape');
  // Escape empties the box, and since "All" is still chosen, the whole day with its 11 invoices is
  // back.
  expect([await search(scene).inputValue(), (await rows(scene)).length]).toEqual(['', 11]);
});

// Today's and yesterday's invoice have the same number, so the number alone can't say who is
// meant. The filter first shows only yesterday's, which would look like a single match. Enter must
// therefore list both and ask the user to choose.
test('if yesterday’s invoice with the typed number still waits for results, Enter lists both, even if a filter hid one', async () => {
  const scene = await open('SameNumber');
  await patient(scene, 'Patient 2');
  await search(scene).fill('R1-001');
  await list(scene).getByText('7 Nov · TSH').waitFor();
  expect(await rows(scene)).toEqual(['R1-001']);
  await scene.keyboard.press('Enter');
  await scene.getByText('Press ↑ or ↓ to choose an invoice.').waitFor();
  expect(await rows(scene)).toEqual(['R1-001', 'R1-001']);
  await scene.clock.runFor(600);
  await scene.keyboard.press('ArrowUp');
  await patient(scene, 'Patient 2');
});

// The second invoice waits for its sample, so the filter "In the lab" hides it and the search
// seems to have one match. Opening that one would pass over a patient of the same name.
test('Enter after a name opens nobody if the list hides a match whose sample of yesterday isn’t collected', async () => {
  const scene = await open('Empty');
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  const lines = [
    invoiceLine(1, { tests: [lineTest('TSH', 'collected')] }),
    invoiceLine(2, { tests: [lineTest('TSH')], placedAt: at('10:00', '2026-11-07') }),
  ];
  await scene.answer('workInvoiceList', dayPage(lines));
  await search(scene).fill('patient');
  expect(await rows(scene)).toEqual(['R1-001']);
  await scene.keyboard.press('Enter');
  await scene.getByText('Press ↑ or ↓ to choose an invoice.').waitFor({ timeout: 5000 });
  expect(await rows(scene)).toEqual(['R1-001', 'R1-002']);
});

// The answer names only today's invoice, as if it had been cut off before yesterday's. The second
// row has to come from the unfinished work that is already loaded.
test('Enter also lists yesterday’s invoice with the typed number if the search results were too long to contain it', async () => {
  const scene = await open('SameNumber', { held: ['findPatientInvoice'] });
  await patient(scene, 'Patient 2');
  await search(scene).fill('R1-001');
  await scene.answer('findPatientInvoice', [{ patientInvoiceId: invoiceLine(1).patientInvoiceId, labBusinessDay: '2026-11-08' }]);
  await scene.keyboard.press('Enter');
  await expect.poll(() => rows(scene)).toEqual(['R1-001', 'R1-001']);
});

// A day number and a name are the two kinds of text for which loaded unfinished work is added to
// the answer. Both cases get an answer with a single invoice and still have to list two.
test.each(['R1-001', 'patient'])(
  'a search for “%s” lists yesterday’s invoice even if newer ones fill the results',
  async typed => {
    const scene = await open('SameNumber', { held: ['findPatientInvoice'] });
    await scene.getByRole('button', { name: /^All/ }).click();
    await search(scene).fill(typed);
    await scene.answer('findPatientInvoice', [
      { patientInvoiceId: invoiceLine(1).patientInvoiceId, labBusinessDay: '2026-11-08' },
    ]);
    await expect.poll(() => rows(scene)).toEqual(['R1-001', 'R1-001']);
  },
);

// The search text stays when the day changes, so the rows still come from the search and not from
// the chosen day. The poll makes sure that the other day has really been asked for before the rows
// are read.
test('if another day is chosen after two invoices with the typed number were listed, all search results are shown again', async () => {
  const scene = await open('SameNumber');
  await scene.getByRole('button', { name: /^All/ }).click();
  await search(scene).fill('R1-001');
  await scene.keyboard.press('Enter');
  await scene.getByText('Press ↑ or ↓ to choose an invoice.').waitFor();
  await scene.getByRole('button', { name: 'Previous day' }).click();
  await expect.poll(async () => (await scene.calls('workInvoiceList')).some(([day]) => day === '2026-11-07')).toBe(true);
  expect(await rows(scene)).toEqual(['R1-001', 'R1-001']);
});

// The text has 101 characters and must reach the api whole. A shortened text could match invoices
// that the user didn't ask for.
test('a search that is too long is refused, not cut short', async () => {
  const scene = await open('Enter', { held: ['findPatientInvoice'] });
  await search(scene).fill('7'.repeat(101));
  await scene.refuse('findPatientInvoice', 'INVALID_REQUEST');
  await scene.getByText('That was not accepted. Check what you entered and try again.').waitFor();
  expect((await scene.calls('findPatientInvoice'))[0]?.[0]).toHaveLength(101);
});

// The first link leads to an invoice that the starting filter hides, so the status filter is
// cleared and "All" is pressed. The second leads to another day, which the day field has to show
// afterwards.
test('a linked test opens its invoice, even if a filter hides it or it is on another day', async () => {
  const scene = await open('Linked');
  await patient(scene, 'Sheela George');
  expect(await scene.getByRole('button', { name: /^All/ }).getAttribute('aria-pressed')).toBe('true');

  const elsewhere = await open('LinkedElsewhere');
  await patient(elsewhere, 'Patient 60');
  expect(await elsewhere.getByLabel('Day', { exact: true }).inputValue()).toBe('2026-11-02');
});

// The first visit starts at the linked test, with its button for submitting. After a look at
// another invoice, the same invoice opens as a whole, recognizable by its tabs.
test('a link opens the result entry of its test once, and a later visit shows the whole invoice', async () => {
  const scene = await open('LinkedToEnter');
  await scene.getByRole('button', { name: 'Submit complete tests' }).waitFor();
  await scene.getByRole('button', { name: 'R1-003 Lakshmi Iyer' }).click();
  await patient(scene, 'Lakshmi Iyer');
  await scene.getByRole('button', { name: 'R1-041 Rajan Nambiar' }).click();
  await patient(scene, 'Rajan Nambiar');
  await scene.getByRole('tab', { name: 'Results over time' }).waitFor();
});

// The collection view of another day holds nothing, yet the invoice that is open must not
// disappear. Its new name and its released test arrive through a second reading.
test('the open invoice stays open and up to date after it has left the list', async () => {
  const scene = await open('Collect');
  await patient(scene, 'Devi');
  await scene.hold('workInvoiceList');
  await scene.getByRole('button', { name: 'Previous day' }).click();
  await scene.answer('workInvoiceList', dayPage([], '2026-11-07'));
  expect(await list(scene).innerText()).toBe('No sample is waiting to be collected.');
  const released = invoiceLine(5, { tests: [lineTest('URE', 'released')] });
  await scene.answer('workInvoiceList', dayPage([{ ...released, patient: { ...released.patient, name: 'Devi Nair' } }]));
  await patient(scene, 'Devi Nair');
  // The last two calls show how this works: one reads the chosen day, the other reads the open
  // invoice by its id on its own day.
  expect((await scene.calls('workInvoiceList')).slice(-2)).toEqual([['2026-11-07'], ['2026-11-08', [released.patientInvoiceId]]]);
});

// Emptying a search leaves the focus in the search box, and Enter then has to return to the open
// patient. Where it lands depends on whether samples are missing: on the row, or on the
// collection.
test('after the search is emptied, Enter leads back to the open patient, even if the list no longer has them', async () => {
  const scene = await open('Collect');
  // A search is begun and given up, then Enter is pressed. The steps are the same each time, so
  // only the expected place differs.
  async function leadBack(to: string) {
    await search(scene).fill('x');
    await scene.keyboard.press('Escape');
    await scene.keyboard.press('Enter');
    await scene.clock.runFor(1);
    await expect.poll(() => focused(scene)).toBe(to);
  }
  // This patient needs nothing done, so the focus goes to the row.
  await list(scene).getByRole('button', { name: 'R1-009 Suresh Pillai' }).click();
  await leadBack('R1-009 Suresh Pillai');
  await list(scene).getByRole('button', { name: 'R1-007 Zara Varma' }).click();
  await leadBack('Collect samples for R1-007');
  await scene.hold('workInvoiceList');
  await scene.getByRole('button', { name: 'Previous day' }).click();
  await scene.answer('workInvoiceList', dayPage([invoiceLine(1, { tests: [lineTest('HB')] })], '2026-11-07'));
  // The list now shows an invoice of the other day only. Enter must not take that row just because
  // it is the only one.
  expect(await rows(scene)).toEqual(['R1-001']);
  await leadBack('Collect samples for R1-007');
});

// Result entry remembers where the user was. Enter first returns to the row and only a further
// Enter goes to a value, so whatever is typed in between can't end up in a field.
test('after an abandoned search Enter leads to the open patient’s row, and from there to the next empty value', async () => {
  const scene = await open('ToCount');
  const value = (name: string) => scene.getByRole('textbox', { name, exact: true });
  // Gives up a search and presses Enter once. One key per step with a pause between them is how a
  // user would do it, and the focus has to end on the row.
  async function leadBack() {
    await search(scene).click();
    for (const key of ['z', 'Escape', 'Enter']) {
      await scene.keyboard.press(key);
      await scene.clock.runFor(200);
    }
    expect(await focused(scene)).toBe('R1-002 Patient 2');
  }
  /** Types a value while the focus is on the row. The value and the next key are ignored, and a notice says so. */
  async function typeInVain(typed: string, next: string) {
    await lookUp(scene);
    await scene.keyboard.type(typed);
    await scene.keyboard.press(next);
    await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
    await scene.keyboard.press('Escape');
    await lookUp(scene);
  }
  await list(scene).getByRole('button', { name: 'R1-002' }).click();
  await typeInVain('Nil', 'Enter');
  await scene.keyboard.press('Enter');
  await value('Red cells').fill('4.5');
  // Covers numbers and words, and the three keys with which a user may finish a value. Space is
  // among them because it also presses a focused button.
  for (const [typed, next] of [
    ['46', 'Enter'],
    ['46', 'Tab'],
    ['Nil', 'Enter'],
    ['Pale', 'Space'],
  ] as const) {
    await leadBack();
    await typeInVain(typed, next);
  }
  await scene.keyboard.press('Enter');
  // Haemoglobin comes before the value typed last, so the focus doesn't go back to it although it is empty.
  expect(await focused(scene)).toBe('Packed cell volume');

  // Haemoglobin is still empty and comes earlier. Enter nevertheless leads to the field that was
  // filled last, and the empty one has to stay empty.
  await value('Red cell distribution width').fill('13');
  await leadBack();
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  expect([await focused(scene), await value('Haemoglobin').inputValue()]).toEqual(['Red cell distribution width', '']);
});

// The arrow keys count from the open patient, not from the top of the list. If that patient has no
// row, there is no place to count from, and the focus stays in the search box.
test('after the search is emptied, arrow keys go on from the open patient, and do nothing if the list no longer has them', async () => {
  const scene = await open('Enter');
  await list(scene).getByRole('button', { name: 'R1-006 Joseph Menon' }).click();
  async function arrowFrom(typed: string) {
    await search(scene).fill(typed);
    await scene.keyboard.press('ArrowDown');
    return focused(scene);
  }
  // Something has to be in the box first, because the test is about a search that was emptied.
  await search(scene).fill('R1');
  expect(await arrowFrom('')).toBe('R1-007 Zara Varma');
  // The filter "Ready" takes the open patient out of the list, so the same arrow key now leads
  // nowhere.
  await scene.getByRole('button', { name: /^Ready/ }).click();
  expect(await arrowFrom('')).toBe('Search invoices');
  // Shows that the box still takes text after the arrow key without effect.
  await scene.keyboard.type('Devi');
  expect(await search(scene).inputValue()).toBe('Devi');
  // The arrow key had no effect. An Enter meant for the next patient must not open the current one.
  await arrowFrom('');
  await scene.keyboard.press('Enter');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
});

// The last row has no next one, so the arrow has no effect. Enter after Tab is then aimed at the
// button that has the focus, and must work without the notice, unlike an Enter pressed in the
// search box.
test('after an arrow in the search that leads nowhere, Tab and Enter choose a filter', async () => {
  const scene = await open('Enter');
  await list(scene).locator('[data-row]').last().click();
  await search(scene).focus();
  for (const key of ['ArrowDown', 'Tab', 'Enter']) await scene.keyboard.press(key);
  expect(await scene.locator('button:focus').getAttribute('aria-pressed')).toBe('true');
  expect(await scene.getByText('Your last keys or clicks may not have been used.').count()).toBe(0);
});

// The columns are the words for the title, the scene, the row to open, the keys that start the
// entry, the keys that cause the saving, and the keys that give up the search before the name is
// typed.
test.each([
  ['a value is', 'Enter', 'R1-005', ['Enter'], ['9', '0', 'Enter'], ['p', 'Escape', 'Escape']],
  ['samples are', 'Collect', 'R1-005', [], ['Enter'], []],
  ['a run is', 'Run', 'URIC', [], ['9', '0', 'Escape'], []],
])('a name typed into the search while %s still being saved stays whole', async (_, screen, row, opens, work, givenUp) => {
  const scene = await openScene(`laboratory/by-heart/${screen}`, CLOCK);
  const type = async (...keys: string[]) => {
    for (const key of keys) {
      await scene.keyboard.press(key);
      await scene.clock.runFor(200);
    }
  };
  await scene.getByRole('button', { name: row }).click();
  await lookUp(scene);
  await type(...opens);
  // With 500 ms for a response and 200 ms between keys, saving ends while the user is already
  // typing elsewhere. If the screen moved the focus at that moment, the rest of the name would go
  // to another place.
  await scene.answerLate(500);
  await type(...work);
  await scene.getByRole('searchbox').first().click();
  // Spreading the string gives one key per letter, so each letter can be lost on its own and the
  // check below would notice.
  await type(...givenUp, ...'patient');
  expect(await scene.getByRole('searchbox').first().inputValue()).toBe('patient');
});

// The letter shows that the user believed to be in a text box, so the Enter right after it isn't a
// decision to collect. Once Esc has closed the notice, Enter works as usual again.
test('Enter right after a letter that has no use opens nothing and brings the notice, which Esc ends', async () => {
  const scene = await open('Collect');
  await list(scene).getByRole('button', { name: 'R1-005 Devi' }).focus();
  for (const key of ['a', 'Enter']) await scene.keyboard.press(key);
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect(await focused(scene)).toBe('R1-005 Devi');
  for (const key of ['Escape', 'Enter']) await scene.keyboard.press(key);
  await expect.poll(() => focused(scene)).toBe('Collect samples for R1-005');
});

// The keys come 600 ms apart, so this must not depend on fast typing. It is checked in two lists,
// because the list by test has the same rule as the list by patient.
test.each([
  ['worklist/Enter', 'R1-006 Joseph Menon'],
  ['by-run/Waiting', 'FBS Glucose, fasting'],
])('%s: Enter after a word that was typed slowly on a row opens nothing', async (address, name) => {
  const scene = await openScene(`laboratory/${address}`, CLOCK);
  await scene.getByRole('button', { name }).focus();
  for (const key of ['n', 'i', 'l', 'Enter']) {
    await scene.keyboard.press(key);
    await scene.clock.runFor(600);
  }
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect(await focused(scene)).toBe(name);
});

// The samples of the open patient are collected by someone else, and one other patient is left in
// the list. Each Enter here could be meant for the first patient, so none of them may open or
// collect for the second.
test('if the open patient has left the list, Enter stays in the search, and right after Esc it opens no other patient', async () => {
  const scene = await open('SamplesOnly');
  await list(scene).getByRole('button', { name: 'R1-005 Devi' }).click();
  await scene.getByRole('button', { name: /^Collect 2 samples/ }).waitFor();
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  // Both samples are now collected, which takes the invoice out of a view that holds only waiting
  // ones.
  const taken = invoiceLine(5, { tests: [lineTest('URE', 'collected'), lineTest('FBS', 'collected')] });
  await scene.answer('workInvoiceList', dayPage([taken, invoiceLine(4, { tests: [lineTest('CBC')] })]));
  await scene.keyboard.press('Escape');
  await search(scene).fill('x');
  await scene.keyboard.press('Escape');
  for (let press = 0; press < 3; press++) {
    await scene.keyboard.press('Enter');
    await lookUp(scene);
  }
  // Three presses are tried because a user who sees no effect presses again. The focus hasn't
  // moved, and nothing was recorded.
  expect([await focused(scene), await scene.calls('collect')]).toEqual(['Search invoices', []]);
  await scene.keyboard.press('Escape');
  // The second time, Esc closes the notice and is then pressed once more, on the row.
  for (const keys of [['Enter'], ['Escape', 'Escape', 'Enter']]) {
    for (const key of keys) {
      await scene.keyboard.press(key);
      await lookUp(scene);
    }
    await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
    // The focus may go to the remaining row, as long as the notice stands between the user's Enter
    // and that patient.
    expect(await focused(scene)).toMatch(/^R1-004/);
  }
});

// Folding hides the open patient's row, so Esc can't return to it. The two places are the ones
// from which Esc is pressed: the group's heading and the open record.
test.each(['heading', 'record'])(
  'after the open patient’s group was folded and Esc pressed on its %s, Enter collects nobody’s samples',
  async place => {
    const scene = await open('Enter');
    await scene.getByRole('group', { name: 'Status' }).locator('[aria-pressed=true]').click();
    await list(scene).getByRole('button', { name: 'R1-006 Joseph Menon' }).click();
    await lookUp(scene);
    await list(scene).getByRole('button', { name: 'In the lab' }).click();
    if (place === 'record') await scene.getByRole('region', { name: 'Detail' }).getByRole('button').first().focus();
    // Enter is pressed twice, so that the second one, too, is shown to collect nothing.
    for (const key of ['Escape', 'Enter', 'Enter']) {
      await lookUp(scene);
      await scene.keyboard.press(key);
    }
    await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
    expect(await scene.calls('collect')).toEqual([]);
  },
);

// The search matches three patients, and the filter hides all of them. After the first Enter they
// are listed, but Enter says nothing about which one is meant, so only an arrow key may open one.
test('if Enter has listed several patients whom a filter had hidden, Enter again opens none of them', async () => {
  const scene = await open('Enter');
  await search(scene).fill('th');
  await scene.clock.runFor(1000);
  expect(await rows(scene)).toEqual([]);
  // The texts only say why a user might press again. Each round must leave the same three rows
  // with none marked as current.
  for (const _ of ['the first Enter', 'out of habit', 'after a while']) {
    await scene.keyboard.press('Enter');
    await scene.clock.runFor(1000);
    expect(await rows(scene)).toEqual(['R1-010', 'R1-004', 'R1-002']);
    expect(await list(scene).locator('[aria-current]').count()).toBe(0);
  }
  await scene.keyboard.press('ArrowDown');
  await patient(scene, 'Fathima Beevi');
});

// The keys alternate between giving up and going on, as a hurried user might press them. At the
// end the patient who was searched for must still be open.
test('after a new search has hidden the open patient, Esc and Enter open no other patient', async () => {
  const scene = await open('Enter');
  await search(scene).fill('R1-005');
  // The filter "In the lab" hides this patient once the number is gone.
  for (const key of ['Enter', 'search', 'Escape', 'Enter', 'Escape', 'Enter', 'Enter']) {
    // The word stands for a click into the search box and isn't a key, so it is handled apart.
    if (key === 'search') await search(scene).click();
    else await scene.keyboard.press(key);
    await lookUp(scene);
  }
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  await patient(scene, 'Devi');
});

// The row vanishes because handed-over invoices start folded. The arrow key has to go on from
// where the row used to be, although the focus is in the record when it is pressed.
test('after the report of the open patient was handed over, ↓ leads on, although their row is now in a folded group', async () => {
  const scene = await open('ToCount');
  await scene.getByRole('button', { name: /^All/ }).click();
  await list(scene).getByRole('button', { name: 'R1-001' }).click();
  // The group is folded and unfolded again, which must not matter later.
  for (let press = 0; press < 2; press++) {
    await lookUp(scene);
    await list(scene).getByRole('button', { name: 'In the lab' }).click();
  }
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  // `as const` keeps the stage as the literal that the type of an invoice line asks for, instead
  // of any string.
  const handedOver = { ...invoiceLine(1, { tests: [lineTest('CBC', 'released')] }), stage: 'handed-over' } as const;
  await scene.answer('workInvoiceList', dayPage([handedOver, invoiceLine(2, { tests: [lineTest('CBC', 'collected')] })]));
  await scene.getByRole('region', { name: 'Detail' }).getByRole('button', { name: /CBC/ }).focus();
  // The clock moves on well past the answer before the rows are read, so the list has settled and
  // shows only the remaining invoice.
  await scene.clock.runFor(5500);
  expect(await rows(scene)).toEqual(['R1-002']);
  await scene.keyboard.press('ArrowDown');
  expect(await focused(scene)).toMatch(/^R1-002/);
});

// The focus is on a patient whose samples are then collected by someone else. If it jumped to the
// neighbouring row, the user's next Enter would collect for the wrong person.
test('after a colleague has collected the samples of the focused patient, Enter collects no other patient’s', async () => {
  const scene = await open('Collect');
  await list(scene).getByRole('button', { name: 'R1-005 Devi' }).focus();
  await scene.keyboard.press('ArrowDown');
  await patient(scene, 'Muhammed Ashraf');
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  // Of the three invoices only the fourth is collected, so the other two are there to be collected
  // by mistake.
  const lines = [4, 5, 7].map(one => invoiceLine(one, { tests: [lineTest('FBS', one === 4 ? 'collected' : 'waiting')] }));
  await scene.answer('workInvoiceList', dayPage(lines));
  // The row keeps the focus although its invoice no longer waits for a sample, which gives the
  // following Enters a harmless target.
  expect(await list(scene).locator('[data-row]:focus').getAttribute('aria-label')).toMatch(/^R1-004/);
  for (let press = 0; press < 3; press++) {
    await scene.keyboard.press('Enter');
    await lookUp(scene);
  }
  await patient(scene, 'Patient 4');
  expect(await scene.calls('collect')).toEqual([]);
});

// Here the change hits the next patient and not the open one. The user presses ↓ expecting that
// patient, but would land on the one after, so the Enters that follow must do nothing.
test.each([
  ['↓', ['ArrowDown']],
  ['↓, Esc', ['ArrowDown', 'Escape']],
])('after a colleague has collected the next patient’s samples, %s and Enter collect nobody’s', async (_, keys) => {
  const scene = await open('Collect');
  await list(scene).getByRole('button', { name: 'R1-005 Devi' }).click();
  await lookUp(scene);
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  const lines = [4, 5, 7].map(one => invoiceLine(one, { tests: [lineTest('FBS', one === 4 ? 'collected' : 'waiting')] }));
  await scene.answer('workInvoiceList', dayPage(lines));
  for (const key of [...keys, 'Enter', 'Enter']) {
    await scene.keyboard.press(key);
    await scene.clock.runFor(400);
  }
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect(await scene.calls('collect')).toEqual([]);
});

// Answers take 300 ms and the keys come 50 ms apart, so Esc is pressed while the search is still
// open. The user may think the found patient was opened, and would then move on from the wrong
// row.
test.each([
  ['Esc', ['Escape']],
  ['Esc pressed twice', ['Escape', 'Escape']],
])(
  'after %s ended a search before Enter could open the found patient, ↑ and Enter collect nobody’s samples',
  async (_, givenUp) => {
    const scene = await openScene('laboratory/by-heart/Collect', CLOCK);
    await list(scene).getByRole('button', { name: 'R1-005' }).click();
    await lookUp(scene);
    await scene.answerLate(300);
    await search(scene).click();
    for (const key of ['4', 'Enter', ...givenUp]) {
      await scene.keyboard.press(key);
      await scene.clock.runFor(50);
    }
    for (const key of ['ArrowUp', 'Enter', 'Enter']) {
      await scene.keyboard.press(key);
      await lookUp(scene);
    }
    await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
    expect(await scene.calls('collect')).toEqual([]);
  },
);

// In the first case the search finds nobody, in the second a single patient. Either way the user
// could be mistaken about who is open, so two more Enters after the next key must collect nothing.
test.each([
  ['a search that found nobody, Esc', 'zzq', 0, 'Escape'],
  ['a search that found only one patient, ↓', '4', 1, 'ArrowDown'],
])('after %s and Enter collect nobody’s samples', async (_, typed, found, next) => {
  const scene = await openScene('laboratory/by-heart/Collect', CLOCK);
  await list(scene).getByRole('button', { name: 'R1-002' }).click();
  await lookUp(scene);
  await search(scene).fill(typed);
  // Waits for the search to have its expected number of rows, so that Enter meets a finished
  // search and not one that is still looking.
  await expect.poll(async () => (await rows(scene)).length).toBe(found);
  for (const key of ['Enter', next, 'Enter', 'Enter']) {
    await scene.keyboard.press(key);
    await lookUp(scene);
  }
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect(await scene.calls('collect')).toEqual([]);
});

// The focus is checked twice, once before and once after the list is read again. A reload that
// takes the patient out of "To collect" could otherwise move the focus to the next row unnoticed.
test('after Enter has collected a patient’s samples in “To collect”, the patient’s row gets the focus and keeps it', async () => {
  const scene = await openScene('laboratory/by-heart/Collect', CLOCK);
  await scene.answerLate(600);
  await list(scene).getByRole('button', { name: 'R1-002' }).click();
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  // The samples are saved, but the list isn't reloaded yet.
  await scene.clock.runFor(700);
  expect(await focused(scene)).toBe('R1-002 Patient 2');
  await scene.clock.runFor(2000);
  expect(await focused(scene)).toBe('R1-002 Patient 2');
});

// The counterpart to the tests that expect the notice: at an ordinary pace, with half a second
// between keys, it must not get in the way. Moving up and down between two patients is part of the
// sequence.
test('collecting the samples of one patient after the other shows no notice', async () => {
  const scene = await openScene('laboratory/by-heart/Collect', CLOCK);
  await scene.answerLate(200);
  await list(scene).getByRole('button', { name: 'R1-001' }).click();
  await lookUp(scene);
  for (const key of 'Enter ArrowDown Enter Enter ArrowDown Enter Enter ArrowUp ArrowDown ArrowDown Enter'.split(' ')) {
    await scene.keyboard.press(key);
    await scene.clock.runFor(500);
    // The key is compared along with the count only so that a failure names the key that brought
    // up the notice.
    expect([key, await scene.getByText('Your last keys or clicks may not have been used.').count()]).toEqual([key, 0]);
  }
  expect(await scene.calls('collect')).toHaveLength(3);
});

// The two sugar samples belong to one invoice but are taken at different times. The first Enter
// records only those due now, and four more must not add the later one.
test('Enter collects the sugar before food, and the one after food only once the patient is opened again', async () => {
  const scene = await openScene('laboratory/by-heart/CollectSugarTwice', CLOCK);
  // Presses Enter with a pause after each and returns the tests of all collections so far, not
  // just of the latest. That is why the last check repeats the first collection.
  const enter = async (times: number) => {
    for (let press = 0; press < times; press++) {
      await scene.keyboard.press('Enter');
      await scene.clock.runFor(1500);
    }
    return (await scene.calls('collect')).map(([labTestIds]) => labTestIds);
  };
  await list(scene).getByRole('button', { name: 'R1-001' }).click();
  await lookUp(scene);
  const first = [['1 FBS', '1 URIC']];
  expect(await enter(1)).toEqual(first);
  expect(await enter(4)).toEqual(first);
  // Two hours pass before the patient is opened again, this time by typing the number into the
  // search.
  await scene.clock.runFor('02:00:00');
  await list(scene).getByRole('button', { name: 'R1-002' }).click();
  await lookUp(scene);
  await search(scene).click();
  for (const key of 'R1-001') await scene.keyboard.press(key);
  await scene.clock.runFor(1500);
  expect(await enter(2)).toEqual([...first, ['1 PPBS']]);
});

// A rejected sample has to be taken anew, but the user's hand may still be on Enter from the
// collection before. Nothing is ticked after the rejection, so Enter can only bring up the request
// to tick a test.
test('after a sample was rejected, Enter records neither its replacement nor the samples that are still missing', async () => {
  const scene = await openScene('laboratory/by-heart/CollectSugarTwice', CLOCK);
  await list(scene).getByRole('button', { name: 'R1-001' }).click();
  const press = async (...keys: string[]) => {
    for (const key of keys) {
      await lookUp(scene);
      await scene.keyboard.press(key);
    }
  };
  await press('Enter');
  await lookUp(scene);
  await scene.getByRole('button', { name: 'More for the Serum sample' }).click();
  await scene.getByRole('menuitem', { name: 'Reject or undo a sample…' }).click();
  await scene.getByText('No sample ticked').waitFor();
  await scene.getByRole('button', { name: 'Reject URIC' }).click();
  await press('Enter', 'Enter');
  await scene.getByText('Tick at least one test to collect.').waitFor();
  await press('Escape', 'Enter', 'Enter', 'Enter');
  // Up to here only the collection before the rejection has been recorded, in spite of the many
  // Enters.
  expect(await scene.calls('collect')).toHaveLength(1);
  await scene.getByRole('button', { name: 'Collect samples' }).click();
  await press('Enter');
  // The click on "Collect samples" is the deliberate step. The Enter after it then records the
  // rejected test together with the one still missing.
  expect((await scene.calls('collect')).slice(1)).toEqual([[['1 PPBS', '1 URIC'], idOf(2), expect.any(String)]]);
});

// The same tests run with immediate, short and long delays, because a key can arrive before,
// during or after the saving, and the outcome must not differ.
describe.each([0, 200, 700])('collecting samples by fast typing, with responses %i ms late', lateMs => {
  /** Opens the samples of the first patient. */
  async function openFirst() {
    const scene = await open('Collect');
    await scene.answerLate(lateMs);
    await list(scene).locator('[data-row]').first().focus();
    await scene.keyboard.press('Enter');
    return scene;
  }
  // Presses a key and then lets a chosen time pass, which makes the typing speed part of each
  // test.
  const press = async (scene: SceneWindow, key: string, restMs: number) => {
    await scene.keyboard.press(key);
    await scene.clock.runFor(restMs);
  };
  const notice = (scene: SceneWindow) => scene.getByText('Your last keys or clicks may not have been used.');
  const collected = async (scene: SceneWindow) => (await scene.calls('collect')).map(([tests]) => tests);

  // The second Enter comes 150 ms after the first, too soon to be taken as meant for the samples.
  // Without the notice, ↓ would then leave a patient whose samples the user believes to be
  // recorded.
  test('after an Enter that came too soon, a notice keeps the patient from being skipped', async () => {
    const scene = await openFirst();
    await scene.clock.runFor(150);
    await press(scene, 'Enter', 600);
    await press(scene, 'ArrowDown', 400);
    await notice(scene).waitFor();
    await press(scene, 'Escape', 400);
    await press(scene, 'Enter', lateMs);
    // The later Enter has collected for the first patient, so ↓ had not moved on.
    expect(await collected(scene)).toEqual([['5 URE waiting', '5 FBS waiting']]);
  });

  // The keys come 5 ms apart, as a barcode scanner sends them, and end with Enter. That Enter
  // belongs to the number and must not confirm the samples of the patient who happens to be open.
  test('the scanned number of another patient records nothing if no text box has the focus', async () => {
    const scene = await openFirst();
    await lookUp(scene);
    for (const key of [...'R1-007', 'Enter']) await press(scene, key, 5);
    await notice(scene).waitFor();
    expect(await collected(scene)).toEqual([]);
  });
});

// Both samples are still waiting in the answer, so only the cancellation can be the reason that
// the collection closes. The button had the user's attention until then, and when it is gone the
// focus must not be lost.
test('when an invoice is cancelled, the collection of its samples closes and the list gets the focus', async () => {
  const scene = await open('Collect');
  await list(scene).getByRole('button', { name: 'R1-005 Devi' }).click();
  const collect = scene.getByRole('button', { name: /^Collect 2 samples/ });
  await collect.waitFor();
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  const line = invoiceLine(5, { tests: [lineTest('URE'), lineTest('FBS')], cancelled: true });
  await scene.answer('workInvoiceList', dayPage([line, invoiceLine(4, { tests: [lineTest('CBC')] })]));
  await collect.waitFor({ state: 'detached' });
  await scene.getByRole('complementary', { name: 'Invoice status' }).getByText('Cancelled').waitFor();
  await expect.poll(() => list(scene).locator(':focus').count()).toBe(1);
});

/**
 * In progress with values already entered, in contrast to the collected test in the table below,
 * which is still empty.
 */
const FILLED = lineTest('FBS', 'in-progress', { filled: true });
const URINE = lineTest('URE', 'waiting', { sampleType: 'Urine' });
// What counts is whether a collected test still needs values. A urine sample that is missing must
// not draw the user away from result entry, wherever it stands in the list.
test.each([
  ['result entry, if a collected test is still empty', [FILLED, URINE, lineTest('PPBS', 'collected')], 'Enter results'],
  ['result entry, even if a missing sample is listed first', [URINE, FILLED, lineTest('PPBS', 'collected')], 'Enter results'],
  ['the values entered so far, if only a sample is missing', [FILLED, URINE], 'Continue'],
])('Enter on a half-entered patient leads to %s', async (_, tests, next) => {
  const scene = await open('Empty');
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  await scene.answer('workInvoiceList', dayPage([invoiceLine(1, { tests })]));
  await scene.getByRole('button', { name: /^All/ }).click();
  await list(scene).locator('[data-row]').focus();
  await scene.keyboard.press('Enter');
  await scene.clock.runFor(100);
  // Checks the text and not the label, because the buttons meant here are told apart by what is
  // written on them.
  expect(await scene.evaluate(() => document.activeElement?.textContent)).toBe(next);
});

// The blood test takes three different ways to `submitted`, and the urine sample is missing
// throughout. In the end nothing is left to enter, so Enter belongs on the row and not on the
// button for the missing sample.
test.each([
  ['the user has collected the first one there', 'waiting'],
  ['the user has entered the results of the others', 'collected'],
  ['there was nothing to enter', 'submitted'],
] as const)('Enter in “Enter results” leads to no missing sample if %s', async (_, stage) => {
  const scene = await open('Empty');
  // Answers with the blood test at the given stage and the urine sample unchanged, so the steps
  // differ in one thing only.
  const answer = (stage: LabTestStage) => {
    const tests = [lineTest('CBC', stage, { sampleType: 'EDTA blood' }), URINE];
    return scene.answer('workInvoiceList', dayPage([invoiceLine(1, { tests })]));
  };
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  await answer(stage);
  await scene.getByRole('button', { name: /^All/ }).click();
  await list(scene).locator('[data-row]').focus();
  await scene.keyboard.press('Enter');
  await lookUp(scene);
  // Only this case collects within the screen. It has to show that having just collected one
  // sample doesn't lead Enter on to the next.
  if (stage === 'waiting') {
    await scene.getByRole('button', { name: 'Collect EDTA blood' }).click();
    await answer('collected');
    await lookUp(scene);
  }
  await scene.finishSync();
  await answer('submitted');
  await scene.clock.runFor(100);
  expect(await focused(scene)).toBe('R1-001 Patient 1');
});

// In this view a sample is recorded only on purpose. Three Enters leave no call, and the click at
// the end proves that the button itself works.
test('Enter in “Enter results” never records a sample, but a click does', async () => {
  const scene = await open('Empty');
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  await scene.answer('workInvoiceList', dayPage([invoiceLine(1, { tests: [URINE] })]));
  await scene.getByRole('button', { name: /^All/ }).click();
  await list(scene).locator('[data-row]').focus();
  for (let press = 0; press < 3; press++) {
    await scene.keyboard.press('Enter');
    await lookUp(scene);
  }
  expect(await scene.calls('collect')).toEqual([]);
  await scene.getByRole('button', { name: 'Collect Urine' }).click();
  await expect.poll(() => scene.calls('collect')).toHaveLength(1);
});

// Each sync asks for a new reading. While one is pending, further ones must be merged, or slow
// answers would pile up behind fast typing.
test('values typed faster than the lab’s work can be read do not queue up readings', async () => {
  const scene = await open('Enter');
  await scene.hold('worklist', 'listFlags');
  const asked = async () => [(await scene.calls('worklist')).length, (await scene.calls('listFlags')).length];
  // The counts are taken after the hold and before the syncs, so the readings from opening the
  // screen aren't included.
  const [tests = 0, flags = 0] = await asked();
  for (let round = 0; round < 3; round++) await scene.finishSync();
  await scene.clock.runFor(1000);
  // Three syncs have led to one more reading of each kind.
  expect(await asked()).toEqual([tests + 1, flags + 1]);
});

// A refusal is shown as an alert until a later reading succeeds. The second refusal comes after
// rows have been read, and these must stay, because old rows are more useful than an empty list.
test('a refused reading is reported, and the rows read before stay', async () => {
  const scene = await open('Refused');
  expect(await scene.getByRole('alert').innerText()).toBe('You don’t have permission to do that. Ask your administrator.');
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  await scene.answer('workInvoiceList', dayPage([invoiceLine(1, { tests: [lineTest('HB', 'collected')] })]));
  expect([await scene.getByRole('alert').count(), await rows(scene)]).toEqual([0, ['R1-041', 'R1-001']]);
  // The list is read again by itself after a minute.
  await scene.clock.runFor(60_000);
  await scene.refuse('workInvoiceList', 'NOT_LOGGED_IN');
  expect([await scene.getByRole('alert').innerText(), (await rows(scene)).length]).toEqual([
    'That login has ended. Start again.',
    2,
  ]);
  // The last three reports follow the course of the test: a problem, a reading that worked, and a
  // problem again.
  expect((await scene.calls('reportReadProblem')).flat().slice(-3)).toEqual([true, false, true]);
});

// Leaving an invoice with a new value saves it first. While that save is pending the user changes
// their mind, so the first choice must be dropped, and the value must not be saved twice.
test('if several invoices are chosen while values are being saved, the last one opens', async () => {
  const scene = await open('Enter');
  await list(scene).getByRole('button', { name: 'R1-011 Meenakshi Amma' }).click();
  await scene.getByRole('button', { name: 'Enter results' }).last().click();
  await scene.getByRole('textbox', { name: 'URIC' }).fill('7.2');
  await scene.hold('save');
  await list(scene).getByRole('button', { name: 'R1-006 Joseph Menon' }).click();
  await list(scene).getByRole('button', { name: 'R1-003 Lakshmi Iyer' }).click();
  expect(await scene.calls('save')).toHaveLength(1);
  await scene.answer('save', step('LabTestResultsSaved', '12:30'));
  await patient(scene, 'Lakshmi Iyer');
  // Once the other invoice is open, the last report must not say that there is still a draft.
  expect((await scene.calls('reportDraft')).at(-1)).not.toEqual([true]);
});

// Submitting the last test makes the screen want to move by itself. The invoice chosen within
// those 300 ms must win, and the submission must still go through once.
test('an invoice chosen while the last test of another one is being submitted opens', async () => {
  const scene = await openScene('laboratory/by-heart/Enter');
  await list(scene).getByRole('button', { name: 'R1-005' }).click();
  await scene.getByRole('button', { name: 'Enter results' }).last().click();
  await scene.getByRole('textbox', { name: 'Glucose' }).fill('92');
  await scene.answerLate(300);
  await scene.keyboard.press('Control+Enter');
  await list(scene).getByRole('button', { name: 'R1-002' }).click();
  await patient(scene, 'Patient 2');
  expect(await scene.calls('submit')).toHaveLength(1);
});

// The answer about the print is asked for after the user has already chosen another invoice.
// Leaving needs a second, separate choice, and a double click is too easily made by accident to
// count as one.
test('an invoice stays open until the user says whether its report printed, even after a double click elsewhere', async () => {
  const scene = await open('Enter', { held: ['printReport'] });
  await scene.getByRole('button', { name: /^All/ }).click();
  const row = (name: string) => list(scene).getByRole('button', { name });
  await row('R1-002 Thomas Kurian').click();
  await scene.getByRole('button', { name: 'P Print report' }).click();
  await row('R1-003 Lakshmi Iyer').click();
  // The report was only opened for printing, so whether it printed has to come from the user. The
  // id links the answer to this print.
  await scene.answer('printReport', { outcome: 'opened', opened: { confirmId: 'print' } });
  await scene.getByRole('dialog', { name: 'Did it print?' }).waitFor();
  await scene.getByText('The answer to “Did it print?” is not saved. Choose that invoice again to leave without it.').waitFor();
  await row('R1-003 Lakshmi Iyer').dblclick();
  await patient(scene, 'Thomas Kurian');
  await scene.keyboard.press('Escape');
  await scene.keyboard.press('y');
  // The question was still open after the double click, so the answer reaches the right print.
  expect(await scene.calls('confirmPrinted')).toEqual([[{ confirmId: 'print' }]]);
});

// "7..2" isn't a number and can't be saved on leaving, so the user is warned once. The warning
// names the way out, and a repeated Enter on the same search result has to count as choosing it
// again.
test('after the warning about an unsaved value, a second Enter in the search opens the found invoice without saving it', async () => {
  const scene = await open('Enter');
  await list(scene).getByRole('button', { name: 'R1-011 Meenakshi Amma' }).click();
  await scene.getByRole('button', { name: 'Enter results' }).last().click();
  await scene.getByRole('textbox', { name: 'URIC' }).fill('7..2');
  await search(scene).fill('Joseph');
  await scene.clock.runFor(500);
  await scene.keyboard.press('Enter');
  await scene.getByText('Choose that invoice again to leave without it.').waitFor();
  // A second passes between the warning and the next Enter, so that the key is a reply to the
  // warning and not a repetition of the first.
  await scene.clock.runFor(1000);
  await scene.keyboard.press('Enter');
  await patient(scene, 'Joseph Menon');
});

// The arrow key is remembered while the request is pending. After a refusal it is dropped, because
// the user has to see the message on the patient it belongs to. When the same keys end in success,
// the next patient opens.
test('an arrow key pressed while a sample is being recorded opens the next patient, unless the recording is refused', async () => {
  const scene = await open('Enter', { held: ['collect'] });
  await scene.getByRole('button', { name: /^All/ }).click();
  await list(scene).getByRole('button', { name: 'R1-005 Devi' }).click();
  const collect = scene
    .getByRole('region', { name: 'Detail' })
    .getByRole('button', { name: /^Collect/ })
    .first();
  await collect.focus();
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('ArrowDown');
  await scene.refuse('collect', 'ALREADY_COLLECTED');
  await scene.getByText('One of those tests was collected already.').waitFor();
  await patient(scene, 'Devi');

  await scene.keyboard.press('Escape');
  await collect.focus();
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('ArrowDown');
  await scene.answer('collect', []);
  await patient(scene, 'Muhammed Ashraf Kunjumon Thekkeveettil Abdurahiman');
});

// The arrow key waits for the recording only for a limited time. After three seconds the user is
// asked, so that a slow connection neither blocks the list nor loses the sample silently.
test('if recording a sample takes over three seconds, an arrow key opens the next patient after a question', async () => {
  const scene = await open('Collect', { held: ['collect'] });
  const [, next] = await rows(scene);
  await list(scene).locator('[data-row]').first().click();
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('ArrowDown');
  await scene.clock.runFor(3000);
  await scene.getByRole('dialog', { name: 'Leave before it is saved?' }).getByRole('button', { name: 'Leave' }).click();
  await scene.getByRole('region', { name: `Collect samples for ${next}` }).waitFor();
  // The space after the number makes sure that the whole number matches, and not just the
  // beginning of a longer one.
  expect(await focused(scene)).toMatch(`${next} `);
});

// After the move the next patient's collection has to be ready for the keyboard. The list of calls
// shows that each patient's samples were recorded, in the order of the rows.
test('after an arrow key pressed while samples are being recorded, Enter collects the next patient’s samples', async () => {
  const scene = await open('Collect', { held: ['collect'] });
  const [first, next] = (await rows(scene)).slice(0, 2);
  await list(scene).locator('[data-row]').first().click();
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('ArrowDown');
  await scene.answer('collect', []);
  await scene.getByRole('region', { name: `Collect samples for ${next}` }).waitFor();
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  const collected = (await scene.calls('collect')).map(([labTestIds]) => String(labTestIds).split(' ')[0]);
  // Brings both sides to the same form. A row number such as "R1-005" becomes "5", and the ids of
  // the collected tests begin with that number too.
  expect(collected).toEqual([first, next].map(number => String(Number(number?.slice(3)))));
});

// When a recording ends, the screen normally moves the focus. It must not do so if the user has
// meanwhile opened a menu or started typing outside the worklist.
test('while samples are being recorded, the user can open a menu or type elsewhere, and the focus stays there', async () => {
  const scene = await openScene('start/CollectorAtWork', CLOCK);
  await scene.getByRole('button', { name: 'Bench', exact: true }).click();
  await scene.getByRole('button', { name: 'To collect', exact: true }).click();
  await scene.hold('collect');
  // The place also gives the expected number of calls, so this has to be used for row 0 first and
  // then for row 1.
  async function collect(place: number) {
    await list(scene).locator('[data-row]').nth(place).click();
    await lookUp(scene);
    await scene.keyboard.press('Enter');
    await expect.poll(() => scene.calls('collect')).toHaveLength(place + 1);
  }
  async function answer() {
    await scene.answer('collect', []);
    await scene.getByText(/ collected\.$/).waitFor();
  }
  await collect(0);
  await scene.locator('[aria-haspopup=menu][title="Meera Chirakkal"]').click();
  await answer();
  // The menu is still open after the answer, which means that the focus wasn't pulled away from
  // it.
  await scene.getByRole('menuitem', { name: 'Log out' }).waitFor();
  await scene.keyboard.press('Escape');
  await collect(1);
  await typeElsewhere(scene);
  await answer();
  expect(await focused(scene)).toBe('Elsewhere');
});
