// Lists of invoices in which several patients have the same name or phone number.
import type { RunTest } from '@orvane/application';
import { expect, test } from 'vitest';
import { GLUCOSE, runTest } from '../../page/made-up-bench.ts';
import { listedInvoice } from '../../page/made-up-invoices.ts';
import { openScene, type SceneWindow } from '../../test/scene.ts';

const LISTS = ['Results', 'Reports', 'Invoices', 'Money'];

/**
 * Puts the name of the scene together from both parts, for example "NamesakesInResults" or
 * "SameNumberInReports".
 */
const openList = (list: string, people = 'Namesakes') =>
  openScene(`reading/typed-whole/${people}In${list}`, { clockAt: '2026-11-08T07:00:00Z' });
/**
 * Returns the whole label, because these tests also check the name and the details that tell
 * patients apart. Null means that no row is open.
 */
const openRow = (scene: SceneWindow) =>
  scene.evaluate(() => document.querySelector('[data-row][aria-current]')?.ariaLabel ?? null);
/**
 * This also matches a longer message that contains the sentence. A test that must rule out
 * additional words has to ask for the exact text.
 */
const reason = (scene: SceneWindow) => scene.getByText('Press ↑ or ↓ to choose an invoice.');

/**
 * Moves the page's clock on by 60 ms after each key, so that timers can run between keys as they
 * do when a person types. "deepa nair" and Enter take 660 ms in this way.
 */
async function press(scene: SceneWindow, ...keys: string[]) {
  for (const key of keys) {
    await scene.keyboard.press(key);
    await scene.clock.runFor(60);
  }
}

// Each list is tested twice, with answers that come at once and with answers that are 200 ms late,
// which makes eight cases.
test.each(LISTS.flatMap(list => [0, 200].map(lateMs => [list, lateMs] as const)))(
  '%s: Enter after a shared name opens nobody, and the next keys don’t reach the open patient (%i ms late)',
  async (list, lateMs) => {
    const scene = await openList(list);
    const before = await openRow(scene);
    await scene.answerLate(lateMs);
    await scene.getByRole('searchbox').focus();
    await press(scene, ...'deepa nair', 'Enter');
    // Waits three times the delay, so 600 ms for late answers and no time at all if answers come
    // at once.
    await scene.clock.runFor(lateMs * 3);
    await reason(scene).waitFor();
    // None of these keys may act on the open patient, and none may be added to the search. That is
    // why the text in the box is compared afterwards.
    await press(scene, 'Enter', 'p', '5', 'Enter');
    await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
    expect(await scene.getByRole('searchbox').inputValue()).toBe('deepa nair');
    // The list of reports hides the open report if it doesn't match the search.
    expect([before, null]).toContain(await openRow(scene));
  },
);

test.each(LISTS.flatMap(list => [0, 200].map(lateMs => [list, lateMs] as const)))(
  '%s: Enter after digits that the phone numbers of two patients contain opens nobody (%i ms late)',
  async (list, lateMs) => {
    const scene = await openList(list);
    const before = await openRow(scene);
    await scene.answerLate(lateMs);
    await scene.getByRole('searchbox').focus();
    // Four digits are more than `isDayNumber` accepts, so this text is no short invoice number.
    await press(scene, ...'0484', 'Enter');
    await scene.clock.runFor(lateMs * 3);
    await reason(scene).waitFor();
    expect([before, null]).toContain(await openRow(scene));
    // The whole number belongs to a single patient, who has two invoices.
    await scene.clock.runFor(3000);
    // After the long pause, these digits continue the text in the box, so "0484" becomes
    // "04842220".
    await press(scene, ...'2220', 'Enter');
    await scene.clock.runFor(lateMs * 3);
    // Either of the patient's two invoices may open, so only the name at the end of the label is
    // compared.
    await expect.poll(() => openRow(scene)).toMatch(/Deepa Thomas$/);
  },
);

test.each(LISTS.flatMap(list => [0, 200].map(lateMs => [list, lateMs] as const)))(
  '%s: Enter after a number that an unfinished invoice of yesterday has too opens neither, and the arrows choose (%i ms late)',
  async (list, lateMs) => {
    const scene = await openList(list, 'SameNumber');
    const before = await openRow(scene);
    await scene.answerLate(lateMs);
    await scene.getByRole('searchbox').focus();
    // The prefix may be typed in small letters and the zeros left out: "r1-1" means R1-001, which
    // both Anu and Binu have here.
    await press(scene, ...'r1-1', 'Enter');
    await scene.clock.runFor(lateMs * 3);
    await reason(scene).waitFor();
    expect([before, null]).toContain(await openRow(scene));
    await scene.clock.runFor(600);
    // Reports are listed with the oldest first, other invoices with the newest first.
    const names = ['R1-001 Anu', 'R1-001 Binu'];
    // Binu's invoice is the one of yesterday. It therefore comes first in the list of reports and
    // second in the other lists.
    const [first, second] = list === 'Reports' ? names.toReversed() : names;
    await press(scene, 'ArrowDown');
    await expect.poll(() => openRow(scene)).toBe(first);
    await press(scene, 'ArrowDown');
    await expect.poll(() => openRow(scene)).toBe(second);
  },
);

test.each([
  ['Reports', 'button'],
  ['Invoices', 'menuitemradio'],
] as const)('%s: if a filter hides both invoices with the typed number, Enter lists them', async (list, role) => {
  const scene = await openList(list, 'SameNumber');
  // The list of invoices keeps its filters in a menu, which has to be opened first. The list of
  // reports shows them as buttons.
  if (role === 'menuitemradio') await scene.getByRole('button', { name: /^Status/ }).click();
  await scene.clock.runFor(1000);
  await scene.getByRole(role, { name: /^Handed over/ }).click();
  await scene.clock.runFor(1000);
  await scene.getByRole('searchbox').focus();
  await press(scene, ...'R1-001');
  const rows = scene.locator('[data-row]');
  // Makes sure that the filter really hides both invoices. Without this, the two rows after Enter
  // would prove nothing.
  expect(await rows.count()).toBe(0);
  await press(scene, 'Enter');
  await expect.poll(() => rows.count()).toBe(2);
  await reason(scene).waitFor();
});

test.each(['Reports', 'Money'])(
  '%s: Enter after a number that two days have lists only these two invoices, not others that contain the digit',
  async list => {
    const scene = await openList(list, 'SameNumber');
    await scene.getByRole('searchbox').focus();
    await press(scene, '1');
    // Cuts off the number and the space after it, so "R1-001 Anu" becomes "Anu". The names are
    // sorted because the lists have different orders.
    const names = () => scene.locator('[data-row]').evaluateAll(rows => rows.map(row => row.ariaLabel?.slice(7)).sort());
    // While the user types, a row matches if its number contains the digit anywhere. Only Enter
    // treats "1" as the whole number 1, and that leaves out Chitra.
    expect(await names()).toEqual(['Anu', 'Binu', 'Chitra']);
    await press(scene, 'Enter');
    await expect.poll(names).toEqual(['Anu', 'Binu']);
    await scene.clock.runFor(600);
    await press(scene, 'ArrowDown', 'Backspace');
    // Emptying the box must also end the short list that Enter made, so that Chitra's row comes
    // back.
    await scene.getByRole('searchbox').fill('');
    await expect.poll(names).toEqual(['Anu', 'Binu', 'Chitra']);
  },
);

test.each(['0484222', '0484-222'])(
  'Enter after a family’s phone number, “%s”, opens nobody, even if a filter hides one of its reports, and lists them all',
  async typed => {
    const scene = await openList('Reports', 'Family');
    await scene.getByRole('button', { name: /^Owing/ }).click();
    await scene.clock.runFor(1000);
    await scene.getByRole('searchbox').focus();
    await press(scene, ...typed);
    const rows = scene.locator('[data-row]');
    // The filter must leave exactly one of the family's reports. This is the risky case, because a
    // single visible row looks like a clear match.
    expect(await rows.count()).toBe(1);
    await press(scene, 'Enter');
    await expect.poll(() => rows.count()).toBe(2);
    await scene.clock.runFor(1000);
    await press(scene, 'Enter');
    // It doesn't say that no invoice has this number.
    await scene.getByText('Press ↑ or ↓ to choose an invoice.', { exact: true }).waitFor({ timeout: 3000 });
  },
);

test('while a phone number is being searched, a click on “Enter results” doesn’t count for the patient who is still open', async () => {
  const scene = await openList('Results');
  // Opens another patient first, so that there is somebody for whom the early click could wrongly
  // count.
  await scene.getByRole('list', { name: 'Invoices' }).getByRole('button', { name: 'R1-001' }).click();
  await scene.clock.runFor(1000);
  await scene.answerLate(300);
  await scene.getByRole('searchbox').focus();
  await press(scene, ...'9846054321', 'Enter');
  // The click is forced because the page doesn't accept clicks at this moment, and an ordinary
  // click would wait until it does.
  await scene.getByRole('button', { name: 'Enter results' }).last().click({ force: true });
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  await scene.clock.runFor(1000);
  // The name keeps its capitals and both spaces. Age and phone number are missing from the label,
  // unlike in the whole list, where other patients have this name too.
  await expect.poll(() => openRow(scene)).toBe('R1-004 DEEPA  NAIR');
  const submit = scene.getByRole('button', { name: 'Submit complete tests' });
  // Shows that the early click wasn't carried out later for the patient who was found.
  expect(await submit.count()).toBe(0);
  // The user has seen the notice, so the next click counts.
  await scene.getByRole('button', { name: 'Enter results' }).last().click();
  await scene.clock.runFor(1000);
  await submit.waitFor();
});

test('P pressed while a phone number is still being searched brings the notice, and the found patient opens', async () => {
  const scene = await openList('Money');
  await scene.answerLate(300);
  await scene.getByRole('searchbox').focus();
  // P follows Enter after 60 ms, well within the 300 ms that the answer takes.
  await press(scene, ...'9846054321', 'Enter', 'p');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  await scene.clock.runFor(2000);
  expect(await openRow(scene)).toBe('R1-004 DEEPA  NAIR');
  expect(await scene.getByRole('searchbox').inputValue()).toBe('9846054321');
});

test('once the user has closed this notice, the search can be changed while it is still running', async () => {
  const scene = await openList('Money');
  await scene.answerLate(3000);
  await scene.getByRole('searchbox').focus();
  // The 5 is pressed while the search is running and is lost. It must not appear in the final
  // text, which is "98460" followed by "5432".
  await press(scene, ...'98460', 'Enter', '5');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  await scene.clock.runFor(1000);
  // About 1.4 seconds have passed since Enter when the last digit is typed, so the search of 3000
  // ms is still running.
  await press(scene, 'Escape', ...'5432');
  expect(await scene.getByRole('searchbox').inputValue()).toBe('984605432');
});

test('a click on the found patient’s report counts while the report is still loading', async () => {
  const scene = await openList('Reports');
  await scene.getByRole('searchbox').focus();
  await press(scene, ...'9846054321');
  await scene.clock.runFor(1000);
  // Must come before Enter, so that the report is requested but its answer stays out during the
  // click.
  await scene.hold('prepareReport');
  await press(scene, 'Enter');
  await scene.getByText('Results over time').click();
  expect(await scene.getByText('Your last keys or clicks may not have been used.').count()).toBe(0);
});

test.each(LISTS)('%s: a user who has read that a name is shared opens the chosen patient with ↓ and Enter', async list => {
  const scene = await openList(list);
  await scene.getByRole('searchbox').focus();
  await press(scene, ...'deepa nair');
  await scene.clock.runFor(1000);
  await press(scene, 'Enter');
  await reason(scene).waitFor();
  // After 600 ms, the arrow and Enter already count. Letters need a longer pause: in the list of
  // money, they still bring the notice after 800 ms.
  await scene.clock.runFor(600);
  await press(scene, 'ArrowDown', 'Enter');
  // The pattern accepts capitals and double spaces, because any of the three patients called Deepa
  // Nair may come first. The dot shows that the row also gives the age.
  await expect.poll(() => openRow(scene)).toMatch(/Deepa +Nair · /i);
  expect(await reason(scene).count()).toBe(0);
  expect(await scene.getByText('Your last keys or clicks may not have been used.').count()).toBe(0);
});

test.each(LISTS)(
  '%s: the message that a name is shared disappears even if ↓ chooses the patient who was open before',
  async list => {
    const scene = await openList(list);
    await scene.getByRole('searchbox').focus();
    await press(scene, ...'deepa nair');
    await scene.clock.runFor(1000);
    await press(scene, 'ArrowDown');
    const before = await openRow(scene);
    await scene.clock.runFor(1000);
    await scene.getByRole('searchbox').click();
    await press(scene, 'Enter');
    await reason(scene).waitFor();
    // Enter has closed the patient who was open, so nobody is open while the message asks the user
    // to choose.
    expect(await openRow(scene)).toBe(null);
    await scene.clock.runFor(600);
    await press(scene, 'ArrowDown');
    // Both values are read once, without polling, so the message has to be gone as soon as the
    // arrow has opened the row.
    expect([await openRow(scene), await reason(scene).count()]).toEqual([before, 0]);
  },
);

// The columns are the list, the pause, the keys before typing on, the text expected in the box and
// the number of notices. If "air" counts, it completes "deepa n". If it comes too early, the text
// stays and the notice appears. After Control+A, it replaces the whole text even without a pause.
test.each([
  ['Invoices', 1000, [], 'deepa nair', 0],
  ['Reports', 1000, [], 'deepa nair', 0],
  ['Money', 800, [], 'deepa n', 1],
  ['Money', 0, ['Control+A'], 'air', 0],
  // The next keys may be a value.
  ['Results', 1000, [], 'deepa n', 1],
  ['Results', 2000, [], 'deepa nair', 0],
  ['Results', 0, ['Control+A'], 'air', 0],
])('%s: %i ms after Enter has chosen none of several patients, and after %j, typing on gives “%s”', async (...row) => {
  const [list, pauseMs, keys, typed, notices] = row;
  const scene = await openList(list);
  await scene.getByRole('searchbox').focus();
  await press(scene, ...'deepa n', 'Enter');
  await reason(scene).waitFor();
  await scene.clock.runFor(pauseMs);
  await press(scene, ...keys, ...'air');
  expect([
    await scene.getByRole('searchbox').inputValue(),
    await scene.getByText('Your last keys or clicks may not have been used.').count(),
  ]).toEqual([typed, notices]);
});

test.each(LISTS)('%s: two invoices of the same patient are not two patients with one name', async list => {
  const scene = await openList(list);
  await scene.getByRole('searchbox').focus();
  // Five times Backspace removes " nair" with its space, so the search ends as "deepa thomas".
  await press(scene, ...'deepa nair', ...Array(5).fill('Backspace'), ...' thomas');
  await scene.clock.runFor(1000);
  await press(scene, 'Enter');
  await expect.poll(() => openRow(scene)).toMatch(/Deepa Thomas$/);
  expect(await reason(scene).count()).toBe(0);
});

// Capitals, double spaces and "Mrs." don't make a name different, so three patients count as Deepa
// Nair. One is 61, so her age is enough. The other two are both 34 F and need the phone number.
// Both invoices of Deepa Thomas belong to one patient, so they show nothing more.
test('only rows with a shared name show age and sex, and the phone number if these are the same', async () => {
  const scene = await openList('Invoices');
  const rows = scene.getByRole('list', { name: 'Invoices' }).locator('[data-row]');
  await expect
    .poll(() => rows.evaluateAll(rows => rows.map(row => row.ariaLabel)))
    .toEqual([
      'R1-001 Deepa Thomas',
      'R1-002 Deepa Nair · 61 F',
      'R1-003 Mrs. Deepa Nair · 34 F · 98470 12345',
      'R1-004 DEEPA  NAIR · 34 F · 98460 54321',
      'R1-005 Deepa Thomas',
    ]);
});

const AT_61 = { value: 61, unit: 'years' } as const;

test('the search at the top tells invoices of patients with the same name apart', async () => {
  const scene = await openScene('frame/shell/Manager', { held: ['listPatientInvoices'] });
  await scene.keyboard.press('Control+K');
  await scene.keyboard.type('deepa');
  await scene.answer('listPatientInvoices', [
    { ...listedInvoice(1), patientName: 'Deepa Nair', patientAge: AT_61 },
    { ...listedInvoice(2), patientName: 'Deepa Nair' },
    { ...listedInvoice(3), patientName: 'Deepa Rao' },
  ]);
  const labels = await scene.getByRole('option').evaluateAll(options => options.map(option => option.ariaLabel));
  // Leaves out the first part of each label and compares the next two. Deepa Rao shares her name
  // with nobody, so the date follows her name directly.
  expect(labels.map(label => label?.split(' · ').slice(1, 3))).toEqual([
    ['Deepa Nair', 'F 61'],
    ['Deepa Nair', 'F 34'],
    ['Deepa Rao', '8 Nov 2026, 9:03 am'],
  ]);
});

test('by run, rows of patients with the same name show what tells them apart', async () => {
  const scene = await openScene('laboratory/run/Glucose', { held: ['run'], viewport: { width: 1024, height: 700 } });
  // Gives each row its own patient id, so that the rows stand for different people and not for
  // several tests of one patient. Values in `patient` replace the made-up ones.
  const row = (number: number, patient: Partial<RunTest['patient']>) => {
    const test = runTest(number, GLUCOSE);
    return { ...test, patient: { ...test.patient, id: `${number}`, ...patient } };
  };
  // The second and third patients have the same age and sex, so their rows also need the phone
  // number. A missing number is shown as "No phone", which still tells the two apart.
  await scene.answer('run', [
    row(1, { name: 'Deepa Nair', age: AT_61 }),
    row(2, { name: 'Deepa Nair', phone: '98470 12345' }),
    row(3, { name: 'Deepa Nair', phone: null }),
    row(4, { name: 'Deepa Rao' }),
  ]);
  expect(await scene.locator('[data-patient]').evaluateAll(cells => cells.map(cell => cell.ariaLabel))).toEqual([
    'R1-001 Deepa Nair · 61 F',
    'R1-002 Deepa Nair · 34 F · 98470 12345',
    'R1-003 Deepa Nair · 34 F · No phone',
    'R1-004 Deepa Rao',
  ]);
});
