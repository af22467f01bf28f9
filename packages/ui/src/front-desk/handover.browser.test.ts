/*
 * Drives the Reports screen in a browser and checks its list, its detail pane and the requests it
 * makes during searches, view changes, prints and reloads. A test opens a scene and may then
 * replace its data: `hold` keeps the named requests waiting, `finishSync` makes the screen read
 * again, and `answer` or `refuse` completes a held request. The order matters, because a request
 * must be held before the sync that triggers it, or the test can't answer it. Small helpers reduce
 * the screen to invoice numbers, the focused row and the printed ids, which the tests then
 * compare.
 */
import type { LabTestStage } from '@orvane/domain';
import type { Locator } from 'playwright-core';
import { expect, test } from 'vitest';
import { at, dayPage, invoiceLine, lineTest, TODAY } from '../../page/made-up-invoices.ts';
import { lookUp, openScene, type SceneWindow } from '../../test/scene.ts';

const list = (scene: SceneWindow) => scene.getByRole('list', { name: 'Reports' });
/**
 * Reduces the rows to their invoice numbers: the label “R1-003 Patient 3” gives “R1-003”.
 * `evaluateAll` doesn't wait for rows, so an empty list gives [] at once. Where the list may still
 * be changing, a test has to poll this helper or first wait for a text that proves the new state.
 */
const rows = (scene: SceneWindow) =>
  list(scene)
    .locator('[data-row]')
    .evaluateAll(rows => rows.map(row => row.getAttribute('aria-label')?.split(' ')[0]));
/**
 * The name is matched only at its start, because the pill is also given the number of invoices in
 * its view, which changes with the data.
 */
const view = (scene: SceneWindow, name: string) =>
  scene.getByRole('group', { name: 'Reports' }).getByRole('button', { name: new RegExp(`^${name}`) });

// R1-042 comes first despite its high number, because it was placed on 7 Nov and the rows follow
// the time of placing.
test('reports are listed in the order of billing, with the date if they are from an earlier day', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  await expect.poll(() => rows(scene)).toEqual(['R1-042', 'R1-002', 'R1-003', 'R1-010']);
  expect(await list(scene).locator('[data-row]').first().innerText()).toContain('· 7 Nov · All 1 ready · CBCHL');
  await view(scene, 'Revised').click();
  // The second press passes null to the screen's `onChange`, which ignores it. Revised must
  // therefore stay active and still list R1-010.
  await view(scene, 'Revised').click();
  expect([await rows(scene), await scene.getByText('1 invoice', { exact: true }).count()]).toEqual([['R1-010'], 1]);
  // R1-002 matches, but the active view is still Revised, which doesn't hold it. The list is then
  // empty, and the text in its place names the view where the match is.
  await scene.getByRole('searchbox').fill('r1-002');
  expect(await list(scene).innerText()).toBe('1 match under “To hand over”.');
});

/**
 * The screen adds this hint only if none of the best matches is a current report. Its wording
 * depends on the user's permissions, so it fits the Receptionist scene but not the Reports scene.
 */
const AT_TOP = 'Ctrl+K also finds reports that aren’t ready, or were handed over on earlier days.';

// The active view is “To hand over” throughout, so matches outside it are only described. The last
// case has both kinds: “e” occurs in the patient names of R1-042, R1-003 and R1-010 but not of
// R1-002, which leaves three rows, and four more matches have no released test. With rows listed,
// the text stands in the footer instead of in the empty list.
test.each([
  ['asha pillai', [], '1 match under “Handed over”.'],
  ['asha', [], '1 match under “Handed over”.'],
  ['r1-5', [], 'Not ready: R1-005 Devi.'],
  ['rajan', [], 'Not ready: R1-041 Rajan Nambiar (7 Nov).'],
  // This invoice is cancelled.
  ['anil kurian', [], `No report matches “anil kurian”. ${AT_TOP}`],
  ['zzz', [], `No report matches “zzz”. ${AT_TOP}`],
  ['e', ['R1-042', 'R1-003', 'R1-010'], '4 matches aren’t ready.'],
])('a search for “%s” lists %j, and says where the others are: %s', async (typed, listed, text) => {
  const scene = await openScene('front-desk/handover/Receptionist');
  await scene.getByRole('searchbox').fill(typed);
  await scene.getByText(text, { exact: true }).waitFor();
  expect(await rows(scene)).toEqual(listed);
});

// Neither invoice has a released test, so no view lists them and both end up in the “Not ready”
// text. R1-006 is named before R1-005 because it was placed a day earlier, and only R1-006 gets a
// date because the other invoice is today's.
test('a search for a patient whose sample was rejected says that a new one is needed', async () => {
  const scene = await openScene('front-desk/handover/Receptionist');
  const tests = [lineTest('URE', 'waiting', { rejectReason: 'Leaked' })];
  await scene.hold('workInvoiceList', 'openWorkInvoices');
  await scene.finishSync();
  await scene.answer('workInvoiceList', dayPage([invoiceLine(5, { tests })]));
  await scene.answer('openWorkInvoices', [invoiceLine(6, { tests, placedAt: at('16:20', '2026-11-07') })]);
  await scene.getByRole('searchbox').fill('patient');
  await scene
    .getByText('Not ready: R1-006 Patient 6 (7 Nov, new sample needed), R1-005 Patient 5 (new sample needed).')
    .waitFor();
});

test('the text about other reports is visible even if the list is longer than the window, and it moves no row', async () => {
  // The window is only 330 px high, so that the rows don't fit and the footer has to stay visible
  // beside a scrolling list.
  const scene = await openScene('front-desk/handover/Receptionist', { viewport: { width: 1000, height: 330 } });
  const row = list(scene).locator('[data-row]').first();
  const before = await row.boundingBox();
  await scene.getByRole('searchbox').fill('e');
  const text = scene.getByText('4 matches aren’t ready.');
  await text.waitFor();
  // `elementFromPoint` returns the topmost element at a point, or null outside the window. It
  // equals the text only if the text's corner is neither scrolled away nor covered. The point lies
  // 1 px inside, so that a neighbour sharing the edge isn't hit.
  const isInView = await text.evaluate(element => {
    const { x, y } = element.getBoundingClientRect();
    return document.elementFromPoint(x + 1, y + 1) === element;
  });
  // The first row is R1-042 before and after the search, so equal boxes mean that the appearing
  // text pushed nothing down.
  expect([isInView, await row.boundingBox()]).toEqual([true, before]);
});

test.each(['lakshmi iyer', 'lakshmi'])('nothing is said about other reports if “%s” finds a current one', async typed => {
  const scene = await openScene('front-desk/handover/Receptionist');
  await scene.getByRole('searchbox').fill(typed);
  // `count` below doesn't wait. Without this wait it could find no text simply because the search
  // hasn't taken effect yet.
  await scene.getByText('1 invoice', { exact: true }).waitFor();
  expect(await scene.getByText(/Ctrl\+K|match|Not ready/).count()).toBe(0);
});

test('users whose Ctrl+K finds no invoices read that the search in Invoices finds the other reports', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  await scene.getByRole('searchbox').fill('zzz');
  await scene.getByText(/^No report matches “zzz”\. The search in Invoices also finds reports that/).waitFor();
});

/**
 * Opens the list with reports that nobody has collected since June, and with two patients of today. If a name is given, the report of
 * a third patient of today is ready.
 */
async function openWithForgottenReports(thirdName?: string) {
  // June and today reuse the same numbers for different invoices. June has R1-002, R1-003, R1-004
  // and R1-006, all released. Today has R1-002 released, R1-003 and R1-006 only collected, and
  // R1-005 released if a third name is given. The searches below rely on these overlaps.
  const scene = await openScene('front-desk/handover/Reports');
  await scene.hold('workInvoiceList', 'openWorkInvoices');
  await scene.finishSync();
  const report = (number: number, name: string, day = TODAY, stage: LabTestStage = 'released') => {
    const { patient, ...line } = invoiceLine(number, { tests: [lineTest('CBC', stage)], placedAt: at('09:00', day) });
    // The id contains the day, because numbers such as R1-002 occur in both months and ids must
    // stay unique. The patient's id is the name, so equal names in June and today mean the same
    // person. Without a phone number, a typed digit can't match one by accident.
    return { ...line, patientInvoiceId: `${number} ${day}`, patient: { ...patient, id: name, name, phone: null } };
  };
  const june = [report(2, 'Binu Paul', '2026-06-12'), report(3, 'Amina S', '2026-06-12'), report(4, 'Chitra', '2026-06-12')];
  // Devi was here in June and today, and today's report isn't ready.
  await scene.answer('openWorkInvoices', [...june, report(6, 'Devi', '2026-06-12')]);
  // Neither of these is released, so no view lists them. They matter because their patients may be
  // at the desk and may be the ones whom the user is searching for.
  const waiting = [report(3, 'Binu P', TODAY, 'collected'), report(6, 'Devi', TODAY, 'collected')];
  // The third patient gets an id of their own instead of the name. A third name equal to that of
  // R1-003 therefore creates two different patients with one name, not a second invoice of the
  // same patient.
  const third = thirdName ? [report(5, thirdName)].map(line => ({ ...line, patient: { ...line.patient, id: 'third' } })) : [];
  await scene.answer('workInvoiceList', dayPage([report(2, 'Amina S'), ...waiting, ...third]));
  // R1-004 exists only in June's answer, so its row proves that the new data is on the screen.
  await expect.poll(() => rows(scene)).toContain('R1-004');
  return scene;
}

// The match is listed, but a report from June isn't a current one. The hint about the wider search
// therefore appears in the footer although the list isn't empty.
test('if a search only finds a report that nobody collected for months, a text says where the others are', async () => {
  const scene = await openWithForgottenReports();
  await scene.getByRole('searchbox').fill('chi');
  await scene.getByText(/^The search in Invoices also finds reports that/).waitFor();
  expect(await rows(scene)).toEqual(['R1-004']);
});

// “r1-2” fits June's R1-002 and today's R1-002, which belong to different patients, and today's
// must win. Its expected text has no date, because `handoverRow` gets null as the day of today's
// invoices. R1-004 has no counterpart today, so the June report opens and shows “12 Jun”.
test.each([
  ['amina s', '-002 · All 1 ready'],
  ['r1-2', '-002 · All 1 ready'],
  ['chitra', '-004 · 12 Jun · All 1 ready'],
])('Enter after “%s” opens today’s report, or else the latest: %s', async (typed, opened) => {
  const scene = await openWithForgottenReports();
  await scene.getByRole('searchbox').fill(typed);
  await scene.getByRole('searchbox').press('Enter');
  await expect.poll(() => list(scene).locator('[data-row][aria-current]').textContent()).toContain(opened);
});

test.each(['binu p', 'binu'])(
  'Enter after “%s” opens no old report of Binu Paul, because Binu P is a patient of today',
  async typed => {
    const scene = await openWithForgottenReports();
    await scene.getByRole('searchbox').fill(typed);
    // Only June's R1-002 is listed, because today's R1-003 also matches but has no released test.
    // A single visible row is thus not enough reason for Enter to open it.
    expect(await rows(scene)).toEqual(['R1-002']);
    await scene.getByRole('searchbox').press('Enter');
    // This message shows that Enter has been handled. Counting the open rows earlier would give 0
    // whether or not one was about to open.
    await scene.getByText('Press ↑ or ↓ to choose an invoice.').waitFor();
    expect(await list(scene).locator('[data-row][aria-current]').count()).toBe(0);
  },
);

// In the first and last case the search finds R1-006 of June, which is released, and R1-006 of
// today, which isn't. In the second case it also finds R1-005 of today, which is released but
// belongs to another patient. Enter must choose neither released report, because the one that was
// meant may be the one still in work.
test.each([
  ['devi', 'nobody'],
  ['devi', 'Devika'],
  ['6', 'nobody'],
])('Enter after “%s” doesn’t open Devi’s report of June if today’s isn’t ready, but that of %s is', async (typed, ready) => {
  const scene = await openWithForgottenReports(ready === 'nobody' ? undefined : ready);
  await scene.getByRole('searchbox').fill(typed);
  await scene.getByRole('searchbox').press('Enter');
  await scene.getByText('Press ↑ or ↓ to choose an invoice.').waitFor();
  expect(await list(scene).locator('[data-row][aria-current]').count()).toBe(0);
});

// Today's R1-005 is ready, and its patient has either exactly the same name as that of R1-003 or a
// longer one with the same beginning. Since R1-003 isn't ready, opening R1-005 could put the wrong
// patient's report in the user's hands. Enter lists the candidates instead, including R1-003,
// which no view lists by itself.
test.each(['Binu P', 'Binu Philip'])(
  'Enter after “binu p” doesn’t open today’s report of %s, because another patient’s report isn’t ready',
  async name => {
    const scene = await openWithForgottenReports(name);
    await scene.getByRole('searchbox').fill('binu p');
    await scene.getByRole('searchbox').press('Enter');
    await scene.getByText('Press ↑ or ↓ to choose an invoice.').waitFor();
    expect(await list(scene).locator('[data-row][aria-current]').count()).toBe(0);
    // The patient at the desk may be Binu Paul, whose report is also ready.
    expect(await rows(scene)).toEqual(['R1-002', 'R1-005', 'R1-003']);
  },
);

test('↓ leads to the first report that Enter has listed, even if no report was open', async () => {
  const scene = await openWithForgottenReports('Binu Philip');
  await list(scene).getByRole('button', { name: 'R1-005 Binu Philip' }).click();
  // No invoice here is handed over, so this view is empty and the screen closes the open report.
  // The arrow key then has no open row to start from.
  await view(scene, 'Handed over').click();
  await expect.poll(() => rows(scene)).toEqual([]);
  await scene.getByRole('searchbox').fill('binu');
  await scene.getByRole('searchbox').press('Enter');
  // The ids that Enter has found replace the filter of the view. That is why three rows appear
  // although “Handed over” holds none of them.
  await expect.poll(() => rows(scene)).toEqual(['R1-003', 'R1-005', 'R1-002']);
  await lookUp(scene);
  await scene.keyboard.press('ArrowDown');
  await expect.poll(() => list(scene).locator('[data-row][aria-current]').getAttribute('aria-label')).toBe('R1-003 Binu P');
});

// The two invoices of yesterday have different patient ids but the same name, and only R1-007 is
// released. Both dates are equal, so a rule that merely prefers the newer report couldn't tell
// them apart, and Enter must leave the choice to the user.
test('Enter opens no report of yesterday if another patient with the same name waits for theirs since yesterday', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  await scene.hold('openWorkInvoices');
  await scene.finishSync();
  const report = (number: number, stage: LabTestStage) => {
    const { patient, ...line } = invoiceLine(number, {
      tests: [lineTest('CBC', stage)],
      placedAt: at('09:00', '2026-11-07'),
    });
    return { ...line, patientInvoiceId: `${number}`, patient: { ...patient, id: `${number}`, name: 'Binu Das', phone: null } };
  };
  await scene.answer('openWorkInvoices', [report(7, 'released'), report(8, 'collected')]);
  await expect.poll(() => rows(scene)).toContain('R1-007');
  await scene.getByRole('searchbox').fill('binu das');
  await scene.getByRole('searchbox').press('Enter');
  await scene.getByText('Press ↑ or ↓ to choose an invoice.').waitFor();
  expect(await list(scene).locator('[data-row][aria-current]').count()).toBe(0);
});

test('the open invoice can not be printed while a search shows only others', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  const pane = scene.getByRole('region', { name: 'Detail' });
  // The first row opens without a click, so the test waits for it before it searches for another
  // patient.
  await pane.getByRole('heading', { name: 'Sheela George' }).waitFor();
  await scene.getByRole('searchbox').fill('Thomas');
  expect(await rows(scene)).toEqual(['R1-002']);
  expect(await pane.innerText()).toBe('Choose an invoice to print, send or hand over its report (↑ ↓ moves)');
  // The earlier search only hid the open report and didn't close it. As soon as the text fits
  // again, the pane returns without a click on the row.
  await scene.getByRole('searchbox').fill('she');
  await pane.getByRole('button', { name: 'P Print report' }).waitFor();
});

const pane = (scene: SceneWindow) => scene.getByRole('region', { name: 'Detail' });
const patient = (scene: SceneWindow, name: string) => pane(scene).getByRole('heading', { name }).waitFor();

// The pane changes only if the new view doesn't hold the open report. R1-010 is in “To hand over”
// and in “Revised”, so it stays open between these two. When the new view has no rows at all, the
// pane must become empty instead of keeping the last patient.
test('if the chosen view does not list the open report, the view’s first report opens', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  await patient(scene, 'Sheela George');
  await view(scene, 'Handed over').click();
  await patient(scene, 'Asha Pillai');
  await view(scene, 'To hand over').click();
  await list(scene).getByRole('button', { name: 'R1-010 Fathima Beevi' }).click();
  await view(scene, 'Revised').click();
  await patient(scene, 'Fathima Beevi');

  await scene.hold('workInvoiceList');
  await scene.finishSync();
  await scene.answer('workInvoiceList', dayPage([]));
  await view(scene, 'Handed over').click();
  expect(await pane(scene).innerText()).toBe('Choose an invoice to print, send or hand over its report (↑ ↓ moves)');
});

test('a view that is chosen during a search opens the first report found there, and choosing it again changes nothing', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  await patient(scene, 'Sheela George');
  await scene.getByRole('searchbox').fill('asha');
  await view(scene, 'Handed over').click();
  await patient(scene, 'Asha Pillai');
  await scene.getByRole('searchbox').fill('');
  await view(scene, 'To hand over').click();
  await patient(scene, 'Sheela George');
  // The made-up answer also changes the names, so the open R1-042 is now headed “Patient 42”. It
  // stays open although “To hand over” no longer holds it.
  await handedOver(scene, 42);
  await patient(scene, 'Patient 42');
  await lookUp(scene);
  // A press on the active view must not run `chooseView`. That would find R1-042 missing from the
  // view and open R1-002 in its place.
  await view(scene, 'To hand over').click();
  await lookUp(scene);
  await patient(scene, 'Patient 42');
});

test('after a reload, a report that the list does not show can not be printed, and Enter in the empty search opens none', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  const unlisted = 'Choose an invoice to print, send or hand over its report (↑ ↓ moves)';
  await view(scene, 'Handed over').click();
  await patient(scene, 'Asha Pillai');
  // The reload resets the view to “To hand over”, which doesn't hold the handed-over report that
  // was open. It must therefore not open again, or it could be printed without a visible row.
  await scene.reload();
  await expect.poll(() => rows(scene)).toEqual(['R1-042', 'R1-002', 'R1-003', 'R1-010']);
  await scene.finishSync();
  expect(await pane(scene).innerText()).toBe(unlisted);
  await scene.getByRole('searchbox').press('Enter');
  await lookUp(scene);
  expect(await pane(scene).innerText()).toBe(unlisted);
  await view(scene, 'Revised').click();
  await patient(scene, 'Fathima Beevi');
  // R1-010 was opened under “Revised” but is also in “To hand over”, the view after a reload, so
  // this time the last report does open again.
  await scene.reload();
  await patient(scene, 'Fathima Beevi');
});

// Enter lists and opens R1-001 although it is in “Handed over” and the active view is “To hand
// over”. Escape clears the search and brings back the four rows of the view. The printed id then
// proves that R1-001, which has no row any more, is still the open report.
test('a report of another view that was found by its number stays open when the search is cleared', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  await scene.getByRole('searchbox').fill('1');
  await scene.keyboard.press('Enter');
  await patient(scene, 'Asha Pillai');
  expect(await rows(scene)).toEqual(['R1-001']);
  await lookUp(scene);
  await scene.getByRole('searchbox').click();
  for (const key of ['Escape', 'Enter', 'p']) await scene.keyboard.press(key);
  await expect.poll(() => printed(scene)).toEqual([invoiceLine(1).patientInvoiceId]);
  expect(await rows(scene)).toEqual(['R1-042', 'R1-002', 'R1-003', 'R1-010']);
});

// The only invoice is handed over, so the active view is empty and the row exists only because of
// Enter. Had it opened, it would stay in the pane after Escape, as in the test above. The empty
// pane shows that it didn't.
test('a report that only Enter has listed doesn’t open by itself, and isn’t open after Esc', async () => {
  const scene = await openScene('front-desk/handover/Empty');
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  await scene.answer(
    'workInvoiceList',
    dayPage([invoiceLine(1, { tests: [lineTest('CBC', 'released')], stage: 'handed-over' })]),
  );
  await scene.getByRole('searchbox').fill('patient');
  await scene.keyboard.press('Enter');
  await expect.poll(() => rows(scene)).toEqual(['R1-001']);
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  await expect.poll(() => rows(scene)).toEqual([]);
  expect(await pane(scene).innerText()).toMatch(/^Choose an invoice/);
});

// The view changes at once, but the move to its first report is refused while the question has no
// answer. The pane must keep the old report with its question, and the answer must still be
// recorded exactly once.
test('a question about the open report stays visible when another view is chosen', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  await list(scene).getByRole('button', { name: 'R1-002 Thomas Kurian' }).click();
  await scene.getByRole('button', { name: 'P Print report' }).click();
  const question = scene.getByRole('dialog', { name: 'Did it print?' });
  await question.waitFor();
  await view(scene, 'Handed over').click();
  await scene.getByText('The answer to “Did it print?” is not saved.').waitFor();
  await question.waitFor();
  await view(scene, 'To hand over').click();
  await question.getByRole('button', { name: 'Y Yes, it printed' }).click();
  await expect.poll(() => scene.calls('confirmPrinted')).toHaveLength(1);
});

test('a report of an earlier day that was handed over today is listed as such, and can be found', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  // R1-042 has to be listed before the sync. Only then do the two empty answers below make it
  // disappear from both lists, as happens when someone hands it over.
  await expect.poll(() => rows(scene)).toContain('R1-042');
  await scene.hold('workInvoiceList', 'openWorkInvoices');
  await scene.finishSync();
  await scene.answer('workInvoiceList', dayPage([]));
  await scene.answer('openWorkInvoices', []);
  const given = invoiceLine(42, {
    tests: [lineTest('CBC', 'released')],
    stage: 'handed-over',
    placedAt: at('17:05', '2026-11-07'),
  });
  const asked = await scene.calls('workInvoiceList');
  // The screen asks for the vanished invoice by its day and its id. `String` joins a list of ids
  // into one text, in which `includes` can look for the id.
  const isOfIt = ([day, ids]: unknown[]) => day === '2026-11-07' && String(ids).includes(given.patientInvoiceId);
  // The request may have been made more than once, so the same answer is given as often as it was
  // asked.
  for (const _ of asked.filter(isOfIt)) await scene.answer('workInvoiceList', dayPage([given], '2026-11-07'));
  await view(scene, 'Handed over').click();
  await scene.getByRole('searchbox').fill('R1-042');
  await expect.poll(() => rows(scene)).toEqual(['R1-042']);
});

// A cancelled invoice is in no view, so its row loses its place in the list while the question is
// open. The paper may already have been printed, so Y must still record the answer.
test('the question whether a report printed stays until it is answered, even if the invoice is cancelled', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  await list(scene).getByRole('button', { name: 'R1-002 Thomas Kurian' }).click();
  await scene.getByRole('button', { name: 'P Print report' }).click();
  await scene.getByRole('dialog', { name: 'Did it print?' }).waitFor();
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  await scene.answer('workInvoiceList', dayPage([invoiceLine(2, { tests: [lineTest('CBC', 'released')], cancelled: true })]));
  await scene.getByRole('region', { name: 'Detail' }).getByText('Cancelled').first().waitFor();
  await scene.keyboard.press('y');
  expect(await scene.calls('confirmPrinted')).toEqual([[{ confirmId: 'print' }]]);
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
});

test('the shortcuts P and Y also work on a Malayalam keyboard', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  const keyboard = await scene.context().newCDPSession(scene);
  // The event is sent through the browser's debugging protocol, so that `key` can be a Malayalam
  // letter while `code` names the physical key. A shortcut that compared only `key` with “p” would
  // fail here.
  const press = (key: string, code: string) => keyboard.send('Input.dispatchKeyEvent', { type: 'keyDown', key, code, text: key });
  await list(scene).getByRole('button', { name: 'R1-002 Thomas Kurian' }).click();
  await scene.getByRole('button', { name: 'P Print report' }).waitFor();
  await press('ജ', 'KeyP');
  await scene.getByRole('dialog', { name: 'Did it print?' }).waitFor();
  await press('ബ', 'KeyY');
  await expect.poll(() => scene.calls('confirmPrinted')).toEqual([[{ confirmId: 'print' }]]);
});

// The first search doesn't fit R1-002, so the pane and its question are hidden. Enter then tries
// to open another report and is refused. The screen notes “she” as the text of the refusal and
// shows the pane again. Typing “sheela” makes the noted text differ from the search, so the pane
// is hidden once more.
test('a search does not hide the reason why the open invoice can not be left', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  await list(scene).getByRole('button', { name: 'R1-002 Thomas Kurian' }).click();
  await scene.getByRole('button', { name: 'P Print report' }).click();
  const question = scene.getByRole('dialog', { name: 'Did it print?' });
  await question.waitFor();
  await scene.getByRole('searchbox').fill('she');
  await question.waitFor({ state: 'hidden' });
  await scene.keyboard.press('Enter');
  await scene.getByText('The answer to “Did it print?” is not saved. Choose that invoice again to leave without it.').waitFor();
  await question.waitFor();
  await scene.getByRole('searchbox').fill('sheela');
  await question.waitFor({ state: 'hidden' });
});

test('if a report is printed again and cancelled, the message no longer says that it was printed', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  await scene.hold('printReport');
  await list(scene).getByRole('button', { name: 'R1-002 Thomas Kurian' }).click();
  const print = scene.getByRole('button', { name: 'P Print report' });
  await print.click();
  await scene.answer('printReport', { outcome: 'printed' });
  const printed = scene.getByText(/^Printed the report of/);
  await printed.waitFor();
  await lookUp(scene);
  await print.click();
  await scene.answer('printReport', { outcome: 'cancelled' });
  await scene.getByText('Printing was cancelled. Nothing was recorded.').waitFor();
  expect(await printed.count()).toBe(0);
});

// R1-010 is in both views, so the same report stays open and isn't built anew. The focus must
// remain on the pressed pill, or the next key would go to the print button.
test('after a report is printed, choosing another view that lists it doesn’t move the focus to “Print report”', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  await scene.hold('printReport');
  await list(scene)
    .getByRole('button', { name: /^R1-010/ })
    .click();
  await scene.getByRole('button', { name: 'P Print report' }).click();
  await scene.answer('printReport', { outcome: 'printed' });
  await scene.getByText(/^Printed the report of/).waitFor();
  await lookUp(scene);
  await view(scene, 'Revised').click();
  await expect.poll(() => rows(scene)).toEqual(['R1-010']);
  expect(await scene.evaluate(() => document.activeElement?.textContent)).toMatch(/^Revised/);
});

/** Simulates a sync after which one of the four listed reports is handed over. */
async function handedOver(scene: SceneWindow, number: number) {
  await scene.hold('workInvoiceList', 'openWorkInvoices');
  await scene.finishSync();
  const [earlier, ...lines] = [42, 2, 3, 10].map(one =>
    invoiceLine(one, { tests: [lineTest('CBC', 'released')], ...(one === number && { stage: 'handed-over' }) }),
  );
  await scene.answer('workInvoiceList', dayPage(lines));
  await scene.answer('openWorkInvoices', earlier ? [{ ...earlier, placedAt: at('17:05', '2026-11-07') }] : []);
}
/**
 * `getAttribute` waits until a row has the focus, so a test that loses the focus from the list
 * fails by timing out.
 */
const focusedRow = (scene: SceneWindow) => list(scene).locator('[data-row]:focus').getAttribute('aria-label');
const printed = async (scene: SceneWindow) => (await scene.calls('printReport')).map(([id]) => id);

test('if a colleague hands over the selected report, no other report is printed in its place', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  await list(scene).locator('[data-row]').first().focus();
  await scene.keyboard.press('ArrowDown');
  await scene.getByRole('button', { name: 'P Print report' }).waitFor();
  await handedOver(scene, 2);
  // R1-002 is no longer in the view, yet its row stays in place with the focus. It still has the
  // old name because the new items don't contain it. Without this row the selection would slide to
  // R1-003, and P would print that one.
  expect([await focusedRow(scene), await rows(scene)]).toEqual([
    'R1-002 Thomas Kurian',
    ['R1-042', 'R1-002', 'R1-003', 'R1-010'],
  ]);
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('p');
  await expect.poll(() => printed(scene)).toEqual([invoiceLine(2).patientInvoiceId]);
});

test('after a report is printed the next row keeps its position, and Esc returns to the printed one', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  // The row is found by its number only, because the sync changes the patient's name to “Patient
  // 3” while its position is compared.
  const next = list(scene).getByRole('button', { name: /^R1-003/ });
  const place = await next.boundingBox();
  await list(scene).getByRole('button', { name: 'R1-002 Thomas Kurian' }).click();
  await scene.getByRole('button', { name: 'P Print report' }).click();
  await scene.getByRole('dialog', { name: 'Did it print?' }).waitFor();
  await scene.keyboard.press('y');
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  await handedOver(scene, 2);
  expect(await next.boundingBox()).toEqual(place);
  await scene.keyboard.press('Escape');
  expect(await focusedRow(scene)).toMatch(/^R1-002/);
  await scene.keyboard.press('ArrowDown');
  // The one disabled row is R1-002, which is kept only to hold its place. The arrow key must still
  // be able to start from it and reach R1-003.
  expect([await focusedRow(scene), await list(scene).locator('[aria-disabled]').count()]).toEqual(['R1-003 Patient 3', 1]);
  await scene.getByRole('button', { name: 'P Print report' }).waitFor();
  await scene.keyboard.press('p');
  await expect.poll(() => printed(scene)).toEqual([2, 3].map(number => invoiceLine(number).patientInvoiceId));
});

/**
 * `boundingBox` gives null for an element that isn't visible. Failing here keeps a hidden button
 * from counting as one that covers nothing.
 */
const placeOf = async (button: Locator) => (await button.boundingBox()) ?? expect.fail('It is not in sight');

/** Clicks a button that opens a question, and counts the answers that then cover the clicked button. */
async function answersUnder(scene: SceneWindow, button: Locator) {
  // The place is measured before the click, because the question may move or replace the button.
  const place = await placeOf(button);
  await button.click();
  const answers = scene.getByRole('dialog').getByRole('button', { name: /printed|sent$/i });
  // Exactly two answers must be there before they are measured. Otherwise an empty list would give
  // 0 and the test would pass without a question.
  await expect.poll(() => answers.count()).toBe(2);
  const isUnder = async (answer: Locator) => {
    const { x, y, width, height } = await placeOf(answer);
    // Two boxes overlap only if they do so in both directions. If the button reaches from x = 100
    // to 180, an answer that starts at 180 is beside it, while one that starts at 179 is under the
    // pointer if their heights overlap too. A second click of a double click would then give an
    // answer by mistake.
    const isBeside = x >= place.x + place.width || x + width <= place.x;
    return !isBeside && y < place.y + place.height && y + height > place.y;
  };
  const under = await Promise.all((await answers.all()).map(isUnder));
  return under.filter(Boolean).length;
}

test.each([1100, 1280, 1920])('no answer of a question covers the button that opened it, in a window %i px wide', async width => {
  const scene = await openScene('front-desk/handover/Reports', { viewport: { width, height: 800 } });
  await list(scene).getByRole('button', { name: 'R1-002 Thomas Kurian' }).click();
  const print = scene.getByRole('button', { name: 'P Print report' });
  expect(await answersUnder(scene, print)).toBe(0);
  await lookUp(scene);
  // N answers the first question, so that only the two answers of the next one are counted.
  await scene.keyboard.press('n');
  await scene.getByRole('button', { name: 'Send report' }).click();
  await scene.getByRole('menuitem', { name: 'W On WhatsApp' }).click();
  expect(await answersUnder(scene, scene.getByRole('button', { name: 'Open WhatsApp' }))).toBe(0);
});

// The user moves on while the answer is still being saved. If saving is refused, the first report
// must stay open with its question, because leaving would lose the answer. On the second attempt
// the save succeeds, and the move that was waiting for it goes through.
test.each(['click', 'ArrowDown'])('the next report opens by %s only once the answer for the last print is saved', async way => {
  const scene = await openScene('front-desk/handover/Reports');
  const pane = scene.getByRole('region', { name: 'Detail' });
  const next = list(scene).getByRole('button', { name: 'R1-003 Lakshmi Iyer' });
  const goOn = () => (way === 'click' ? next.click() : scene.keyboard.press(way));
  await list(scene).getByRole('button', { name: 'R1-002 Thomas Kurian' }).click();
  await scene.getByRole('button', { name: 'P Print report' }).click();
  const yes = scene.getByRole('button', { name: 'Y Yes, it printed' });
  await yes.waitFor();
  await scene.hold('confirmPrinted');
  await lookUp(scene);
  await yes.click();
  await goOn();
  await scene.refuse('confirmPrinted', 'SERVER_ERROR');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  await pane.getByRole('heading', { name: 'Thomas Kurian' }).waitFor();

  await scene.keyboard.press('Escape');
  await lookUp(scene);
  await yes.click();
  await goOn();
  await scene.answer('confirmPrinted', undefined);
  await pane.getByRole('heading', { name: 'Lakshmi Iyer' }).waitFor();
});

// Two moves are requested while the save is pending: first to a report of “Handed over”, then back
// to the one already open. The later choice must win, so the end of the save must not carry out
// the first move.
test('the open report stays if the user chooses another view and returns while the answer “Yes, it printed” is being saved', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  await list(scene).getByRole('button', { name: 'R1-002 Thomas Kurian' }).click();
  await scene.getByRole('button', { name: 'P Print report' }).click();
  const yes = scene.getByRole('button', { name: 'Y Yes, it printed' });
  await yes.waitFor();
  await scene.hold('confirmPrinted');
  await lookUp(scene);
  await yes.click();
  await view(scene, 'Handed over').click();
  await view(scene, 'To hand over').click();
  await scene.answer('confirmPrinted', undefined);
  await scene.getByRole('dialog').waitFor({ state: 'detached' });
  await patient(scene, 'Thomas Kurian');
});

test('the Down key opens the next report while the printed one is reloaded', async () => {
  const scene = await openScene('front-desk/handover/Reports');
  await list(scene).getByRole('button', { name: 'R1-002 Thomas Kurian' }).click();
  await scene.getByRole('button', { name: 'P Print report' }).click();
  const question = scene.getByRole('dialog', { name: 'Did it print?' });
  await question.waitFor();
  // This request is never answered, so the printed report stays in the middle of its reload. The
  // arrow key must not wait for it.
  await scene.hold('prepareReport');
  await lookUp(scene);
  await scene.keyboard.press('y');
  await question.waitFor({ state: 'detached' });
  await scene.keyboard.press('ArrowDown');
  await scene.getByRole('region', { name: 'Detail' }).getByRole('heading', { name: 'Lakshmi Iyer' }).waitFor();
});
