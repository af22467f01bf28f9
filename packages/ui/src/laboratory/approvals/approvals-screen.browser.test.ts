/*
 * Drives the approvals screen with keys and clicks on made-up invoices and checks where the focus
 * is, which invoice is open and whether a dialog has appeared. The main concern is keys that
 * arrive too early or were meant for a test that has just disappeared: they must not decide
 * another one. To produce such races, tests hold calls of the bridge and answer or refuse them by
 * hand, so the order of hold, key press and answer matters. A colleague's decisions are sent
 * directly to the bridge, and the screen learns of them when it reads again.
 */
import { expect, test } from 'vitest';
import type { PageOptions } from '../../../../ui-kit/test/pages.ts';
import { bloodCount, glucose, lineOfViews, smear, urine } from '../../../page/made-up-approvals.ts';
import { dayPage } from '../../../page/made-up-invoices.ts';
import { letPass, lookUp, openScene, type SceneWindow, typeElsewhere } from '../../../test/scene.ts';

/**
 * Returns once the first test has been read and has its button. A test that started earlier could
 * press keys while the panel is still loading and ignoring them.
 */
const open = async (options?: PageOptions) => {
  const opened = await openScene('laboratory/approvals/Waiting', options);
  await opened
    .getByRole('button', { name: /^Choose / })
    .first()
    .waitFor();
  return opened;
};
/**
 * Passed as `clockAt`, it stops the clock of the page. Time then moves on when a test advances it,
 * so delays and repeated readings happen at a known point.
 */
const NOON = '2026-11-08T06:30:00Z';
/**
 * The index counts from 0 in the order of the list: 0 is R1-003 of yesterday, 1 is R1-007, 2 is
 * R1-008 and 3 is R1-009.
 */
const rows = (scene: SceneWindow) => scene.getByRole('list', { name: 'Approvals' }).getByRole('button');
/**
 * Gives null if the focused element has no label, for example the page body after the focused test
 * has disappeared.
 */
const focused = (scene: SceneWindow) => scene.evaluate(() => document.activeElement?.getAttribute('aria-label'));
/**
 * A test, or one of its buttons, must have the focus, because the panel listens for shortcuts on
 * the cards. The function returns after Enter without waiting for the approval, so callers wait
 * for its effect, usually by polling the focus.
 */
async function approve(scene: SceneWindow, key = 'a') {
  // The panel ignores keys pressed too soon after new tests appear, so the user must first have
  // had time to see them.
  await lookUp(scene);
  await scene.keyboard.press(key);
  // Until the dialog has its text box, the letters of the password would go to the panel.
  await scene.getByRole('textbox', { name: 'Password or PIN' }).waitFor();
  await scene.keyboard.type('right');
  await scene.keyboard.press('Enter');
}

// Covers the whole list: six tests of four invoices, decided singly, as a ticked pair and by
// sending back.
test('an approver decides one invoice after another with the keyboard alone', async () => {
  const scene = await open();
  // Yesterday's invoice comes first. It opens by itself, without taking the focus.
  const codes = (await rows(scene).allInnerTexts()).map(row => row.split('\n')[3]);
  // The fourth line of a row contains its tests. The date stands before them only for the invoice
  // of the earlier day.
  expect(codes).toEqual(['7 Nov · ALP', 'CBC · FBS', 'URINE', 'PAP · FBS']);
  await rows(scene).nth(2).click();
  await scene.getByRole('button', { name: 'Choose URINE of R1-008' }).focus();
  await approve(scene);
  // The tests of the next invoice are read first, so the focus arrives after a delay and has to be
  // polled.
  await expect.poll(() => focused(scene)).toBe('Choose PAP of R1-009');
  expect(await scene.getByRole('status').innerText()).toBe('1 test of R1-008 Patient 8 approved and released.');
  // The Enter that confirmed the approval is still held down. Its repeats must not tick the next test.
  for (let times = 0; times < 4; times++) await scene.keyboard.down('Enter');
  await scene.keyboard.up('Enter');
  // Space or Enter on this button ticks the test, so an unpressed button shows that the repeats
  // had no effect.
  expect(await scene.getByRole('button', { name: 'Choose PAP of R1-009', pressed: false }).count()).toBe(1);
  await approve(scene);
  // The approved test had the focus and has disappeared, so the next test gets the focus.
  await expect.poll(() => focused(scene)).toBe('Choose FBS of R1-009');
  await approve(scene);
  // R1-009 was the last invoice in the list, so the nearest one above it opens.
  await expect.poll(() => focused(scene)).toBe('Choose CBC of R1-007');
  await lookUp(scene);
  // Ticks CBC, moves down to FBS and ticks that too. With two ticks, A approves both in a single
  // dialog, so the next focus is already on the last invoice, R1-003.
  await scene.keyboard.press('Space');
  await scene.keyboard.press('ArrowDown');
  await scene.keyboard.press('Space');
  await approve(scene);
  await expect.poll(() => focused(scene)).toBe('Choose ALP of R1-003');
  await lookUp(scene);
  await scene.keyboard.press('b');
  // B has opened the dialog for sending back, so these letters become the note, which is required.
  await scene.keyboard.type('Repeat');
  await scene.keyboard.press('Enter');
  await scene.getByText('Nothing waiting for approval').waitFor();
  await scene.getByText('0 tests waiting').waitFor();
});

test('a STAT test is marked beside its name', async () => {
  const scene = await open();
  await rows(scene).nth(2).click();
  // The search is limited to the card of this test, so a mark elsewhere on the screen wouldn't be
  // enough.
  await scene.getByRole('region', { name: 'URINE of R1-008' }).getByText('STAT', { exact: true }).waitFor();
});

// Covers both ways in which a next test gets the focus. FBS is already shown below CBC, whereas
// PAP belongs to an invoice that has to be opened first.
test.each([
  { row: 1, first: 'CBC of R1-007', next: 'FBS of R1-007', of: 'of the same invoice' },
  { row: 2, first: 'URINE of R1-008', next: 'PAP of R1-009', of: 'of the next invoice' },
])('the Down key pressed at once after an approval doesn’t skip the next test, $of', async ({ row, first, next }) => {
  const scene = await open({ clockAt: NOON });
  await rows(scene).nth(row).click();
  await scene.getByRole('button', { name: `Choose ${first}` }).focus();
  await approve(scene);
  await expect.poll(() => focused(scene)).toBe(`Choose ${next}`);
  // The panel uses a separate waiting time for arrow keys, `UNSEEN_MS`, and `REACTS_MS` for the
  // other keys. After 400 ms the Down key must still count as too early. The A after it must then
  // not approve the test that kept the focus, because the user believes they have moved on.
  await scene.clock.runFor(400);
  for (const key of ['ArrowDown', 'a']) await scene.keyboard.press(key);
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect([await focused(scene), await scene.getByRole('dialog').count()]).toEqual([`Choose ${next}`, 0]);
});

// The panel has no shortcut for Home or End, so the focus stays on CBC. A user who expected it to
// move would approve the wrong test with A.
test('Home and End pressed on a test open no other invoice, and A pressed at once after them approves nothing', async () => {
  const scene = await open();
  await rows(scene).nth(1).click();
  for (const key of ['End', 'Home']) {
    await scene.getByRole('button', { name: 'Choose CBC of R1-007' }).focus();
    for (const pressed of [key, 'a']) await scene.keyboard.press(pressed);
    await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
    expect([await focused(scene), await scene.getByRole('dialog').count()]).toEqual(['Choose CBC of R1-007', 0]);
    // Closes the notice. Otherwise the second round could find the one from the first round and
    // pass without a new one.
    await scene.keyboard.press('Escape');
  }
});

test('the message about a decision stays until the next one begins, and moves nothing when it appears or disappears', async () => {
  const scene = await open();
  await scene
    .getByRole('button', { name: /^Choose / })
    .first()
    .focus();
  // The upper edge of the list in pixels. It would change if the message took up space above the
  // list.
  const top = async () => (await scene.locator('[data-mailbox]').boundingBox())?.y;
  const before = await top();
  // The message is in the top bar, so no empty line is reserved for it above the list.
  expect(before).toBe((await scene.getByRole('main').boundingBox())?.y);
  await approve(scene);
  const said = scene.getByRole('status').getByText('approved and released.');
  await said.waitFor();
  expect(await top()).toBe(before);
  await lookUp(scene);
  // Opening the dialog already begins the next decision. Cancelling it must not bring the old
  // message back.
  await scene.keyboard.press('b');
  await scene.getByRole('dialog').waitFor();
  await scene.keyboard.press('Escape');
  expect([await said.count(), await top()]).toEqual([0, before]);
});

test('a click on the open invoice keeps the focus in the list, and Enter then moves it to the first test', async () => {
  const scene = await open();
  const row = rows(scene).nth(1);
  // The first click opens the invoice, and the second one hits the row that is already open.
  for (let times = 0; times < 2; times++) await row.click();
  expect(await focused(scene)).toBe(await row.getAttribute('aria-label'));
  await scene.keyboard.press('Enter');
  await expect.poll(() => focused(scene)).toBe('Choose CBC of R1-007');
  // The Enter that moved the focus must not also tick the test it arrived at.
  expect(await scene.getByRole('button', { name: /^Choose /, pressed: true }).count()).toBe(0);
});

test('the shortcuts of a test work on each of its buttons, and the menu’s counts are updated after a decision', async () => {
  const scene = await open();
  await rows(scene).nth(1).click();
  // The focus is on a button inside the card, not on the one that chooses the test. The arrow key
  // must still move from card to card.
  await scene.getByRole('button', { name: 'Approve (A) CBC of R1-007' }).focus();
  await scene.keyboard.press('ArrowDown');
  await expect.poll(() => focused(scene)).toBe('Choose FBS of R1-007');
  await scene.getByRole('button', { name: 'Send back (B) FBS of R1-007' }).focus();
  // Calls add up from the start of the scene, so the number before the decision is needed to show
  // that exactly one more follows.
  const counted = (await scene.calls('statusChanged')).length;
  // A is pressed while the button for sending back has the focus. The letter decides what happens,
  // not the focused button.
  await approve(scene);
  await scene.getByText('1 test of R1-007 Patient 7 approved and released.').waitFor();
  expect((await scene.calls('statusChanged')).length).toBe(counted + 1);
});

test('the next invoice opens before a busy day is read again', async () => {
  const scene = await open();
  await rows(scene).nth(2).click();
  await scene.getByRole('button', { name: 'Choose URINE of R1-008' }).focus();
  // This call is not answered in this test, so the next invoice can open only from what the screen
  // has already read.
  await scene.hold('openWorkInvoices');
  await approve(scene);
  await expect.poll(() => focused(scene)).toBe('Choose PAP of R1-009');
});

test('a response from before a decision does not bring the decided test back', async () => {
  // The clock is stopped, so that the day isn't read once more by itself. That reading would replace the late one tested here.
  const scene = await open({ clockAt: NOON });
  await rows(scene).nth(2).click();
  await scene.getByRole('button', { name: 'Choose URINE of R1-008' }).focus();
  // Both calls are held so that the list is requested before the approval is complete but answered
  // after it.
  await scene.hold('workInvoiceList', 'approve');
  await approve(scene);
  await scene.getByRole('button', { name: 'Approving…' }).waitFor();
  await scene.finishSync();
  await scene.answer('approve', []);
  await expect.poll(() => focused(scene)).toBe('Choose PAP of R1-009');
  // Two separate views are needed, because the next line changes the stage of one, while the late
  // answer must still show the test as submitted.
  const [before, decided] = [urine(8), urine(8)];
  decided.state.stage = 'released';
  // This answer still contains the approved URINE of Patient 8. The screen must hide it, although
  // it is the newest answer received.
  await scene.answer('workInvoiceList', dayPage([lineOfViews([before]), lineOfViews([smear(9)])]));
  const waiting = rows(scene).and(scene.locator(':not([aria-disabled])'));
  const names = (...patients: RegExp[]) => patients.map(name => expect.stringMatching(name));
  // Patient 7 is gone because the answer leaves that invoice out. Patient 3 stays, because
  // invoices of earlier days come from another call, `openWorkInvoices`.
  await expect.poll(() => waiting.allInnerTexts()).toEqual(names(/^Patient 3/, /^Patient 9/));
  // A response from after the decision includes the newly submitted test.
  await scene.finishSync();
  await scene.answer('workInvoiceList', dayPage([lineOfViews([decided, bloodCount(8)]), lineOfViews([smear(9)])]));
  // Patient 8 returns because of the new blood count. Hiding applies to the decided test and not
  // to its whole invoice.
  await expect.poll(() => waiting.allInnerTexts()).toEqual(names(/^Patient 3/, /^Patient 8/, /^Patient 9/));
});

test('two tests decided in quick succession stay hidden, even if a list requested between the decisions shows the second', async () => {
  const scene = await open({ clockAt: NOON });
  await rows(scene).nth(1).click();
  await scene.getByRole('button', { name: 'Choose CBC of R1-007' }).focus();
  await scene.hold('workInvoiceList');
  await approve(scene);
  await expect.poll(() => focused(scene)).toBe('Choose FBS of R1-007');
  // Time passes before the second decision, so the screen requests the list again.
  await approve(scene);
  await expect.poll(() => focused(scene)).toBe('Choose URINE of R1-008');
  // Shows the state between the two decisions: CBC is gone, but FBS still seems to be waiting.
  await scene.answer('workInvoiceList', dayPage([lineOfViews([glucose(7)]), lineOfViews([urine(8)])]));
  // The two are ALP of R1-003 and URINE of R1-008. If the decided FBS came back, there would be
  // three.
  await scene.getByText('2 tests waiting').waitFor();
  expect(await focused(scene)).toBe('Choose URINE of R1-008');
});

test('a test that was sent back and submitted again appears with its new values, and a colleague can decide it', async () => {
  const scene = await open({ clockAt: NOON });
  const count = scene.getByRole('button', { name: 'Choose CBC of R1-007' });
  await rows(scene).nth(1).click();
  await count.focus();
  // From here on, the screen learns of the new submission only through the answer given below.
  await scene.hold('workInvoiceList');
  await lookUp(scene);
  await scene.keyboard.press('b');
  await scene.keyboard.type('Repeat');
  await scene.keyboard.press('Enter');
  await expect.poll(() => focused(scene)).toBe('Choose FBS of R1-007');
  // Holds the reading of the test itself, to separate the moment when the list names it again from
  // the moment when its new values arrive.
  await scene.hold('test');
  await scene.finishSync();
  await scene.answer('workInvoiceList', dayPage([lineOfViews([bloodCount(7), glucose(7)])]));
  // The list says that CBC is waiting again, but its values have not been read. The card with the
  // old values must not reappear meanwhile.
  expect(await count.count()).toBe(0);
  await scene.answer('test', { ...bloodCount(7), test: { ...bloodCount(7).test, name: 'Corrected count' } });
  await scene.getByText('Corrected count').waitFor();

  await count.focus();
  await scene.finishSync();
  // A colleague has now decided CBC, so the list no longer contains it. That the user once decided
  // the same test must not prevent this from being noticed.
  await scene.answer('workInvoiceList', dayPage([lineOfViews([glucose(7)])]));
  await count.waitFor({ state: 'detached' });
  // The next test doesn't get the focus, because the next keys were meant for the one that has disappeared.
  expect(await focused(scene)).toBe(null);
});

test('changed values are read again even if another test of the invoice is decided meanwhile', async () => {
  const scene = await open({ clockAt: NOON });
  await rows(scene).nth(1).click();
  await scene.getByRole('button', { name: 'Choose CBC of R1-007' }).focus();
  await scene.hold('approve', 'test', 'workInvoiceList');
  await approve(scene);
  // After this refusal the panel tells the screen to read the invoices and reads the tests again
  // itself.
  await scene.refuse('approve', 'LAB_STALE');
  await scene.clock.runFor(300);
  // FBS is missing here, so the set of waiting tests changes while CBC is still being read. This
  // must not cancel the new reading of CBC.
  await scene.answer('workInvoiceList', dayPage([lineOfViews([bloodCount(7)])]));
  // The requests that were sent first, for both tests, are obsolete. Only the third one is answered.
  await scene.answer('test', { ...bloodCount(7), test: { ...bloodCount(7).test, name: 'Corrected count' } }, 2);
  // The panel leaves the dialog open after such a refusal, so it is enough that the corrected card
  // exists in the page behind it.
  await scene.getByText('Corrected count').waitFor({ state: 'attached' });
});

test('the next test does not take the focus from a user who is typing elsewhere', async () => {
  const scene = await open({ clockAt: NOON });
  await rows(scene).nth(2).click();
  await scene.getByRole('button', { name: 'Choose URINE of R1-008' }).focus();
  // Marks where the calls for the next invoice begin. The earlier ones were answered before the
  // hold.
  const before = (await scene.calls('test')).length;
  await scene.hold('test');
  await approve(scene);
  await scene.getByRole('heading', { name: 'Patient 9' }).waitFor();
  // The user goes elsewhere while the tests are still loading. After their arrival it would be too
  // late to test this.
  await typeElsewhere(scene);
  // The answer is chosen by the id in the request, so the order of the requests and repeated ones
  // for the same test don't matter.
  for (const [id] of (await scene.calls('test')).slice(before)) {
    await scene.answer('test', id === smear(9).labTestId ? smear(9) : glucose(9));
  }
  await scene.getByRole('button', { name: 'Choose PAP of R1-009' }).waitFor();
  expect(await focused(scene)).toBe('Elsewhere');
});

test('another day shows only its own invoices', async () => {
  const scene = await open();
  await rows(scene).nth(1).click();
  await scene.getByRole('button', { name: 'Previous day' }).click();
  await scene.getByRole('button', { name: 'Choose ALP of R1-003' }).waitFor();
  // Yesterday has one invoice with one test, ALP.
  expect([await rows(scene).count(), await scene.getByText('1 test waiting').count()]).toEqual([1, 1]);
  await scene.getByRole('button', { name: 'Today' }).click();
  // Today also lists the open invoice of yesterday: ALP, CBC and FBS, URINE, PAP and FBS make six.
  await scene.getByText('6 tests waiting').waitFor();

  // Enter is held down until today shows and "Previous day" has the focus. Its repeats must not go back a day again.
  await scene.getByRole('button', { name: 'Previous day' }).click();
  await scene.getByRole('button', { name: 'Next day' }).focus();
  for (let times = 0; times < 4; times++) await scene.keyboard.down('Enter');
  await scene.keyboard.up('Enter');
  await scene.getByText('6 tests waiting').waitFor();
  expect(await focused(scene)).toBe('Previous day');
});

test('a list that can’t be read says why, keeps its rows and is read again', async () => {
  const scene = await open();
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  await scene.refuse('workInvoiceList', 'FORBIDDEN');
  const words = 'You don’t have permission to see results waiting for approval. Ask your administrator.';
  await scene.getByText(words).waitFor();
  // All four rows are still there, and the last report of a reading problem had the single
  // argument true.
  expect([await rows(scene).count(), (await scene.calls('reportReadProblem')).at(-1)]).toEqual([4, [true]]);
  await scene.finishSync();
  await scene.answer('workInvoiceList', dayPage([]));
  // Even an empty day is a successful reading, so the message goes away.
  await scene.getByText(words).waitFor({ state: 'detached' });
});

test('an approved test disappears before its invoice is read again, and the next one gets the focus', async () => {
  const scene = await open({ clockAt: NOON });
  await rows(scene).nth(1).click();
  await scene.getByRole('button', { name: 'Choose CBC of R1-007' }).focus();
  // The list stays unanswered, so the test can disappear only because the screen remembers the
  // decision.
  await scene.hold('workInvoiceList');
  await approve(scene);
  await expect.poll(() => focused(scene)).toBe('Choose FBS of R1-007');
  expect(await scene.getByRole('button', { name: 'Choose CBC of R1-007' }).count()).toBe(0);
});

test('a test is not sent back if the bench has corrected its values meanwhile', async () => {
  const scene = await open({ clockAt: NOON });
  await rows(scene).nth(1).click();
  await scene.getByRole('button', { name: 'Choose CBC of R1-007' }).focus();
  await lookUp(scene);
  await scene.keyboard.press('b');
  await scene.keyboard.type('Repeat');
  // Held only now, because the dialog reads the test once more when the note is confirmed, before
  // it sends anything.
  await scene.hold('test');
  await scene.keyboard.press('Enter');
  const corrected = bloodCount(7);
  // `latestId` changes with the values of a test. A different one therefore means that the
  // approver has judged values that are no longer current.
  await scene.answer('test', { ...corrected, state: { ...corrected.state, latestId: 'corrected' } });
  // Waiting for the alert ensures that the dialog has finished its check. Without this, the list
  // of calls could be empty just because it was read too early.
  await scene.getByRole('dialog').getByRole('alert').waitFor();
  expect(await scene.calls('sendBack')).toEqual([]);
});

test('Esc leads from the tests back to the list, so that the keys after it approve the next patient', async () => {
  const scene = await open({ clockAt: NOON });
  await rows(scene).nth(1).click();
  // Enter goes from the row to its first test, Escape goes back to the row, the Down key opens
  // R1-008, and Enter goes to its test.
  for (const key of ['Enter', 'Escape', 'ArrowDown', 'Enter']) {
    await scene.clock.runFor(350);
    await scene.keyboard.press(key);
  }
  await expect.poll(() => focused(scene)).toBe('Choose URINE of R1-008');
  await approve(scene);
  await scene.getByText('1 test of R1-008 Patient 8 approved and released.').waitFor();
});

test('if Esc is pressed while the tests are loading, they don’t take the focus until Enter is pressed again', async () => {
  const scene = await open({ clockAt: NOON });
  await scene.hold('test');
  await rows(scene).nth(2).click();
  for (const key of ['Enter', 'Escape']) {
    await lookUp(scene);
    await scene.keyboard.press(key);
  }
  // React's strict mode runs each effect twice, so the first request is obsolete.
  await scene.answer('test', urine(8), 1);
  // The tests must have arrived before the focus is checked, since that is the moment when they
  // could take it.
  await scene.getByRole('button', { name: 'Choose URINE of R1-008' }).waitFor();
  expect(await focused(scene)).toBe('R1-008 Patient 8');
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await expect.poll(() => focused(scene)).toBe('Choose URINE of R1-008');
});

/** A colleague sends these tests back on another computer. This screen notices it only when it reads the invoice again. */
const decideElsewhere = (scene: SceneWindow, ...labTestIds: string[]) =>
  scene.evaluate(ids => Promise.all(ids.map(id => window.madeUp?.bridge.api.sendBack(id, 'Repeat'))), labTestIds);
/**
 * The open invoice can differ from the focused element, so tests about keys that lead nowhere
 * check it separately.
 */
const openRow = (scene: SceneWindow) => scene.locator('[data-row][aria-current]').getAttribute('aria-label');
/**
 * The panel builds this text from the stage of each test. Both have gone back to the bench, so
 * both are in progress.
 */
const SENT_BACK = 'No test of this invoice is waiting for approval. CBC: In progress · FBS: In progress';

/** Opens R1-007 and focuses a control. A colleague then decides both tests of this invoice. */
async function openDecided(control = 'Choose CBC of R1-007') {
  const scene = await open({ clockAt: NOON });
  await rows(scene).nth(1).click();
  // The match must be exact: "Day" would otherwise also fit the buttons "Previous day" and "Next
  // day".
  await scene.getByLabel(control, { exact: true }).focus();
  await lookUp(scene);
  await decideElsewhere(scene, '7 CBC', '7 FBS');
  // The clock is stopped, so the screen has to be made to read again before it can show the
  // colleague's decisions.
  await scene.finishSync();
  await scene.getByText(SENT_BACK, { exact: true }).waitFor();
  return scene;
}

test.each(['before', 'after'])(
  'if a colleague’s decision about the same invoice shows %s the user’s own one, the invoice stays open, and keys lead into no other',
  async when => {
    const scene = await open({ clockAt: NOON });
    await rows(scene).nth(1).click();
    await scene.getByRole('button', { name: 'Choose CBC of R1-007' }).focus();
    await lookUp(scene);
    await scene.keyboard.press('a');
    // The user's dialog for CBC is already open when the colleague decides FBS.
    await decideElsewhere(scene, '7 FBS');
    if (when === 'before') {
      await scene.finishSync();
      await scene.getByRole('button', { name: 'Choose FBS of R1-007' }).waitFor({ state: 'detached' });
    }
    await scene.keyboard.type('right');
    await scene.keyboard.press('Enter');
    await scene.getByRole('dialog').waitFor({ state: 'detached' });
    await scene.clock.runFor(300);
    // The user's approval removes only CBC from the tests the panel expects this user to decide.
    // FBS remains among them, so `onDecided` isn't called and the next invoice doesn't open.
    await scene.getByText('CBC: Released · FBS: In progress').waitFor();
    // These are the keys of a user who still wants to choose, tick and approve FBS; "r" stands for
    // the start of a password.
    for (const key of ['ArrowDown', 'Space', 'a', 'r', 'Enter']) {
      await scene.keyboard.press(key);
      await scene.clock.runFor(350);
    }
    expect([await scene.getByRole('dialog').count(), await openRow(scene)]).toEqual([0, 'R1-007 Patient 7']);
  },
);

// The focus starts once on a test that disappears and once on the row in the list, which stays.
test.each(['Choose CBC of R1-007', 'R1-007 Patient 7'])(
  'after a colleague’s decision, Esc, the Down key and Enter, pressed at once on “%s”, lead to the next patient',
  async control => {
    const scene = await openDecided(control);
    for (const key of ['Escape', 'ArrowDown', 'Enter']) {
      await scene.clock.runFor(350);
      await scene.keyboard.press(key);
    }
    await expect.poll(() => focused(scene)).toBe('Choose URINE of R1-008');
  },
);

test.each([
  // Sends the test back: B opens the dialog, and the next keys are the reason.
  ['b', 't', 'o', 'Space', 'b', 'e', 'Enter'],
  // Moves to another test by ↓, ticks this test and approves it.
  ['ArrowDown', 'Space', 'a', 'r', 'Enter'],
  ['ArrowDown', 'ArrowDown', 'ArrowDown', 'ArrowDown', 'Space', 'a', 'r', 'Enter'],
])('%s, %s, %s and so on, meant for tests that a colleague has just decided, lead into no other test', async (...keys) => {
  const scene = await openDecided();
  // The first key follows the colleague's decision at once, and 350 ms pass after each key, as
  // with a user who types without looking.
  for (const key of keys) {
    await scene.keyboard.press(key);
    await scene.clock.runFor(350);
  }
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect([await scene.getByRole('dialog').count(), await openRow(scene)]).toEqual([0, 'R1-007 Patient 7']);
});

test('a click meant for a test that a colleague has just decided, and the keys after it, lead into no other test', async () => {
  const scene = await openDecided();
  // Clicks the text that has replaced the cards, as if the pointer had been on its way to one of
  // them.
  await scene.getByText(SENT_BACK, { exact: true }).click();
  for (const key of ['ArrowDown', 'Space', 'a', 'r', 'Enter']) {
    await scene.clock.runFor(350);
    await scene.keyboard.press(key);
  }
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect([await scene.getByRole('dialog').count(), await openRow(scene)]).toEqual([0, 'R1-007 Patient 7']);
});

test('an open invoice of an earlier day stays open if it is cancelled, and keys lead into no other test', async () => {
  const scene = await open({ clockAt: NOON });
  await scene.getByRole('button', { name: 'Choose ALP of R1-003' }).focus();
  await lookUp(scene);
  await scene.hold('openWorkInvoices');
  await scene.finishSync();
  // An empty answer means that no invoice of an earlier day is open any more, so R1-003 drops out
  // of what the screen reads.
  await scene.answer('openWorkInvoices', []);
  for (const key of ['ArrowDown', 'Space', 'a', 'r', 'Enter']) {
    await scene.keyboard.press(key);
    await scene.clock.runFor(350);
  }
  await scene.getByText('No test of this invoice is waiting for approval.').waitFor();
  expect([await scene.getByRole('dialog').count(), await openRow(scene)]).toEqual([0, 'R1-003 Patient 3']);
  // The first Esc closes the notice, and the second one leads to the list.
  for (const key of ['Escape', 'Escape', 'ArrowDown']) {
    await lookUp(scene);
    await scene.keyboard.press(key);
  }
  expect(await openRow(scene)).toBe('R1-007 Patient 7');
});

test('while a note is typed, a colleague’s decision doesn’t stop the arrow keys from moving the cursor', async () => {
  const scene = await open({ clockAt: NOON });
  await rows(scene).nth(1).click();
  await scene.getByRole('button', { name: 'Choose CBC of R1-007' }).focus();
  await lookUp(scene);
  await scene.keyboard.press('b');
  await scene.keyboard.type('Repet');
  await decideElsewhere(scene, '7 CBC', '7 FBS');
  await scene.finishSync();
  // The dialog must survive this, although the panel behind it no longer shows any test.
  await scene.getByText(SENT_BACK, { exact: true }).waitFor();
  // Moves the cursor from the end of "Repet" to before the "t", so that the "a" makes it "Repeat".
  // If the key were swallowed, the result would be "Repeta".
  await scene.keyboard.press('ArrowLeft');
  await scene.keyboard.type('a');
  expect(await scene.getByLabel('Note for the technician').inputValue()).toBe('Repeat');
});

test('the Down key leads from a decided invoice to the list, and then to the next invoice', async () => {
  const scene = await openDecided();
  // Lets the time pass in which keys after a colleague's decision are ignored.
  await letPass(scene, 2000);
  // The first press only moves the focus to the row of the open invoice. The second one opens the
  // next invoice.
  for (const row of ['R1-007 Patient 7', 'R1-008 Patient 8']) {
    await scene.keyboard.press('ArrowDown');
    expect([await focused(scene), await openRow(scene)]).toEqual([row, row]);
  }
  await scene.keyboard.press('Enter');
  await expect.poll(() => focused(scene)).toBe('Choose URINE of R1-008');
});

test('after a click beside the tests that a colleague has decided, the Down key opens the next invoice', async () => {
  const scene = await openDecided();
  await letPass(scene, 2000);
  const pane = scene.getByRole('region', { name: 'Detail' });
  const { height = 0 } = (await pane.boundingBox()) ?? {};
  // Clicks 20 pixels above the lower edge of the detail area, away from the text about the decided
  // tests. One press of the Down key is then enough.
  await pane.click({ position: { x: 100, y: height - 20 } });
  await scene.keyboard.press('ArrowDown');
  expect(await openRow(scene)).toBe('R1-008 Patient 8');
});

test('the Down key also leads on from a decided invoice if the user clicked on the patient’s name before the decision', async () => {
  const scene = await open({ clockAt: NOON });
  await rows(scene).nth(1).click();
  await lookUp(scene);
  await scene.getByRole('heading', { name: 'Patient 7' }).click();
  await decideElsewhere(scene, '7 CBC', '7 FBS');
  await scene.finishSync();
  await letPass(scene, 2000);
  // As after a decision with the focus on a test, the first press leads to the list and the second
  // to the next invoice.
  for (let times = 0; times < 2; times++) await scene.keyboard.press('ArrowDown');
  expect(await openRow(scene)).toBe('R1-008 Patient 8');
});

test('a colleague’s decision does not take the focus from the day box', async () => {
  // The day box lies outside the panel, so the disappearance of the tests must leave its focus
  // alone.
  expect(await focused(await openDecided('Day'))).toBe('Day');
});

test('an invoice that a colleague decided while the user was on another screen is still open, and the next one follows', async () => {
  const scene = await open();
  await rows(scene).nth(2).click();
  await decideElsewhere(scene, '8 URINE');
  // Shows the screen anew. R1-008 must be open again, although it has no waiting test and the
  // first invoice would otherwise open by itself.
  await scene.evaluate(address => window.showScene(address), 'laboratory/approvals/Waiting');
  await scene.getByText('URINE: In progress').waitFor();
  await scene.keyboard.press('ArrowDown');
  expect(await openRow(scene)).toBe('R1-009 Patient 9');
});
