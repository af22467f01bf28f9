// Types results in the real window, and compares each with what this computer's database then holds.
import { beforeAll, expect, it } from 'vitest';
import { typeOn } from '../../packages/ui/test/type-on.ts';
import { DEMO_PASSWORD } from '../lab-server/src/demo/index.ts';
import { startApplication } from './application.ts';
import { type AtWork, ask, lookUp, openAtWork, refreshList } from './at-work.ts';
import { type Billed, type Desk, openDesk, staff } from './desk.ts';

/**
 * Drives one application window, which all tests share, while a desk on another computer bills
 * patients and syncs them to it. A test usually calls `bring`, opens a run or an invoice, types,
 * and then reads the values back from the database with `held` or `ask`, not from the screen.
 * Tests run in order and leave their patients behind, so each brings patients with names of its
 * own. When the application restarts, the fields of `work` are replaced in place, and the helpers,
 * which read `work` at each call, use the new window.
 */
const PATIENTS = ['Asha', 'Baiju', 'Celin', 'Dinu', 'Elsy', 'Fathima', 'Gopan', 'Haritha', 'Ittoop', 'Jaseena'];

let work: AtWork;
let desk: Desk;
beforeAll(async () => {
  work = await openAtWork('faiz');
  desk = await openDesk(work);
  // Vitest calls a function returned from `beforeAll` after the last test of the file.
  return () => desk.close();
});

/** Bills these tests for each patient, collects the samples, and syncs everything to the window's computer. */
async function bring(names: readonly string[], ...codes: string[]): Promise<Billed[]> {
  const billed: Billed[] = [];
  // Bills in turn, not at once, so the invoices are created in the order of `names`. Tests that go
  // down a run with Enter expect its rows in this order.
  for (const name of names) billed.push(await desk.bill(name, { codes }));
  await desk.share();
  return billed;
}

/**
 * Returns only when the table of the run is in the window, so callers can use its cells at once.
 */
async function openRun(code: string) {
  const { page } = work;
  await page.getByRole('button', { name: 'Bench' }).click();
  await page.getByRole('button', { name: 'By run' }).click();
  await page.getByRole('list', { name: 'Runs' }).getByRole('button', { name: code }).click();
  await page.getByRole('table', { name: `${code} run` }).waitFor();
}

/** The tests of a run by patient, as this computer's database holds them. */
async function held(code: string) {
  const waiting = await ask(work.page, 'worklist', {});
  const testId = waiting.find(({ test }) => test.shortCode === code)?.test.testId;
  // When no test with this code is waiting, the result is an empty map instead of an error, so
  // polls can simply try again.
  const rows = testId === undefined ? [] : await ask(work.page, 'run', testId);
  // Rows are keyed by name, so two patients in a run must not share one: the second would replace
  // the first.
  return new Map(rows.map(row => [row.patient.name, row]));
}
/**
 * Reads only the first result, which is enough for tests with a single value. `undefined` means
 * that the patient isn't in the run or has no value yet.
 */
const heldValue = async (code: string, name: string) => (await held(code)).get(name)?.results[0]?.value;

const cell = (name: RegExp) => work.page.getByRole('rowgroup', { name }).getByRole('textbox').first();

/**
 * Fills in only the password. After a lock the username is still there, but after a start it must
 * be filled in first.
 */
async function logIn() {
  const { page } = work;
  await page.getByRole('textbox', { name: 'Password' }).fill(DEMO_PASSWORD);
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Bench' }).waitFor();
}

/** Starts the application again, after its window has closed by itself. */
async function startAgain() {
  // The old process must have ended before another one opens the same data folder. Code 0 also
  // shows that it ended in an orderly way.
  expect(await work.ended).toBe(0);
  Object.assign(work, await startApplication({ userData: work.userData }));
  await work.page.getByLabel('Username').fill('faiz');
  await logIn();
}

it('enters the tests of a patient with the keyboard alone, from the list to the last submit', async () => {
  const [billed] = await bring(['Yamuna'], 'LIPID', 'FBS');
  const { page } = work;
  const { keyboard } = page;
  // Waits until the field with this name has the focus. Typed keys go wherever the cursor is, so
  // typing sooner could put a value into the wrong field.
  const atCursor = (name: string) =>
    expect.poll(() => page.getByRole('textbox', { name, exact: true }).and(page.locator(':focus')).count()).toBe(1);
  await keyboard.press('Control+K');
  await keyboard.type('Enter results');
  await keyboard.press('Enter');
  await page.getByLabel('Search invoices').waitFor();
  await keyboard.press('Tab');
  await keyboard.type('Yamuna');
  await keyboard.press('Enter');
  // Enter in the search moves the focus to this button, and the next Enter presses it.
  await page.locator('button:focus', { hasText: 'Enter results' }).waitFor();
  await keyboard.press('Enter');
  for (const [name, value] of [
    ['Cholesterol, total', '190'],
    ['Triglycerides', '120'],
    ['HDL cholesterol', '46'],
  ] as const) {
    await atCursor(name);
    await keyboard.type(value);
    // Enter would move from the last value of this test to the next test, so the test is submitted by another key.
    await keyboard.press(name.startsWith('HDL') ? 'Control+Enter' : 'Enter');
  }
  await atCursor('Glucose, fasting');
  await keyboard.type('92');
  await keyboard.press('Control+Enter');
  await page.getByText('Submitted LIPID, FBS.').waitFor();

  const held = await Promise.all((billed?.labTestIds ?? []).map(id => ask(page, 'test', id)));
  // Only the first three lipid values were typed, the others are calculated: VLDL is 120 / 5 = 24,
  // LDL is 190 - 46 - 24 = 120, NONHDL is 190 - 46 = 144, and TCHDL is 190 / 46, rounded to 4.1.
  expect(held.map(({ state }) => [state.stage, state.results.map(({ code, value }) => `${code} ${value}`)])).toEqual([
    ['submitted', ['TC 190', 'TG 120', 'HDL 46', 'VLDL 24', 'LDL 120', 'NONHDL 144', 'TCHDL 4.1']],
    ['submitted', ['GLUF 92']],
  ]);
});

it('saves results typed right after a search, or on a slow computer ignores all of them and says so', async () => {
  const [billed] = await bring(['Zubaida'], 'LIPID');
  const { page } = work;
  await page.getByRole('button', { name: 'Bench' }).click();
  await page.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name: 'Enter results' }).click();
  await page.getByLabel('Search invoices').fill('');
  // Each word becomes its letters and an Enter, and the empty word is an Enter alone. So the name
  // is followed by two Enters, one to leave the search and one to open the entry, before 190 is
  // typed.
  const keys = ['Zubaida', '', '190', '120', '46'].flatMap(word => [...word, 'Enter']);
  for (const key of keys) {
    await page.keyboard.press(key);
    // Even fast typists need this many ms for a key.
    await page.waitForTimeout(80);
  }
  const [labTestId = ''] = billed?.labTestIds ?? [];
  // The three typed values come first. The calculated ones after them are left out.
  const typed = async () => (await ask(page, 'test', labTestId)).state.results.slice(0, 3).map(({ value }) => value);
  const notice = page.getByText('Your last keys or clicks may not have been used.');
  await expect.poll(async () => (await notice.count()) > 0 || (await typed()).length === 3).toBe(true);
  // Part of the values is never accepted: with the notice nothing may be saved, and without it all
  // three must be.
  expect(await typed()).toEqual((await notice.count()) > 0 ? [] : ['190', '120', '46']);
});

/**
 * `recorded` has one entry per patient, in the order of the rows, and `undefined` where nothing
 * may be saved. In the second run, 0..7 isn't a number and is refused. So 0.8, meant for the third
 * patient, and 0.9, meant as a correction for the second, must not be saved for anyone.
 */
const UNSEEN_RUNS: [code: string, keys: string, recorded: (string | undefined)[]][] = [
  // The program asked whether 210 is right, but the user typed on without reading the question.
  ['TSH', '210 Enter 1.2 Enter Enter 1.4 Enter', ['210', undefined, undefined, undefined]],
  // The user believes to be back from the third patient, and corrects the value of the second.
  ['CREAT', '0.6 Enter 0..7 Enter 0.8 Enter Shift+Enter 0.9 Enter', ['0.6', undefined, undefined, undefined]],
];
it.each(UNSEEN_RUNS)('records in a run of %s only what was meant of %s, typed without a look', async (code, keys, recorded) => {
  const names = ['Ammini', 'Biju', 'Chacko', 'Devaki'].map(name => `${name} ${code}`);
  await bring(names, code);
  await openRun(code);
  const { page } = work;
  await cell(new RegExp(names[0] ?? '')).focus();
  await typeOn(page, keys);
  await page
    .getByText('Your last keys or clicks may not have been used. Look at the screen, press Esc, then continue.')
    .waitFor();
  await page.getByRole('rowgroup', { name: names[0] }).getByText('Saved', { exact: true }).waitFor();
  expect(await Promise.all(names.map(name => heldValue(code, name)))).toEqual(recorded);
  await lookUp(page);
  await page.keyboard.press('Escape');
  // Empties a value that can't be saved, since the window would ask about it before opening another screen.
  await cell(new RegExp(names[1] ?? '')).fill('');
});

it('saves what is typed right after a submit, or on a slow computer ignores all of it and says so', async () => {
  const [billed] = await bring(['Eldho'], 'HB', 'RFT');
  const { page } = work;
  await page.getByRole('button', { name: 'Bench' }).click();
  await page.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name: 'Enter results' }).click();
  await page.getByLabel('Search invoices').fill('Eldho');
  // Waits until the search has left a single invoice, otherwise the first Enter could open that of
  // another patient.
  await expect.poll(() => page.getByRole('list', { name: 'Invoices' }).locator('[data-row]').count()).toBe(1);
  // 13.2 is for HB, and Control+Enter submits it. The values after it belong to RFT and are typed
  // without waiting for its fields to appear.
  await typeOn(page, 'Enter Enter 13.2 Control+Enter 31 Tab 0.9 Tab 4.1 Tab 139 Tab 4.2 Tab');
  const typed = async () => {
    const tests = await Promise.all((billed?.labTestIds ?? []).map(id => ask(page, 'test', id)));
    const ofPatient = tests.flatMap(({ state }) => state.results.map(({ code, value }) => `${code} ${value}`));
    // BUN isn't among the typed values, so it is left out of the comparison.
    return ofPatient.filter(value => !value.startsWith('BUN')).join(', ');
  };
  const all = 'HB 13.2, UREA 31, CREAT 0.9, URIC 4.1, NA 139, K 4.2';
  const notice = page.getByText('Your last keys or clicks may not have been used.');
  await expect.poll(async () => (await notice.count()) > 0 || (await typed()) === all).toBe(true);
  // Gives saves that are still under way time to arrive, so that a value saved in spite of the
  // notice is found.
  await page.waitForTimeout(1000);
  // On a very slow computer, the value typed before the submit is ignored too. The notice may also appear although all values were
  // saved.
  expect((await notice.count()) > 0 ? ['', 'HB 13.2', all] : [all]).toContain(await typed());
});

it('enters a run of ten patients with digits and Enter alone, and submits it', async () => {
  await bring(PATIENTS, 'FBS');
  await openRun('FBS');
  const { page } = work;
  await cell(/Asha/).focus();
  // If the browser handled this key itself, the number would be typed into the result.
  await page.keyboard.press('Control+G');
  await page.getByLabel('Go to day number').waitFor();
  // This must also bring the cursor back to Asha's cell, because the digits below are typed
  // without focusing it again.
  await page.keyboard.press('Escape');
  const values = ['92', '88', '104', '79', '131', '96', '90', '73', '85', '99'];
  for (const value of values) {
    await page.keyboard.type(value);
    await page.keyboard.press('Enter');
  }
  await page.keyboard.press('Control+Enter');
  await page.getByRole('dialog', { name: 'Submit 10 tests?' }).waitFor();
  await lookUp(page);
  await page.keyboard.press('Enter');
  await page.getByText('10 tests submitted.').waitFor();
  const rows = await held('FBS');
  // Looks up each patient by name, so a value that landed one row too low is noticed.
  const found = PATIENTS.map(name => [rows.get(name)?.results[0]?.value, rows.get(name)?.stage]);
  expect(found).toEqual(values.map(value => [value, 'submitted']));
});

it('keeps a value typed on another computer for the same test, and shows it before anything else is saved', async () => {
  await bring(['Kiran', 'Leela'], 'TSH');
  await openRun('TSH');
  const theirs = [...(await held('TSH')).values()].find(({ patient }) => patient.name === 'Kiran');
  if (!theirs) throw new Error('The test did not arrive');
  // This save builds on the latest state that the window's computer knows too, so the other
  // computer is the first to change the test.
  await desk.lab.save(await desk.as(staff('lekha')), {
    labTestId: theirs.labTestId,
    expectedLatestId: theirs.latestId,
    results: [{ code: 'TSH', value: '2.4', calculatedOverride: false, markOverride: null }],
    remark: '',
  });
  await desk.share();
  await expect.poll(() => heldValue('TSH', 'Kiran')).toBe('2.4');

  // The database already holds 2.4, but the row on the screen still builds on the state before it.
  // Typing here causes the conflict.
  await cell(/Kiran/).fill('4.2');
  await cell(/Leela/).fill('1.9');
  const row = work.page.getByRole('rowgroup', { name: /Kiran/ });
  await row.getByText('Another computer changed this test first. What is typed here is not saved.').waitFor();
  await expect.poll(() => heldValue('TSH', 'Leela')).toBe('1.9');
  // Leela's value was typed later and is saved by now, so the conflict neither stops other rows
  // nor overwrites 2.4.
  expect(await heldValue('TSH', 'Kiran')).toBe('2.4');
  await row.getByRole('button', { name: 'Reload this row' }).click();
  await expect.poll(() => cell(/Kiran/).inputValue()).toBe('2.4');
  // After the reload, the row builds on 2.4, so a correction is saved again.
  await cell(/Kiran/).fill('2.5');
  await expect.poll(() => heldValue('TSH', 'Kiran')).toBe('2.5');
});

it('continues in the same run after F5, and opens it again after a lock', async () => {
  // This second run gives the window a wrong one that it could open instead of ALT.
  await bring(['Usha', 'Varkey'], 'ALP');
  await bring(['Wilson'], 'ALT');
  await openRun('ALT');
  const { page } = work;
  await refreshList(page);
  // Nobody opens the run again here: the first Enter must lead from the refreshed screen into
  // Wilson's cell.
  await typeOn(page, 'Enter 31 Enter');
  await expect.poll(() => heldValue('ALT', 'Wilson')).toBe('31');
  await page.keyboard.press('Control+L');
  await logIn();
  await page.getByRole('button', { name: 'Bench' }).click();
  await page.getByRole('button', { name: 'By run' }).click();
  // No run was chosen from the list this time, so the window itself must have remembered ALT.
  await page.getByRole('table', { name: 'ALT run' }).waitFor();
});

it('saves a value interrupted by a lock, and for the right patient', async () => {
  await bring(['Madhavi', 'Noushad'], 'RBS');
  await openRun('RBS');
  const { page } = work;
  await cell(/Madhavi/).fill('104');
  await page.keyboard.press('Enter');
  // Enter has moved the cursor to Noushad. His value is never confirmed with Enter, so the lock
  // has to save it.
  await page.keyboard.type('98');
  await page.keyboard.press('Control+L');
  await page.getByRole('heading', { name: 'Locked' }).waitFor();
  await logIn();
  // Reads without polling, because both values must be in the database by the time the user is
  // back.
  expect([await heldValue('RBS', 'Madhavi'), await heldValue('RBS', 'Noushad')]).toEqual(['104', '98']);
});

it('saves the beginning of a biopsy text that is too long when the program is locked, but submits only the complete text', async () => {
  const [billed] = await bring(['Lissy'], 'HPE');
  const [labTestId = ''] = billed?.labTestIds ?? [];
  const texts = async () => (await ask(work.page, 'test', labTestId)).state.results.map(({ code, value }) => [code, value]);
  const { page } = work;
  const openBiopsy = async () => {
    await page.getByRole('button', { name: 'Bench' }).click();
    await page.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name: 'Enter results' }).click();
    await page.getByLabel('Search invoices').fill('Lissy');
    await expect.poll(() => page.getByRole('list', { name: 'Invoices' }).locator('[data-row]').count()).toBe(1);
    await page.keyboard.press('Enter');
    await page.locator('[data-next-step]:focus').waitFor();
    await page.keyboard.press('Enter');
  };
  await openBiopsy();
  const microscopy = page.getByRole('textbox', { name: 'Microscopy' });
  await page.getByRole('textbox', { name: 'Gross appearance' }).fill('Grey-white tissue');
  // The sentence has 41 characters with its space, so this text has 492. It is still saved whole,
  // but with the 35 characters added below it has 527, which is too long.
  const beginning = 'No atypia is seen in the first sections. '.repeat(12);
  await microscopy.fill(beginning);
  // The whole beginning must be saved before more is added, so the lock replaces a complete text
  // with a shortened one.
  await expect.poll(texts).toContainEqual(['MICROSCOPY', beginning]);
  await microscopy.press('End');
  // Inserts the text in one step, so the lock follows before the user could react to its length.
  await page.keyboard.insertText('The last section shows a carcinoma.');
  await page.keyboard.press('Control+L');
  await page.getByRole('heading', { name: 'Locked' }).waitFor();
  await logIn();
  // 485 characters and the 15 of the mark make 500. The cut falls within the 492 characters of the
  // beginning, so nothing of the last sentence is kept, and the mark is the only sign that
  // something is missing.
  expect(await texts()).toEqual([
    ['GROSS', 'Grey-white tissue'],
    ['MICROSCOPY', `${`${beginning}The last section`.slice(0, 485)}… [end missing]`],
  ]);

  await openBiopsy();
  await page.getByText('The end of this text is missing.').waitFor();
  // The shortened text must not pass as a finished report, so this submit has to be refused.
  await microscopy.press('Control+Enter');
  await page.getByText('Microscopy is missing its end. Put it right, then submit.').waitFor();
});

it('still has every value that was shown as saved after the program was killed', async () => {
  await bring(['Omana', 'Pappu'], 'UREA');
  await openRun('UREA');
  const { page } = work;
  await cell(/Omana/).fill('31');
  await page.keyboard.press('Enter');
  await page.getByRole('rowgroup', { name: /Omana/ }).getByText('Saved', { exact: true }).waitFor();
  // This digit for Pappu was never shown as saved, so it may be lost. Omana's value may not.
  await page.keyboard.type('4');
  work.process.kill('SIGKILL');
  // The exit code isn't checked, because a killed process doesn't end with 0. For the same reason
  // `startAgain` can't be used here.
  await work.ended;
  Object.assign(work, await startApplication({ userData: work.userData }));
  await work.page.getByLabel('Username').fill('faiz');
  await logIn();
  expect([await heldValue('UREA', 'Omana'), await heldValue('UREA', 'Pappu')]).toEqual(['31', undefined]);
});

it('saves the last typed value when the screen is refreshed, when the window is closed, or when the program is ended from outside', async () => {
  await bring(['Qadir', 'Rema', 'Sajan'], 'CREAT');
  await openRun('CREAT');
  await cell(/Qadir/).fill('0.9');
  // Follows the typing at once, without Enter, so the refresh itself must save the value.
  await work.page.keyboard.press('F5');
  await expect.poll(() => heldValue('CREAT', 'Qadir')).toBe('0.9');
  await openRun('CREAT');
  await cell(/Rema/).fill('0.8');
  // With `runBeforeUnload` the page can still act before it closes, as when a user closes the
  // window. Playwright then doesn't wait for the closing, but `startAgain` does.
  await work.page.close({ runBeforeUnload: true });
  await startAgain();
  expect(await heldValue('CREAT', 'Rema')).toBe('0.8');
  if (process.platform === 'win32') return; // on Windows a signal ends the process at once, without time to save
  await openRun('CREAT');
  await cell(/Sajan/).fill('0.7');
  // Unlike SIGKILL, this signal can be handled. `startAgain` expects code 0, so the application
  // must save and then end by itself.
  work.process.kill('SIGTERM');
  await startAgain();
  expect(await heldValue('CREAT', 'Sajan')).toBe('0.7');
});
