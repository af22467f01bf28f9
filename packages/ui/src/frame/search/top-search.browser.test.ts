/*
 * Drives the search box of the whole window by keyboard and mouse, and checks what is listed,
 * highlighted and opened. In many tests the patient and invoice calls are held: nothing comes back
 * until the test answers, so it can press keys before, between or after the answers. Time is moved
 * by hand as well, usually by the 200 ms that typing must pause before records are searched. What
 * was opened is read from the text “Opened with” on the page. The expected texts depend on the
 * fixed records below and on the clock set in `open`, so changing either changes the expectations.
 */
import type { PatientInvoiceLine } from '@orvane/application';
import { expect, test } from 'vitest';
import { compose } from '../../../../ui-kit/test/kit.ts';
import { earlierInvoice } from '../../../page/made-up-counter.ts';
import { idOf, listedPatient } from '../../../page/made-up-lab.ts';
import { lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * Patients made by `listedPatient` share the phone number 98470 12345, whatever their name.
 * Several tests need this, because two such patients then both match the typed digits “98470”.
 */
const ASHA = listedPatient(1, 'Asha Pillai');
/**
 * Has neither a patient name nor a patient id, so it is listed as an invoice of a patient who
 * isn't on this computer. 04:30 UTC is shown as 10:00 am, and 35,000 paise as ₹350.
 */
const INVOICE = {
  patientInvoice: { id: 'invoice', number: 'R1-081126-1432-007', placedAt: '2026-11-08T04:30:00.000Z' },
  state: { cancelled: false, clientPays: false, refundDuePaise: 0, balanceDuePaise: 35_000, discountStatus: 'none' },
  patientName: null,
} as PatientInvoiceLine;

/**
 * Opens the window with both record searches held and the search box focused. A test that uses it
 * has to answer both calls itself, or the search stays unfinished. The day is fixed because
 * invoices count as today's or as earlier ones relative to it.
 */
const open = async () => {
  const scene = await openScene('frame/shell/Manager', {
    held: ['listPatients', 'listPatientInvoices'],
    clockAt: '2026-11-08T04:30:00Z',
  });
  await scene.keyboard.press('Control+K');
  return scene;
};
/**
 * Doesn't wait for results: it returns an empty list if none are shown. So first wait for
 * something visible if the results may still be on their way.
 */
const lines = (scene: SceneWindow) => scene.getByRole('option').evaluateAll(options => options.map(option => option.ariaLabel));
/**
 * Waits until a result is selected, and fails if more than one is.
 */
const highlighted = (scene: SceneWindow) => scene.getByRole('option', { selected: true }).getAttribute('aria-label');

test('searching by keyboard finds pages at once and patients later, and Enter opens the highlighted result', async () => {
  const scene = await open();
  // One character is below `MIN_CHARACTERS`, so only the application's own pages are found.
  await scene.keyboard.type('p');
  expect(await lines(scene)).toContain('Patients · Front desk');
  await scene.keyboard.type('atients');
  // The pause is 200 ms, so nothing may be sent after 199 ms. The one millisecond that follows
  // completes it.
  await scene.clock.runFor(199);
  expect(await scene.calls('listPatients')).toEqual([]);
  await scene.clock.runFor(1);
  // Six patients are listed, and 94 more are requested only for comparing names: 100 − 6 = 94.
  expect(await scene.calls('listPatients')).toEqual([[{ search: 'patients', limit: 6, extra: 94 }]]);
  await scene.answer('listPatients', [ASHA]);
  await scene.answer('listPatientInvoices', [INVOICE]);
  expect(await lines(scene)).toEqual([
    'Asha Pillai · F 34 · 98470 12345',
    'R1-081126-1432-007 · A patient not on this computer · 8 Nov 2026, 10:00 am · ₹350 due',
    'Patients · Front desk',
  ]);
  // The page was highlighted before the records arrived above it, and its name equals the typed
  // text. So the highlight stays on it instead of jumping to the new first result.
  expect(await highlighted(scene)).toBe('Patients · Front desk');
  for (const key of ['ArrowDown', 'ArrowUp', 'ArrowUp', 'ArrowUp']) await scene.keyboard.press(key);
  expect(await highlighted(scene)).toBe('Asha Pillai · F 34 · 98470 12345');
  await scene.keyboard.press('Enter');
  expect(await scene.getByText('Opened with').innerText()).toContain('"name":"Asha Pillai"');
  expect(await scene.getByRole('combobox').inputValue()).toBe('');
  // Tab goes to the first field of the opened page only if the focus has left the search box.
  await scene.keyboard.press('Tab');
  expect(await scene.getByLabel('Note in Patients').evaluate(field => field === document.activeElement)).toBe(true);
});

test.each([
  ['before the search is sent', 0],
  ['before it is answered', 200],
])('↓ and Enter pressed %s open the second patient with the same phone number', async (_, ms) => {
  const scene = await open();
  await scene.keyboard.type('9847012345');
  await scene.clock.runFor(ms);
  await scene.keyboard.press('ArrowDown');
  await scene.keyboard.press('Enter');
  // Completes the pause in both cases: 0 + 200 ms, or 200 + 0 ms. The keys were pressed before any
  // patient was listed, so they must be remembered and applied to the results: ↓ moves from the
  // first patient to the second.
  await scene.clock.runFor(200 - ms);
  await scene.answer('listPatientInvoices', []);
  await scene.answer('listPatients', [ASHA, listedPatient(2, 'Binu Pillai')]);
  expect(await scene.getByText('Opened with').innerText()).toContain('"name":"Binu Pillai"');
});

test.each([
  ['before the search is answered', 0],
  ['after it', 200],
])('Enter after a phone number that two patients use, pressed %s, opens nobody until ↑ or ↓ is pressed', async (_, ms) => {
  const scene = await open();
  await scene.keyboard.type('98470');
  // Here `ms` only selects whether Enter comes before the search or after its answers. It is
  // pressed once in either case.
  if (ms === 0) await scene.keyboard.press('Enter');
  await scene.clock.runFor(200);
  await scene.answer('listPatientInvoices', []);
  await scene.answer('listPatients', [ASHA, listedPatient(2, 'Binu Pillai')]);
  await scene.getByText('Several patients match “98470”. Press ↑ or ↓ to choose one.').waitFor();
  if (ms > 0) await scene.keyboard.press('Enter');
  expect(await scene.getByText('Opened with').count()).toBe(0);
  // Ends on Asha, the first result, but counts as a deliberate choice. So the explanation
  // disappears, and the same Enter that did nothing before now opens her.
  await scene.keyboard.press('ArrowUp');
  expect(await scene.getByText('Several patients').count()).toBe(0);
  await scene.keyboard.press('Enter');
  expect(await scene.getByText('Opened with').innerText()).toContain('"name":"Asha Pillai"');
});

const DEEPA = listedPatient(1, 'Deepa Nair');
const SAME_NAME = 'Several patients are called “Deepa Nair”';
/** So many other patients match that the results leave out the last one. */
const OTHERS = [2, 3, 4, 5, 6].map(number => listedPatient(number, `Deepa ${number}`));

// Names count as the same despite a title, capital letters or a double space. In the last case,
// Deepa Nair and five others fill the six places, so the second Deepa Nair is the seventh match
// and isn't listed. She is known only from the extra patients requested for comparison, and the
// text has to say that the list is incomplete.
test.each([
  ['deepa', [DEEPA, listedPatient(2, 'Mrs. Deepa  Nair')], `${SAME_NAME}. Press ↑ or ↓ to choose one.`],
  ['deepa nair', [DEEPA, listedPatient(2, 'DEEPA NAIR')], `${SAME_NAME}. Press ↑ or ↓ to choose one.`],
  [
    'deepa',
    [DEEPA, ...OTHERS, listedPatient(7, 'Deepa Nair')],
    `${SAME_NAME}, and not all are in this list. Type more, or press ↑ or ↓ to choose one.`,
  ],
])(
  'Enter after “%s” opens nobody if several patients have the same name, and the next keys are ignored (case %#)',
  async (typed, found, text) => {
    // Enter may come before the search or after its results. Both orders must end in the same
    // state, so each one gets a new window.
    for (const isEarly of [false, true]) {
      const scene = await open();
      await scene.keyboard.type(typed);
      if (isEarly) await scene.keyboard.press('Enter');
      await scene.clock.runFor(200);
      await scene.answer('listPatientInvoices', []);
      await scene.answer('listPatients', found);
      await scene.getByText(text).waitFor();
      // In the early case, Enter has been pressed already. The letter and the next Enter stand for
      // a user who types on without looking: the letter must not change the search text, and Enter
      // must not open the first patient.
      for (const key of isEarly ? ['p', 'Enter'] : ['Enter', 'p', 'Enter']) await scene.keyboard.press(key);
      await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
      expect([await openedWith(scene), await scene.getByRole('combobox').inputValue()]).toEqual([[], typed]);
      // Keys are ignored for a moment after Enter has opened nobody. Without this second, the keys
      // below would be ignored too.
      await scene.clock.runFor(1000);
      for (const key of ['Escape', 'ArrowUp', 'Enter']) await scene.keyboard.press(key);
      expect(await openedWith(scene)).toEqual([expect.stringContaining(DEEPA.id)]);
    }
  },
);

test('a patient whose name nobody shares opens by Enter, although others have similar names or are left out', async () => {
  const scene = await open();
  await scene.keyboard.type('deepa');
  await scene.clock.runFor(200);
  await scene.answer('listPatientInvoices', []);
  // “Deepa Nair K” contains the name of the first patient but isn't equal to it. She is the
  // seventh match and so isn't listed, which brings the text about missing matches, but doesn't
  // stop Enter.
  await scene.answer('listPatients', [DEEPA, ...OTHERS, listedPatient(7, 'Deepa Nair K')]);
  await scene.getByText('These are not all matches. Type the phone number or whole name to find others.').waitFor();
  expect(await scene.getByRole('option').count()).toBe(6);
  await scene.keyboard.press('Enter');
  expect(await openedWith(scene)).toEqual([expect.stringContaining(DEEPA.id)]);
});

/**
 * Belongs to a listed patient, unlike `INVOICE`. The text about missing invoices depends on this:
 * if all listed invoices are of listed patients, it points to the patient, because typing more of
 * the name couldn't find older ones.
 */
const OF_ASHA = { ...INVOICE, patientInvoice: { ...INVOICE.patientInvoice, patientId: ASHA.id } };

// Six invoices fit into the results, so nothing is missing and no text is expected. With seven,
// one is left out.
test.each([
  ['asha pillai', [ASHA], Array(6).fill(OF_ASHA), null],
  ['asha pillai', [ASHA], Array(7).fill(OF_ASHA), 'These are the newest invoices. Open the patient to see others.'],
  // These digits are in the patient's phone, and in the numbers of other patients' invoices.
  ['1432', [ASHA], Array(7).fill(INVOICE), 'Not all matches. Type more to find older ones.'],
])('for “%s”, a text says which invoices the results leave out (case %#)', async (typed, patients, invoices, text) => {
  const scene = await open();
  await scene.keyboard.insertText(typed);
  await scene.clock.runFor(200);
  await scene.answer('listPatients', patients);
  await scene.answer('listPatientInvoices', invoices);
  await scene.getByRole('option').first().waitFor();
  // The pattern matches both possible texts, so the wrong one fails the test as well. It is read
  // without waiting, which is why the first result is awaited above.
  expect(await scene.getByText(/Not all|not all|newest/).allInnerTexts()).toEqual(text === null ? [] : [text]);
});

test('a second after Enter chose none of two patients with the same phone, the user can type the rest of the number', async () => {
  const scene = await open();
  await scene.keyboard.type('98470');
  await scene.clock.runFor(200);
  await scene.answer('listPatientInvoices', []);
  await scene.answer('listPatients', [ASHA, listedPatient(2, 'Binu Pillai')]);
  await scene.getByText('Several patients match “98470”. Press ↑ or ↓ to choose one.').waitFor();
  await scene.keyboard.press('Enter');
  // Without this second, the digits would still be ignored like other keys right after an Enter
  // that opened nobody.
  await scene.clock.runFor(1000);
  await scene.keyboard.type('123');
  expect(await scene.getByRole('combobox').inputValue()).toBe('98470123');
});

// An earlier invoice stops Enter only if it is both unpaid and recent. Of the three, only the one
// of 7 November with 5,000 paise due is both. The one of 31 October is unpaid too, but eight days
// old.
test.each([
  ['of yesterday still has to be paid', '2026-11-07', 5_000, 0],
  ['of yesterday is paid', '2026-11-07', 0, 1],
  ['still has to be paid, but is older than a week', '2026-10-31', 5_000, 1],
])(
  'Enter after a day number opens today’s invoice unless an earlier one may be meant: one %s',
  async (_, day, duePaise, opened) => {
    const scene = await open();
    await scene.keyboard.type('r1-7');
    await scene.clock.runFor(200);
    await scene.answer('listPatientInvoices', [earlierInvoice(7, { day: '2026-11-08' }), earlierInvoice(7, { day, duePaise })]);
    await scene.answer('listPatients', []);
    await scene.getByRole('option').first().waitFor();
    await scene.keyboard.press('Enter');
    expect(await scene.getByText('Opened with').count()).toBe(opened);
    // Exactly one of the two happens: either the invoice opens, or the explanation is shown.
    expect(await scene.getByText(/^An earlier day has an invoice with this number too/).count()).toBe(1 - opened);
  },
);

test.each([
  ['the digits are only a part of another invoice’s date', 8],
  ['another computer’s invoice of today has the number too', 7],
])('Enter after a day number without its code opens nothing if %s', async (_, number) => {
  const scene = await open();
  await scene.keyboard.type('07');
  await scene.clock.runFor(200);
  // Gets its own patient and, below, its own id, because the expected text speaks of several
  // patients.
  const other = earlierInvoice(number, { day: '2026-11-08', patientId: idOf(502) });
  const { patientInvoice } = other;
  // The other invoice is listed first, so Enter would open that one. With number 8, it matches
  // “07” only by other digits of its number, so the invoice with day number 7 isn't the first
  // result. With number 7, two invoices of the same day have the typed number. In both cases the
  // number doesn't settle which one is meant.
  await scene.answer('listPatientInvoices', [
    { ...other, patientName: 'Devi', patientInvoice: { ...patientInvoice, id: idOf(699), number: `R2-081126-0700-00${number}` } },
    earlierInvoice(7, { day: '2026-11-08' }),
  ]);
  await scene.answer('listPatients', []);
  await scene.getByText('Several patients match “07”. Press ↑ or ↓ to choose one.').waitFor();
  await scene.keyboard.press('Enter');
  expect(await scene.getByText('Opened with').count()).toBe(0);
});

test('Esc keeps the typed text and returns the focus to the field that had it before', async () => {
  const scene = await open();
  await scene.keyboard.press('Escape');
  await scene.getByLabel('Note in Overview').focus();
  await scene.keyboard.press('Control+K');
  await scene.keyboard.type('g');
  await scene.keyboard.press('Escape');
  expect([await scene.getByRole('combobox').inputValue(), await lines(scene)]).toEqual(['g', []]);
  await scene.keyboard.type('tea');
  expect(await scene.getByLabel('Note in Overview').inputValue()).toBe('tea');
  await scene.keyboard.press('Control+K');
  // Replaces the “g” that Esc had left in the box. The search finds a page, and opening it would
  // leave the typed note.
  await scene.keyboard.type('gst');
  await scene.keyboard.press('Enter');
  await scene.getByRole('dialog', { name: 'Leave this screen?' }).waitFor();
  await lookUp(scene);
  // Answers the question by staying on the page. The focus must then return to the note and not to
  // the search box, so that the next text is added after “tea”.
  await scene.keyboard.press('Enter');
  await scene.keyboard.type(' for two');
  expect(await scene.getByLabel('Note in Overview').inputValue()).toBe('tea for two');
  // The box is entered by mouse this time. Esc has to find the way back to the note here too, not
  // only after Ctrl+K.
  await scene.getByRole('combobox').click();
  await scene.keyboard.press('Escape');
  await scene.keyboard.type('!');
  expect(await scene.getByLabel('Note in Overview').inputValue()).toBe('tea for two!');
});

test.each([
  ['found nobody', ['listPatients', 'listPatientInvoices'] as const],
  ['is still running', []],
])('after Enter and Esc in a search that %s, the next keys change nothing on the page', async (_, answered) => {
  const scene = await open();
  await scene.keyboard.press('Escape');
  await scene.getByLabel('Note in Overview').focus();
  await scene.keyboard.press('Control+K');
  await scene.keyboard.type('anu5');
  await scene.keyboard.press('Enter');
  await scene.clock.runFor(200);
  for (const name of answered) await scene.answer(name, []);
  // Esc returns the focus to the note, so the “p” would be typed there. The user may have meant it
  // for the record that Enter should have opened.
  for (const key of ['Escape', 'p', 'Enter']) await scene.keyboard.press(key);
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect(await scene.getByLabel('Note in Overview').inputValue()).toBe('');
});

test('after Enter has opened none of several patients with the same name, the keys after Esc change nothing on the page', async () => {
  const scene = await open();
  await scene.keyboard.press('Escape');
  await scene.getByLabel('Note in Overview').focus();
  await scene.keyboard.press('Control+K');
  await scene.keyboard.type('deepa');
  await scene.clock.runFor(200);
  await scene.answer('listPatientInvoices', []);
  await scene.answer('listPatients', [DEEPA, listedPatient(2, 'Deepa Nair')]);
  await scene.keyboard.press('Enter');
  // Longer than the second after which keys work again inside the search box. Leaving the box with
  // Esc must still protect the page, however long the explanation has been shown.
  await scene.clock.runFor(1500);
  for (const key of ['Escape', 'p']) await scene.keyboard.press(key);
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect(await scene.getByLabel('Note in Overview').inputValue()).toBe('');
});

test('after a search that found nobody, Esc and the next keys bring the notice only if Enter was pressed', async () => {
  const scene = await open();
  await scene.keyboard.press('Escape');
  const note = scene.getByLabel('Note in Overview');
  await note.focus();
  // Text typed after Ctrl+K replaces the text of the previous search. Otherwise the second call
  // would wait for “binu” while the box contains “anupbinu”.
  async function search(text: string) {
    await scene.keyboard.press('Control+K');
    await scene.keyboard.type(text);
    await scene.clock.runFor(200);
    await scene.answer('listPatientInvoices', []);
    await scene.answer('listPatients', []);
    await scene.getByText(`Nothing matches “${text}”.`).waitFor();
  }
  await search('anup');
  // No Enter was pressed, so the user expects nothing to open, and the keys after Esc belong to
  // the note.
  for (const key of ['Escape', '5', '.', '2']) await scene.keyboard.press(key);
  expect(await note.inputValue()).toBe('5.2');
  // Enter found nobody, and the user then types another name. So they have seen it, and the next keys work.
  await scene.keyboard.press('Control+K');
  await scene.keyboard.press('Enter');
  await search('binu');
  for (const key of ['Escape', '5']) await scene.keyboard.press(key);
  expect(await note.inputValue()).toBe('5.25');
  await search('celin');
  // Esc follows Enter directly this time, with no new text between them. So the 5 is ignored, and
  // the note stays at 5.25.
  for (const key of ['Enter', 'Escape', '5']) await scene.keyboard.press(key);
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect(await note.inputValue()).toBe('5.25');
});

test('after a page is opened from the search, the focus is on that page', async () => {
  const scene = await openScene('frame/shell/Manager');
  // Puts the focus on a menu button first. Esc would return to it, but opening a page must not.
  await scene.getByRole('button', { name: 'Bench' }).click();
  await scene.keyboard.press('Control+K');
  await scene.keyboard.type('gst');
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('Tab');
  await scene.keyboard.type('tea');
  expect(await scene.getByLabel('Note in Charges and payment').inputValue()).toBe('tea');
});

test.each([
  ['home', 'Overview · Home'],
  ['packages', 'Packages · Setup'],
  ['roles', 'Roles · Setup'],
  ['Computers', 'Computers · Setup'],
  ['day book', 'Day book · Finance'],
])(
  'typing "%s" highlights the page with exactly that name, even if other pages matched the first letters',
  async (typed, name) => {
    // Typing goes letter by letter, so other pages are highlighted on the way. The highlight has
    // to move again once the whole name is typed.
    const scene = await openScene('frame/shell/Manager');
    await scene.keyboard.press('Control+K');
    await scene.keyboard.type(typed);
    expect([await highlighted(scene), (await lines(scene))[0]]).toEqual([name, name]);
    await scene.keyboard.press('ArrowDown');
    await scene.keyboard.press('ArrowUp');
    expect(await highlighted(scene)).toBe(name);
  },
);

test('the patient with exactly the typed name is highlighted, even if another one matched the first letters', async () => {
  const scene = await open();
  // The answers list Anupama first both times. After “an” neither name is equal to the text, but
  // after “anu” one is, so the highlight must go to the second patient. The order stays as
  // answered, which is why ↑ then reaches Anupama.
  const people = [listedPatient(1, 'Anu'), listedPatient(2, 'Anupama')];
  for (const [typed, found] of [
    ['an', people.toReversed()],
    ['u', people.toReversed()],
  ] as const) {
    await scene.keyboard.type(typed);
    await scene.clock.runFor(200);
    await scene.answer('listPatients', [...found]);
    await scene.answer('listPatientInvoices', []);
  }
  expect(await highlighted(scene)).toMatch(/^Anu ·/);
  await scene.keyboard.press('ArrowUp');
  expect(await highlighted(scene)).toMatch(/^Anupama ·/);
});

test('Enter pressed before the search has finished opens the patient with exactly that name, not a page that contains the text', async () => {
  const scene = await open();
  await scene.keyboard.type('anu');
  // While the search is running, a page is the only result. Enter must wait for the patients
  // instead of opening this page.
  expect(await highlighted(scene)).toBe('Lab settings · Setup');
  await scene.keyboard.press('Enter');
  await scene.clock.runFor(200);
  await scene.answer('listPatientInvoices', []);
  await scene.answer('listPatients', [listedPatient(1, 'Anu')]);
  expect(await scene.getByText('Opened with').innerText()).toContain('"name":"Anu"');
});

test.each([
  ['a letter', 'x'],
  ['Tab', 'Tab'],
  ['an arrow', 'ArrowDown'],
])('after Enter has been pressed during a search, %s has no effect', async (_, key) => {
  const scene = await open();
  await scene.keyboard.press('Escape');
  await scene.getByLabel('Note in Overview').focus();
  await scene.keyboard.press('Control+K');
  await scene.keyboard.type('anu');
  // Only the first Enter counts. The other keys reach neither the search, the highlight nor the
  // note, and the notice tells the user so.
  for (const pressed of ['Enter', key, '5', 'Enter']) await scene.keyboard.press(pressed);
  await scene.clock.runFor(200);
  await scene.answer('listPatientInvoices', []);
  await scene.answer('listPatients', [listedPatient(1, 'Anu')]);
  expect(await scene.getByText('Opened with').innerText()).toContain('"name":"Anu"');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
});

test('the warning about ignored keys covers no button of Home in a narrow window', async () => {
  const scene = await openScene('frame/shell/Manager', {
    held: ['listPatients', 'listPatientInvoices'],
    viewport: { width: 1024, height: 768 },
  });
  await scene.keyboard.press('Control+K');
  await scene.keyboard.type('overvi');
  // The “x” comes while Enter still waits for the answers, so it is ignored and brings the notice.
  for (const key of ['Enter', 'x']) await scene.keyboard.press(key);
  await scene.answer('listPatientInvoices', []);
  await scene.answer('listPatients', []);
  const notice = await scene.getByRole('alert').boundingBox();
  // In this window, the buttons of Home begin 456 pixels from the left. The top bar is 52 pixels high.
  expect((notice?.x ?? 0) + (notice?.width ?? 0)).toBeLessThan(456);
  expect((notice?.y ?? 0) + (notice?.height ?? 0)).toBeLessThan(52);
});

test('the menu covers no search results if the search box has a line of its own', async () => {
  const scene = await openScene('frame/shell/Manager', { viewport: { width: 800, height: 768 } });
  await scene.getByRole('button', { name: 'Finance' }).click();
  await scene.keyboard.press('Control+K');
  await scene.keyboard.type('cash');
  const menu = await scene.getByRole('navigation', { name: 'Areas' }).boundingBox();
  const results = await scene.getByRole('listbox').boundingBox();
  // The menu's width is used as its right edge, which holds while the menu begins at the left side
  // of the window.
  expect(results?.x).toBeGreaterThan(menu?.width ?? 0);
});

test('Esc cancels an Enter that was pressed during a search', async () => {
  const scene = await open();
  await scene.keyboard.type('anu');
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('Escape');
  await scene.clock.runFor(200);
  await scene.answer('listPatientInvoices', []);
  await scene.answer('listPatients', [listedPatient(1, 'Anu')]);
  expect(await scene.getByText('Opened with').count()).toBe(0);
  // Cancelling must leave nothing behind: a new search takes its first letter at once, and the
  // late answers have opened nobody.
  await scene.keyboard.press('Control+K');
  await scene.keyboard.type('x');
  expect(await scene.getByRole('combobox').inputValue()).toBe('x');
});

test('arrow keys only count for the text that was typed when they were pressed', async () => {
  const scene = await openScene('frame/shell/Manager');
  await scene.keyboard.press('Control+K');
  await scene.keyboard.type('packages');
  const named = await highlighted(scene);
  await scene.keyboard.press('ArrowDown');
  // Deleting and retyping the last letter gives the same text again, “packages”. The earlier ↓
  // must not be applied to it, so the highlight is back where it was before.
  await scene.keyboard.press('Backspace');
  await scene.keyboard.type('s');
  expect(await highlighted(scene)).toBe(named);
});

test('the Enter that ends a word in an input method editor opens nothing', async () => {
  const scene = await open();
  await compose(scene, 'patients');
  // If this Enter opened the highlighted page, the box would be empty afterwards, as it is after
  // any result has been opened.
  await scene.keyboard.press('Enter');
  expect([await scene.getByRole('combobox').inputValue(), await highlighted(scene)]).toEqual([
    'patients',
    'Patients · Front desk',
  ]);
});

test('a very long pasted text is shortened to the length that the search accepts', async () => {
  const scene = await open();
  await scene.keyboard.insertText('x'.repeat(700));
  await scene.clock.runFor(200);
  expect(await scene.calls('listPatients')).toEqual([[{ search: 'x'.repeat(200), limit: 6, extra: 94 }]]);
});

test('the response for an earlier text is ignored, and a failed search shows an error', async () => {
  const scene = await open();
  await scene.keyboard.type('98470 1');
  await scene.clock.runFor(200);
  await scene.keyboard.type('2');
  await scene.clock.runFor(200);
  // The space is left out of a phone number, so “98470 1” is sent as 984701. The second pause
  // sends a second request while the first is still unanswered.
  expect(await scene.calls('listPatients')).toEqual([
    [{ search: '984701', limit: 6, extra: 94 }],
    [{ search: '9847012', limit: 6, extra: 94 }],
  ]);
  // Answers the request for 984701. The box already contains another digit, so Asha must not be
  // listed.
  await scene.answer('listPatients', [ASHA]);
  await scene.answer('listPatientInvoices', []);
  expect(await lines(scene)).toEqual([]);
  await scene.answer('listPatientInvoices', []);
  await scene.refuse('listPatients', 'INTERNAL');
  await scene.getByText('The search could not be read. Try again.').waitFor();
  // A changed text starts a new search, which must replace the error of the failed one.
  await scene.keyboard.type('x');
  await scene.clock.runFor(200);
  await scene.answer('listPatientInvoices', []);
  await scene.answer('listPatients', []);
  await scene.getByText('Nothing matches “98470 12x”.').waitFor();
});

test('a user who may only print reports can search for patients, but not for invoices', async () => {
  const scene = await openScene('frame/shell/Printer');
  await scene.keyboard.press('Control+K');
  expect(await scene.getByRole('combobox').getAttribute('placeholder')).toBe('Ctrl+K  Search patients or screens');
  await scene.keyboard.type('asha');
  // Nothing is held in this scene, so the search finishes by itself. Waiting for its result makes
  // the next check meaningful: by then, a call for invoices would have been made.
  await scene.getByText('Nothing matches “asha”.').waitFor();
  expect(await scene.calls('listPatientInvoices')).toEqual([]);
});

/** Clicks on the position of a button of the page, even if something covers it. */
async function clickPage(scene: SceneWindow) {
  // A click on the button itself would wait until nothing covers it. The mouse is used instead, 8
  // pixels inside the corner, so that the click hits whatever lies on top there.
  const { x = 0, y = 0 } = (await scene.getByRole('button', { name: 'Open an invoice' }).boundingBox()) ?? {};
  await scene.mouse.click(x + 8, y + 8);
}
/**
 * Returns an empty list at once if nothing was opened. Tests further up can use it because they
 * run only after the whole module has been loaded.
 */
const openedWith = (scene: SceneWindow) => scene.getByText('Opened with').allInnerTexts();

test('while the search is running after Enter, a click on the page brings the notice, and the searched record opens', async () => {
  const scene = await open();
  await scene.keyboard.type('asha pillai');
  await scene.keyboard.press('Enter');
  // Shows that a waiting Enter doesn't expire: after 1.5 seconds, the click is still held back and
  // the later answer still opens the patient.
  await scene.clock.runFor(1500);
  await clickPage(scene);
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect(await openedWith(scene)).toEqual([]);
  await scene.answer('listPatients', [ASHA]);
  await scene.answer('listPatientInvoices', []);
  expect(await openedWith(scene)).toEqual([expect.stringContaining('"name":"Asha Pillai"')]);
});

// One text is long enough for a record search that finds nobody. The other has a single character,
// so no records are searched at all.
test.each(['asha pillai', '8'])(
  'after “%s” and Enter have opened nobody, the first click on the page only closes the search, however late it comes',
  async typed => {
    const scene = await openScene('frame/shell/Manager', { clockAt: '2026-11-08T04:30:00Z' });
    await scene.keyboard.press('Control+K');
    await scene.keyboard.type(typed);
    await scene.clock.runFor(1000);
    await scene.keyboard.press('Enter');
    await scene.clock.runFor(5000);
    await clickPage(scene);
    expect(await openedWith(scene)).toEqual([]);
    // The first click has closed the search. A second later, the same click must reach the button
    // and open one invoice.
    await scene.clock.runFor(1000);
    await clickPage(scene);
    expect(await openedWith(scene)).toHaveLength(1);
  },
);

test('if old finished invoices were removed from this computer, the results say since which day it has all invoices', async () => {
  const scene = await open();
  // Is looked up again at each use, so it can be created before the text exists.
  const since = scene.getByText('This computer has all invoices since 8 May.');
  await scene.hold('completeFrom');
  const search = async (typed: string, invoices: PatientInvoiceLine[]) => {
    await scene.getByRole('combobox').fill(typed);
    await scene.clock.runFor(200);
    await scene.answer('listPatients', []);
    await scene.answer('listPatientInvoices', invoices);
    await scene.answer('completeFrom', '2026-05-08');
  };
  await search('r1-7', [INVOICE]);
  await since.waitFor();
  // The number contains the date 1 March, which is before 8 May. So the invoice may have existed
  // and been removed, and the text has to say more than that nothing matches.
  await search('r1-010326-0900-007', []);
  await scene.getByText(/^Nothing matches “r1-010326-0900-007”. This computer has all invoices since 8 May.$/).waitFor();
  // Only a page is found, so the user was probably not looking for an invoice, and the day isn't
  // mentioned. The page is awaited first, because the count below is taken without waiting.
  await search('patients', []);
  await scene.getByRole('option', { name: 'Patients · Front desk' }).waitFor();
  expect(await since.count()).toBe(0);
});
