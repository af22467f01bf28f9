/*
 * Drives the program in a browser with made-up answers and checks what becomes of pages, typed
 * text and running saves when the user locks, logs out, reloads, closes the window or opens
 * another screen. The usual path is to open a scene, hold or delay a request, act as the user,
 * then settle the request and compare the screen with the recorded calls. A request has to be held
 * before the action that sends it. Where time matters, a test can move the scene's clock past the
 * two-second poll or the three-second wait. The tests share nothing but helpers.
 */
import type { SyncStatus } from '@orvane/application';
import type { SessionState } from '@orvane/contracts';
import { LOGGED_OUT, type Permission } from '@orvane/domain';
import { LAST_SAVE_EVENT } from '@orvane/requests';
import { expect, test } from 'vitest';
import { findItems } from '../page/made-up-counter.ts';
import { INVOICING_SETUP, idOf } from '../page/made-up-lab.ts';
import { LETTERHEADS } from '../page/made-up-letterheads.ts';
import { USUAL_ANSWERS } from '../page/usual-answers.ts';
import { drawn, lookUp, openScene, openWithOwnClock, type SceneWindow } from '../test/scene.ts';

/** Lets three seconds pass. After this time, the program no longer waits for a running save. */
const stopWaitingForSave = (scene: SceneWindow) => scene.clock.runFor(3000);
/** Lets two seconds pass. After this time, the program asks for the session and the sync status again. */
const pollAgain = (scene: SceneWindow) => scene.clock.runFor(2000);
const inShell = (scene: SceneWindow, name = 'Meera Chirakkal') => scene.getByRole('button', { name }).waitFor();
const lock = (scene: SceneWindow) => scene.getByRole('button', { name: 'Lock' }).click();

test('locking hides all pages before the back end responds, and older responses don’t show them again', async () => {
  const scene = await openWithOwnClock('start/AtWork');
  await inShell(scene);
  // Held only once the frame is drawn, because the first session request needs its normal answer.
  // From here on, polls and the lock stay open.
  await scene.hold('sessionState', 'lock');
  await pollAgain(scene);
  // A poll has to be on its way before the lock, so that the answer given further down is older
  // than the lock.
  await expect.poll(async () => (await scene.calls('sessionState')).length, { message: 'polled' }).toBeGreaterThan(2);
  await lock(scene);
  // Read while the lock request is still held, so the empty page can't come from an answer of the
  // back end.
  const state = await scene.evaluate(() => document.getElementById('page')?.textContent);
  expect(state).toBe('');
  // Answers the earlier poll with a session that is still active. If the program believed it, the
  // pages would be drawn again.
  await scene.answer('sessionState', {
    status: 'active',
    user: { staffId: 'x', name: 'Meera Chirakkal', permissions: [], pinSet: true, offline: false },
    lockedUsers: [],
    lockMinutes: 5,
    labFeatures: [],
    labs: [],
    actingLabId: null,
  });
  expect(await scene.evaluate(() => document.getElementById('page')?.textContent)).toBe('');
});

test('if locking fails, the user has to log in, and the last user’s pages are never shown again', async () => {
  const scene = await openScene('start/AtWorkWithoutLock');
  await inShell(scene);
  await lock(scene);
  const notice = scene.getByText('This computer could not lock. Log in to carry on.');
  await notice.waitFor();
  // Reloading the page must not bring back the last user's pages.
  await scene.reload();
  await notice.waitFor();
  expect(await scene.calls('sessionState')).toHaveLength(4);

  await scene.getByLabel('Username').fill('suresh');
  await scene.getByRole('textbox', { name: 'Password' }).fill('secret');
  await scene.keyboard.press('Enter');
  // The name differs from the one at the start, so a leftover frame of the last user can't satisfy
  // this.
  await inShell(scene, 'Suresh Vettath');
});

test('text that the next user starts typing before the login page is visible is ignored completely', async () => {
  const scene = await openScene('start/AtWork');
  // Takes a name because two different users log out in this test. It hides the function of the
  // same name further down, which always presses the button of Meera Chirakkal.
  const logOut = async (name: string) => {
    await scene.getByRole('button', { name }).click();
    await scene.getByRole('menuitem', { name: 'Log out' }).click();
  };
  // Returns the contents of all text boxes in page order, username before password. One comparison
  // thus shows which box got the keys and that the other stayed empty.
  const typed = () => scene.getByRole('textbox').evaluateAll(boxes => boxes.map(box => (box as HTMLInputElement).value));
  await logOut('Meera Chirakkal');
  // At 60 ms a key, four letters take about a quarter of a second, so the typing is spread over
  // the change from the old page to the login page.
  await scene.keyboard.type('faiz', { delay: 60 });
  await scene.keyboard.press('Tab');
  await scene.keyboard.type('the-password', { delay: 60 });
  await scene.getByRole('heading', { name: 'Log in' }).waitFor();
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  expect(await typed()).toEqual(['', '']);
  // Keys count again after this Escape: the same username typed below arrives in full.
  await scene.keyboard.press('Escape');
  await scene.keyboard.type('faiz');
  expect(await typed()).toEqual(['faiz', '']);

  // If the user starts typing after the login page has become visible, all keys count.
  await scene.getByRole('textbox', { name: 'Password' }).fill('the-password');
  await scene.keyboard.press('Enter');
  // The frame shows Suresh Vettath after this login although the username was faiz, so the log-out
  // has to look for that name.
  await logOut('Suresh Vettath');
  await scene.getByRole('heading', { name: 'Log in' }).waitFor();
  await lookUp(scene);
  // There is no click or Tab before the typing, so the username box must have the focus by itself.
  await scene.keyboard.type('faiz');
  expect(await typed()).toEqual(['faiz', '']);
});

test.each([0, 300])(
  'with an unsaved invoice open, text typed for the next login neither logs in nor acts as the last user, with responses %i ms late',
  async ms => {
    const scene = await openScene('start/CounterAtWork');
    await scene.getByRole('button', { name: 'New invoice' }).click();
    // Both conditions must fit the same element. Keys typed before the box has the focus would go
    // elsewhere.
    await scene.getByLabel('Find or add a patient').and(scene.locator(':focus')).waitFor();
    // Answers are slowed only now, so opening the invoice isn't affected, but finding the patient
    // and everything after it is.
    await scene.answerLate(ms);
    await scene.keyboard.type('asha');
    await scene.keyboard.press('Enter');
    await scene.keyboard.type('cbc', { delay: 60 });
    // The patient must be found first. Before that, there is no unsaved invoice that could be lost.
    await scene.getByRole('list', { name: 'Invoices' }).getByRole('button', { name: /^Asha/ }).waitFor();
    await scene.getByRole('button', { name: 'Meera Chirakkal' }).click();
    await scene.getByRole('menuitem', { name: 'Log out' }).click();
    await scene.keyboard.type('faiz', { delay: 60 });
    await scene.keyboard.press('Tab');
    await scene.keyboard.type('the password', { delay: 60 });
    await scene.keyboard.press('Enter');
    // Gives a wrongly sent request time to show up: 600 ms if answers are 300 ms late, and no
    // extra time if they aren't late.
    await scene.waitForTimeout(2 * ms);
    const question = scene.getByRole('dialog', { name: 'Log out?' });
    // Checks three things at once: the question is still open, and neither a log-out nor a login
    // was sent. The Enter typed above must not have agreed to the question.
    expect([await question.count(), await scene.calls('logout'), await scene.calls('login')]).toEqual([1, [], []]);
    await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  },
);

test('a session that the back end has ended closes with the next check', async () => {
  const scene = await openWithOwnClock('start/AtWork');
  await inShell(scene);
  // Changes only the session that the made-up back end reports. The page isn't told, so it can
  // find out only by asking again.
  await scene.evaluate(state => sessionStorage.setItem('made-up-session', JSON.stringify(state)), LOGGED_OUT);
  await pollAgain(scene);
  await scene.getByRole('heading', { name: 'Log in' }).waitFor();
});

test('if the session can’t be loaded, only the login page opens', async () => {
  const scene = await openScene('start/SessionUnreadable');
  await scene.getByRole('heading', { name: 'Log in' }).waitFor();
});

test('an error outside a page explains what happened and how to continue', async () => {
  const scene = await openWithOwnClock('start/AtWork');
  await inShell(scene);
  await scene.hold('syncStatus');
  await pollAgain(scene);
  // This response lacks the counts that the frame needs, which causes an error while rendering.
  await scene.answer('syncStatus', {} as SyncStatus);
  await scene.getByRole('heading', { name: 'This window stopped working' }).waitFor();
  // Enter is pressed without a click or Tab before it, so the error page must offer its way on to
  // the keyboard at once.
  await scene.keyboard.press('Enter');
  await inShell(scene);
});

test('the setting for releasing results is loaded only if the menu depends on it, and again after each sync', async () => {
  const scene = await openScene('start/AtWork');
  await inShell(scene);
  expect(await scene.calls('approvalMode')).toEqual([]);

  const approver = await openWithOwnClock('start/ApproverAtWork');
  await inShell(approver);
  const asked = async () => (await approver.calls('approvalMode')).length;
  await expect.poll(asked).toBeGreaterThan(0);
  // Only growth after the sync matters. A fixed number would also depend on how often the page had
  // asked until now.
  const before = await asked();
  await approver.hold('syncStatus');
  // Everything but the time of the last sync stays as usual, so this time alone has to set off the
  // new request.
  const synced = { ...(USUAL_ANSWERS.syncStatus as SyncStatus), lastSyncedAt: '2026-11-08T05:00:00.000Z' };
  // The open page sends the same request.
  const finishSync = async () => {
    await pollAgain(approver);
    await approver.answer('syncStatus', synced);
    return asked();
  };
  // Each attempt lets two more seconds pass and answers one more sync request, until the setting
  // has been asked for again.
  await expect.poll(finishSync).toBeGreaterThan(before);

  // If the menu changed now, the page could disappear together with its open dialog, and typed text would go elsewhere.
  await approver.getByRole('button', { name: 'Approve', exact: true }).click();
  // This menu entry depends on the setting: it appears once the answer is “manual”. Its count
  // therefore tells whether the menu has changed.
  const waiting = approver.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name: 'Waiting' });
  await approver.getByRole('button', { name: 'Meera Chirakkal' }).click();
  await approver.getByRole('menuitem', { name: /PIN$/ }).click();
  await approver.hold('approvalMode');
  const finishAnother = async (minute: string) => {
    await pollAgain(approver);
    // The minute makes each answer a new sync, 05:10 in the first call and 05:20 in the second.
    // The setting is “manual” both times, so only the open dialog explains why the results differ.
    await approver.answer('syncStatus', { ...synced, lastSyncedAt: `2026-11-08T05:${minute}:00.000Z` });
    await approver.answer('approvalMode', 'manual');
    return waiting.count();
  };
  // The setting has arrived, but the PIN dialog is open, so the menu must not change yet. Escape
  // closes the dialog, and the next sync may then change it.
  expect(await finishAnother('10')).toBe(0);
  await approver.keyboard.press('Escape');
  expect(await finishAnother('20')).toBe(1);
});

/**
 * Returns right after the click and doesn't wait for the login page, because callers look at
 * log-outs that are still waiting for a save or an answer.
 */
async function logOut(scene: SceneWindow) {
  await scene.getByRole('button', { name: 'Meera Chirakkal' }).click();
  await scene.getByRole('menuitem', { name: 'Log out' }).click();
}

/** Opens the letterheads and types a new name. Its save takes long. */
async function nameLetterhead(scene: SceneWindow, makeSlow = () => scene.hold('changeLetterhead')) {
  await inShell(scene);
  await scene.getByRole('button', { name: 'This lab' }).click();
  await scene.getByRole('button', { name: 'Letterheads', exact: true }).click();
  // Comes after the page has opened, so only the save is slow and not the way there. By default
  // the save stays open until the test settles it; a caller can pass a plain delay instead.
  await makeSlow();
  // The field keeps the focus after this. The save starts when a later step, such as F5 or Ctrl+L,
  // takes the focus away.
  await scene.getByRole('region', { name: 'Letterhead details' }).getByLabel('Name').fill('By the sea');
}

test('a refresh that waits for a save doesn’t reset a page that was opened meanwhile', async () => {
  const scene = await openScene('start/DesignerAtWork');
  await nameLetterhead(scene, () => scene.answerLate(300));
  // The refresh has to wait for the save, which is 300 ms late. The next two steps open another
  // page and type there in the meantime.
  await scene.keyboard.press('F5');
  await scene.getByRole('button', { name: 'Lab settings' }).click();
  await scene.getByLabel('Lab name').fill('Kayal by the sea');
  await lookUp(scene);
  // A refresh that still came through would have emptied the field, or asked about its text in a
  // dialog.
  expect([await scene.getByRole('dialog').count(), await scene.getByLabel('Lab name').inputValue()]).toEqual([
    0,
    'Kayal by the sea',
  ]);
});

test.each([
  ['log-out', 'Log in'],
  ['lock', 'Locked'],
])('if the page reloads before the back end knows about a %s, the new page completes it', async (way, heading) => {
  const scene = await openScene('start/DesignerAtWork');
  await inShell(scene);
  // Without an answer to either request, the session still counts as active at the back end when
  // the page reloads. The new page must remember by itself what was begun.
  await scene.hold('lock', 'logout');
  if (way === 'lock') await scene.keyboard.press('Control+L');
  else await logOut(scene);
  // The missing page shows that the program has acted on the key or click. A reload before that
  // would test nothing.
  await scene.getByRole('main').waitFor({ state: 'detached' });
  await scene.reload();
  await scene.getByRole('heading', { name: heading }).waitFor();
});

test('F5 doesn’t cancel a log-out that waits for a save', async () => {
  const scene = await openScene('start/DesignerAtWork');
  await nameLetterhead(scene, () => scene.answerLate(500));
  await logOut(scene);
  await scene.keyboard.press('F5');
  // The save still has most of its 500 ms to go, so the log-out must not have been sent yet. The
  // login page below then shows that F5 didn't drop it.
  expect(await scene.calls('logout')).toEqual([]);
  await scene.getByRole('heading', { name: 'Log in' }).waitFor();
});

test('locking waits for a running save, but for three seconds at most', async () => {
  // Starts the clock at a given time, so that the test can stop just before and just after the
  // limit.
  const scene = await openScene('start/DesignerAtWork', { clockAt: '2026-11-08T04:30:00Z' });
  await nameLetterhead(scene);
  await scene.hold('lock');
  await scene.keyboard.press('Control+L');
  // The page disappears with the key press and not with the lock request, which is still waiting
  // for the save.
  expect(await scene.getByRole('main').isVisible()).toBe(false);
  // 2900 ms is just below the limit of three seconds, and 200 ms more make 3100, just above it.
  // The lock has to be sent in between, although the save never gets an answer.
  await scene.clock.runFor(2900);
  expect(await scene.calls('lock')).toEqual([]);
  await scene.clock.runFor(200);
  // The list has one entry for each call, which holds its arguments. So this means one call
  // without arguments, while the empty list above means no call.
  expect(await scene.calls('lock')).toEqual([[]]);
});

test('after a save has taken over three seconds, the lock screen says that something may be lost', async () => {
  const scene = await openWithOwnClock('start/DesignerAtWork');
  await nameLetterhead(scene);
  await scene.keyboard.press('Control+L');
  await stopWaitingForSave(scene);
  await scene.getByText('Anything you hadn’t saved was cleared.').waitFor();
});

test('a user who agrees to log out during a slow save doesn’t wait for it again', async () => {
  const scene = await openScene('start/DesignerAtWork', { clockAt: '2026-11-08T04:30:00Z' });
  await nameLetterhead(scene);
  await scene.hold('logout');
  await logOut(scene);
  // Takes the first wait past its limit, which is when the question appears.
  await scene.clock.runFor(3100);
  const question = scene.getByRole('dialog', { name: 'Log out?' });
  await question.getByText('Still saving.').waitFor();
  await scene.clock.runFor(1000);
  await question.getByRole('button', { name: 'Log out', exact: true }).click();
  // Only 100 ms pass after the user has agreed. If the program waited for the same save again, for
  // up to three seconds, the log-out would still be missing here.
  await scene.clock.runFor(100);
  expect(await scene.calls('logout')).toEqual([[]]);
});

test('another page opens after the running save: not at all if the save is refused, and only after a question if it takes over three seconds', async () => {
  const scene = await openWithOwnClock('start/DesignerAtWork');
  await inShell(scene);
  const press = (name: string) => scene.getByRole('button', { name, exact: true }).click();
  await press('Billing');
  await press('Doctors');
  await press('New doctor');
  await scene.hold('savePatientInvoiceDoctor');
  const name = scene.getByRole('textbox', { name: 'Name', exact: true });
  // Saves with Enter and asks for another screen at once, so that the change of screen meets a
  // save without an answer.
  const save = async (text: string) => {
    await name.fill(text);
    await scene.keyboard.press('Enter');
    await press('Channels');
  };
  const question = scene.getByRole('dialog', { name: 'Leave this screen?' });

  await save('Dr Thomas');
  expect(await question.count()).toBe(0);
  // The refusal comes while the program is still waiting, so the page stays open without a
  // question. In the second round below, the limit runs out first and the question appears.
  await scene.refuse('savePatientInvoiceDoctor', 'FORBIDDEN');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  await scene.keyboard.press('Escape');

  await save('Dr Thomas Kurian');
  // A locator is looked up anew at each use, so this one can be awaited now and counted as gone
  // later.
  const onItsWay = question.getByText('Still saving.');
  await stopWaitingForSave(scene);
  await onItsWay.waitFor();
  // Refused while the question is open. Its text has to change, because the typed name is now
  // nowhere but on this page.
  await scene.refuse('savePatientInvoiceDoctor', 'FORBIDDEN');
  await question.getByText('What you have typed here will be lost.').waitFor();
  expect(await onItsWay.count()).toBe(0);
  await press('Stay here');
  expect(await name.inputValue()).toBe('Dr Thomas Kurian');
});

test('a page that is about to be left takes no more keys once its save has ended', async () => {
  const scene = await openScene('start/DesignerAtWork');
  await inShell(scene);
  const press = (name: string) => scene.getByRole('button', { name, exact: true }).click();
  await press('Billing');
  await press('Doctors');
  await press('New doctor');
  await scene.hold('savePatientInvoiceDoctor');
  await scene.getByRole('textbox', { name: 'Name', exact: true }).fill('Dr Thomas');
  await scene.keyboard.press('Enter');
  await press('Channels');
  // A key press can come between any two tasks of the browser.
  const left = scene.evaluate(async () => {
    // Collects the heading of each page that can take keys, that is, whose main element isn't
    // inert. If the doctors page took keys again for a moment, its heading would be in the set
    // before “Channels”.
    const seen = new Set<string>();
    while (!seen.has('Channels')) {
      const page = document.querySelector('main:not([inert]) h1')?.textContent;
      if (page) seen.add(page);
      // Gives the browser a turn after each look. Without it, the loop would block the page, and
      // the awaited heading could never appear.
      await new Promise(resolve => setTimeout(resolve));
    }
    return [...seen];
  });
  // The loop above was started without being awaited, so it is watching when this answer lets the
  // page change.
  await scene.answer('savePatientInvoiceDoctor', INVOICING_SETUP);
  expect(await left).toEqual(['Channels']);
});

async function openEntry(name = 'BenchAtWork') {
  // Any scene passed in must offer the same patient at the bench, because the steps below look for
  // R1-011 by name.
  const scene = await openWithOwnClock(`start/${name}`);
  await scene.getByRole('button', { name: 'Bench' }).click();
  await scene.getByRole('button', { name: 'R1-011 Meenakshi Amma' }).click();
  await scene.getByRole('button', { name: 'Enter results' }).last().click();
  return scene;
}

test.each(['By run', 'Refresh this screen'])(
  'a refused value that the user discards with "%s" isn’t saved afterwards',
  async step => {
    const scene = await openEntry();
    await scene.hold('save');
    await scene.getByRole('textbox', { name: 'URIC', exact: true }).fill('6.1');
    await scene.refuse('save', 'INTERNAL');
    await scene.getByRole('button', { name: step }).click();
    await scene.getByRole('button', { name: / and lose it$/ }).click();
    await scene.getByRole('textbox', { name: 'URIC', exact: true }).waitFor({ state: 'detached' });
    // The one call is the refused one. A second would mean that the discarded 6.1 was sent again
    // when its field disappeared.
    expect(await scene.calls('save')).toHaveLength(1);
  },
);

test('if the user discards a text that is too long, its saved beginning is marked as incomplete', async () => {
  const scene = await openEntry('BenchWithTexts');
  // The results are the third argument of a save, so this returns one list of results for each
  // call, in the order of the calls.
  const saved = async () => (await scene.calls('save')).map(([, , results]) => results);
  const box = scene.getByRole('textbox', { name: 'Microscopy' }).first();
  await box.fill('x'.repeat(400));
  // The 400 characters must have been saved before the text grows, because the test is about a
  // beginning that the back end already has.
  await expect.poll(saved).toMatchObject([[{ value: 'x'.repeat(400) }]]);
  await scene.hold('save');
  await box.fill('x'.repeat(600));
  await scene.refuse('save', 'INTERNAL');
  await scene.getByRole('button', { name: 'By run' }).click();
  await scene.getByRole('button', { name: / and lose it$/ }).click();
  await box.waitFor({ state: 'detached' });
  // Of the 600 characters, 485 are kept. The ellipsis, the space and the words in brackets add 15,
  // which makes 500 in all.
  expect((await saved()).at(-1)).toMatchObject([{ value: `${'x'.repeat(485)}… [end missing]` }]);
});

test('if the user discards a number that is too long, its saved beginning is taken back', async () => {
  const scene = await openEntry();
  const saved = async () => (await scene.calls('save')).map(([, , results]) => results);
  const box = scene.getByRole('textbox', { name: 'URIC', exact: true });
  await box.fill('6.1');
  await expect.poll(saved).toMatchObject([[{ value: '6.1' }]]);
  await scene.hold('save');
  await box.fill('6'.repeat(600));
  await scene.refuse('save', 'INTERNAL');
  await scene.getByRole('button', { name: 'By run' }).click();
  await scene.getByRole('button', { name: / and lose it$/ }).click();
  await box.waitFor({ state: 'detached' });
  // The lengths must match too: one save with 6.1, then two without any result. So the 600 digits
  // are never sent, not even in part, and the 6.1 doesn't remain as if it were the whole number.
  expect(await saved()).toMatchObject([[{ value: '6.1' }], [], []]);
});

test('if the computer locks while the beginning of a text is being saved, an empty value is saved after it', async () => {
  const scene = await openEntry();
  const saved = async () => (await scene.calls('save')).map(([, , results]) => results);
  const box = scene.getByRole('textbox', { name: 'URIC', exact: true });
  await scene.hold('lock');
  // Keeps the save of 6.1 running while the long number is typed and the computer locks. The lock
  // itself is held and gets no answer.
  await scene.answerLate(300);
  await box.fill('6.1');
  await expect.poll(saved).toHaveLength(1);
  await box.fill('6'.repeat(600));
  await scene.keyboard.press('Control+L');
  await expect.poll(() => scene.calls('lock')).toHaveLength(1);
  // The lock has been sent by now, so both saves came before it. The second one carries no result
  // and takes back the 6.1.
  expect(await saved()).toMatchObject([[{ value: '6.1' }], []]);
});

/** Enters results for two tests and submits both together. */
async function enterTwo(makeSlow: (scene: SceneWindow) => Promise<void>) {
  const scene = await openEntry();
  await scene.getByRole('textbox', { name: 'URIC', exact: true }).fill('6.1');
  await scene.getByRole('textbox', { name: 'CALC', exact: true }).fill('9.2');
  // Comes after both values are filled in and just before the submission. The caller decides
  // whether answers are only late or stay open until the test settles them.
  await makeSlow(scene);
  await scene.getByRole('button', { name: 'Submit complete tests' }).click();
  return scene;
}
/**
 * A call is a list of arguments, and the argument is a list of tests. Removing these two levels
 * leaves the tests of all calls in the order in which they were sent.
 */
const submitted = async (scene: SceneWindow) =>
  ((await scene.calls('submit')) as { labTestId: string }[][][]).flat(2).map(({ labTestId }) => labTestId);

test.each([
  ['another screen', 'By run', { name: 'By run', level: 1 }],
  ['the next patient', 'R1-006 Joseph Menon', { name: 'Joseph Menon' }],
])('%s opens only after all complete tests have been submitted', async (_, chosen, heading) => {
  const scene = await enterTwo(scene => scene.answerLate(200));
  await scene.getByRole('button', { name: chosen, exact: true }).click();
  await scene.getByRole('heading', heading).waitFor();
  // The new heading is already visible here, so a test that was submitted only afterwards would be
  // missing from the list.
  expect(await submitted(scene)).toEqual(['11 URIC in-progress', '11 CALC in-progress']);
});

test('a submission without a response can only be left after a question, and still finishes', async () => {
  const scene = await enterTwo(scene => scene.hold('submit'));
  const leave = () => scene.getByRole('button', { name: 'By run', exact: true }).click();
  await leave();
  await stopWaitingForSave(scene);
  const question = scene.getByRole('dialog', { name: 'Leave this screen?' });
  await question.getByText('Still saving.').waitFor();
  // Nothing is lost while the submission is running, so the question may speak only of saving.
  expect(await question.getByText('will be lost').count()).toBe(0);
  await question.getByRole('button', { name: 'Leave', exact: true }).click();
  await scene.getByRole('heading', { name: 'By run', level: 1 }).waitFor();
  // Two answers are needed, because each test has a request of its own. The page that sent them
  // has been left by now, and the second test must still be submitted.
  await scene.answer('submit', []);
  await scene.answer('submit', []);
  await expect.poll(() => submitted(scene)).toEqual(['11 URIC in-progress', '11 CALC in-progress']);
});

test('if a submission finishes while the user is being asked, it is no longer described as running', async () => {
  const scene = await enterTwo(scene => scene.hold('submit'));
  await scene.getByRole('button', { name: 'By run', exact: true }).click();
  await stopWaitingForSave(scene);
  const question = scene.getByRole('dialog', { name: 'Leave this screen?' });
  await question.getByText('Still saving.').waitFor();
  // Saving is over only when both requests have ended. The names merely make the loop run twice.
  for (const _ of ['URIC', 'CALC']) await scene.refuse('submit', 'FORBIDDEN');
  await question.getByText('Saving has ended.').waitFor();
  expect(await question.getByText('Still saving').count()).toBe(0);
});

/** Closes the window as the browser does, so that the page can prevent it. */
const close = (scene: SceneWindow) =>
  scene.evaluate(() => {
    // The event is cancelable, so dispatching it returns false if the page prevents closing, and
    // “closed” is noted only otherwise. Because the function itself is replaced, a later call by
    // the page, once its wait is over, goes the same way.
    window.close = () => {
      if (window.dispatchEvent(new Event('beforeunload', { cancelable: true }))) window.madeUp?.bridge.note('closed');
    };
    window.close();
  });

/** Ends the program by itself, as for an update. */
const restart = (scene: SceneWindow) =>
  scene.evaluate(name => {
    // Listeners run during the dispatch and can add their promises to this list. It is therefore
    // complete when Promise.all reads it, and the restart is noted only after all of them are
    // fulfilled.
    const detail: Promise<unknown>[] = [];
    window.dispatchEvent(new CustomEvent(name, { detail }));
    Promise.all(detail).then(() => window.madeUp?.bridge.note('restarted'));
  }, LAST_SAVE_EVENT);

test('a submission without a response keeps the window open until the user agrees to close it', async () => {
  const scene = await enterTwo(scene => scene.hold('submit'));
  const question = scene.getByRole('dialog', { name: 'Close the window?' });
  // Both rounds meet the same unanswered submission. After “Stay here”, closing must ask again,
  // and the window may close only after “Close”.
  for (const answer of ['Stay here', 'Close']) {
    await close(scene);
    await stopWaitingForSave(scene);
    await question.getByText('Still saving.').waitFor();
    expect(await scene.calls('closed')).toEqual([]);
    await question.getByText(answer, { exact: true }).click();
  }
  await expect.poll(() => scene.calls('closed'), { timeout: 5000 }).toEqual([[]]);
});

test('F5 waits for a running submission', async () => {
  const scene = await enterTwo(scene => scene.hold('submit'));
  await scene.keyboard.press('F5');
  // The same limit applies to a refresh: after three seconds the program asks instead of
  // reloading.
  await stopWaitingForSave(scene);
  await scene.getByRole('dialog', { name: 'Refresh this screen?' }).getByText('Still saving.').waitFor();
});

test('a menu opened during a submission stays open when the response arrives', async () => {
  const scene = await enterTwo(scene => scene.hold('submit'));
  await scene.getByRole('button', { name: 'Meera Chirakkal' }).click();
  // Ends both requests while the menu is open. Once “Submitting…” is gone, the page has taken in
  // the answers, and only then does the check of the menu mean anything.
  for (const _ of ['URIC', 'CALC']) await scene.answer('submit', []);
  await scene.getByRole('button', { name: 'Submitting…' }).waitFor({ state: 'detached' });
  expect(await scene.getByRole('menuitem', { name: 'Log out' }).count()).toBe(1);
});

test.each([
  ['Esc', (scene: SceneWindow) => scene.keyboard.press('Escape'), 'Meenakshi Amma'],
  ['another patient', (scene: SceneWindow) => scene.getByRole('button', { name: 'R1-006 Joseph Menon' }).click(), 'Joseph Menon'],
])('results whose save has no response can be left by %s, after a question', async (_, leave, patient) => {
  const scene = await openEntry();
  await scene.hold('save');
  const value = scene.getByRole('textbox', { name: 'URIC', exact: true });
  await value.fill('6.1');
  await leave(scene);
  await stopWaitingForSave(scene);
  const question = scene.getByRole('dialog', { name: 'Leave before it is saved?' });
  // Declines first and leaves only the second time, to show that the question comes back as long
  // as the save has no answer.
  await question.getByRole('button', { name: 'Stay' }).click();
  await lookUp(scene);
  await leave(scene);
  await stopWaitingForSave(scene);
  await question.getByRole('button', { name: 'Leave' }).click();
  await value.waitFor({ state: 'detached' });
  // Esc leads back to the same patient and the click to the next one, so the expected heading
  // differs.
  await scene.getByRole('heading', { name: patient }).waitFor();
});

test.each<[string, (scene: SceneWindow) => Promise<unknown>]>([
  ['another screen opens', scene => scene.getByRole('button', { name: 'Patients', exact: true }).click()],
  ['the computer locks', scene => scene.keyboard.press('Control+L')],
  ['its maker logs out', logOut],
  ['the window closes', close],
  ['the program restarts for an update', restart],
])('an invoice whose typed test is still being looked up is saved although %s', async (_, leave) => {
  const scene = await openScene('start/CounterAtWork');
  await scene.getByRole('button', { name: 'New invoice' }).click();
  await scene.getByRole('searchbox', { name: 'Find or add a patient' }).fill('Asha');
  await scene.keyboard.press('Enter');
  // With the search held, TSH is typed but isn't part of the invoice yet when Ctrl+Enter asks to
  // save it.
  await scene.hold('findItems', 'placePatientInvoice');
  await scene.getByRole('searchbox', { name: 'Add a test or package' }).fill('TSH');
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('Control+Enter');
  await leave(scene);
  // More than one search may be waiting. Settling takes the request at position 0, and the loop
  // ends when none is left.
  await scene.evaluate(found => {
    while (window.madeUp?.bridge.settle('findItems', 0, { data: found }));
  }, findItems('TSH'));
  await expect.poll(() => scene.calls('placePatientInvoice')).toHaveLength(1);
  const log = await scene.log();
  // The invoice has been sent but has no answer, so no way out may have been completed yet. The
  // pattern covers the requests to lock and log out as well as the notes made by closing and
  // restarting.
  expect(log.filter(call => /^(lock|logout|closed|restarted)/.test(call))).toEqual([]);
});

test('a name that is still being edited is saved before the window closes and before the computer locks', async () => {
  const scene = await openWithOwnClock('start/DesignerAtWork');
  await inShell(scene);
  await scene.getByRole('button', { name: 'This lab' }).click();
  await scene.getByRole('button', { name: 'Letterheads', exact: true }).click();
  const name = scene.getByRole('region', { name: 'Letterhead details' }).getByLabel('Name');
  await scene.hold('changeLetterhead', 'lock');

  await name.fill('By the lake');
  // The name is only typed so far. Closing has to start its save, and the refusal then has to lead
  // to a question.
  await close(scene);
  await scene.refuse('changeLetterhead', 'INVALID_REQUEST');
  await scene.getByRole('dialog', { name: 'Close the window?' }).getByRole('button', { name: 'Stay here' }).click();
  expect(await name.inputValue()).toBe('By the lake');

  await name.fill('By the sea');
  await scene.keyboard.press('Control+L');
  // The save is still held, so the lock must wait for it. The window stayed open after the refusal
  // and must not have closed since.
  expect([await scene.calls('lock'), await scene.calls('closed')]).toEqual([[], []]);
  const [, main] = LETTERHEADS;
  // Stops with a clear message, because the answer below would otherwise be a letterhead with
  // nothing but a name.
  if (!main) throw new Error('There is no main letterhead');
  await scene.answer('changeLetterhead', { ...main, name: 'By the sea' });
  await expect.poll(() => scene.calls('lock')).toEqual([[]]);
});

/** Ends the waiting requests without waiting for the page, which may reload at once. */
const settleAll = (scene: SceneWindow, name: string, answer: { data: unknown } | { refused: string }) =>
  scene.evaluate(
    ([name, answer]) => {
      while (window.madeUp?.bridge.settle(name, 0, answer));
    },
    [name, answer] as const,
  );

test('an invoice that can’t be saved is never lost silently: logging out asks first, and the lock screen says so', async () => {
  const scene = await openScene('start/CounterAtWork');
  await scene.getByRole('button', { name: 'New invoice' }).click();
  await scene.getByRole('searchbox', { name: 'Find or add a patient' }).fill('Asha');
  await scene.keyboard.press('Enter');
  const tests = scene.getByRole('searchbox', { name: 'Add a test or package' });
  await tests.fill('CBC');
  await scene.keyboard.press('Enter');
  await scene.getByRole('table').getByRole('row').nth(1).waitFor();

  await scene.hold('findItems', 'placePatientInvoice');
  await tests.fill('xyz');
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('Control+Enter');
  await logOut(scene);
  // Nothing matches xyz, so this text can't become a test. The log-out must then ask instead of
  // dropping it or going on without a word.
  await settleAll(scene, 'findItems', { data: [] });
  await scene.getByRole('dialog', { name: 'Log out?' }).getByRole('button', { name: 'Stay here' }).click();
  expect(await scene.calls('logout')).toEqual([]);

  // Without the unknown text the invoice can be sent. This sets up the second case, a save that is
  // refused while the computer is locking.
  await tests.fill('');
  await scene.keyboard.press('Control+Enter');
  await expect.poll(() => scene.calls('placePatientInvoice')).toHaveLength(1);
  await scene.keyboard.press('Control+L');
  await settleAll(scene, 'placePatientInvoice', { refused: 'FORBIDDEN' });
  await scene.getByText('Anything you hadn’t saved was cleared.').waitFor();
});

test('a text that is being saved doesn’t count as lost when the window closes', async () => {
  const scene = await openWithOwnClock('start/DayBookAtWork');
  await scene.getByRole('button', { name: 'Finance' }).click();
  await scene.hold('recordEntry');
  const question = scene.getByRole('dialog', { name: 'Close the window?' });
  const saveAndClose = async () => {
    await scene.getByRole('button', { name: 'Add expense' }).click();
    await scene.getByLabel('Paid to', { exact: true }).fill('malabar reagents');
    await scene.getByLabel('Amount (₹)', { exact: true }).fill('350');
    await scene.keyboard.press('Enter');
    await expect.poll(async () => (await scene.calls('recordEntry')).length).toBeGreaterThan(0);
    await close(scene);
  };
  await saveAndClose();
  await stopWaitingForSave(scene);
  await question.getByText('Still saving.').waitFor();
  expect(await question.getByText('What you have typed here will be lost.').count()).toBe(0);
  await scene.answer('recordEntry', { id: '1' });
  // The end of the save changes the text of the question but doesn't answer it. The user still has
  // to choose.
  await question.getByText('Saving has ended.').waitFor();
  await question.getByRole('button', { name: 'Stay here' }).click();

  // This time the answer comes before the limit, so the window closes without a question.
  await saveAndClose();
  await scene.answer('recordEntry', { id: '2' });
  await expect.poll(() => scene.calls('closed')).toEqual([[]]);
  expect(await question.count()).toBe(0);
});

test('a payment that is recorded while the window closes doesn’t count as unsaved', async () => {
  const scene = await openScene('start/CashierAtWork');
  await scene.getByRole('button', { name: 'Front desk' }).click();
  await scene.getByRole('button', { name: 'R1-002 Thomas Kurian' }).click();
  await scene.getByRole('button', { name: /^Take ₹/ }).click();
  await scene.getByLabel('Amount to take').fill('100');
  // The payment is still on its way when the window is asked to close, but 300 ms is well within
  // the three-second wait.
  await scene.answerLate(300);
  await scene.keyboard.press('Enter');
  await close(scene);
  await expect.poll(() => scene.calls('closed')).toEqual([[]]);
  expect(await scene.calls('takePatientPayment')).toHaveLength(1);
});

test('Ctrl+L locks while a dialog is open, and nobody can continue there after unlocking', async () => {
  const scene = await openScene('start/CashierAtWork');
  const openDialog = async () => {
    await scene.getByRole('button', { name: 'Front desk' }).click();
    await scene.getByRole('button', { name: 'R1-002 Thomas Kurian' }).click();
    await scene.getByRole('button', { name: /^Take ₹/ }).click();
    await scene.getByLabel('Amount to take').fill('100');
  };
  await openDialog();
  await scene.keyboard.press('Control+L');
  // This Enter must not confirm the payment in the hidden dialog. The empty list of payments after
  // unlocking proves that it didn't.
  await scene.keyboard.press('Enter');
  await scene.getByText('Anything you hadn’t saved was cleared.').waitFor();
  await scene.getByLabel('PIN').fill('2580');
  await scene.keyboard.press('Enter');
  await inShell(scene);
  expect([await scene.getByRole('dialog').count(), await scene.calls('takePatientPayment')]).toEqual([0, []]);

  await openDialog();
  await scene.hold('takePatientPayment');
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('Control+L');
  expect(await scene.getByRole('dialog').isVisible()).toBe(false);
  // The payment was sent once and the lock is still waiting for it, although the dialog is already
  // hidden.
  expect([(await scene.calls('takePatientPayment')).length, await scene.calls('lock')]).toEqual([1, []]);
  await settleAll(scene, 'takePatientPayment', { data: undefined });
  await scene.getByRole('heading', { name: 'Locked' }).waitFor();
});

test('a refused result isn’t sent again after the computer has locked', async () => {
  const scene = await openEntry();
  await scene.hold('save', 'lock');
  await scene.getByRole('textbox', { name: 'URIC', exact: true }).fill('6.1');
  await scene.keyboard.press('Control+L');
  await expect
    .poll(async () => {
      // Refuses again at each attempt of the poll, because a refused save may be tried once more
      // before the lock is sent.
      await settleAll(scene, 'save', { refused: 'INTERNAL' });
      return scene.calls('lock');
    })
    .toHaveLength(1);
  const log = await scene.log();
  // Looks only at what follows the first lock in the log. Saves that were repeated before it are
  // allowed.
  expect(log.slice(log.indexOf('lock()')).filter(call => call.startsWith('save('))).toEqual([]);
});

test.each([
  ['FORBIDDEN', 'You don’t have permission to approve discounts. Ask an administrator.'],
  ['OFFLINE', 'No connection. These changes are made on the server, so they need a connection.'],
])('a discount that can’t be allowed keeps its screen open, with the reason: %s', async (code, reason) => {
  const scene = await openScene('start/DiscountsAtWork');
  await scene.getByRole('button', { name: 'Front desk' }).click();
  const allow = scene.getByRole('button', { name: /^Allow/ });
  await allow.waitFor();
  await scene.hold('decideDiscount', 'listDiscountRequests');
  await lookUp(scene);
  await allow.click();
  // Asks for another screen while the decision has no answer. The refusals below must stop that
  // change, or the reason would go unseen.
  await scene.getByRole('button', { name: 'Flags', exact: true }).click();
  await scene.refuse('decideDiscount', code);
  await scene.refuse('listDiscountRequests', code);
  await scene.getByText(reason).waitFor();
});

test('after a sample collection that was saved, the lock screen doesn’t say that something was cleared', async () => {
  const scene = await openScene('start/CollectorAtWork');
  await scene.locator('[data-row]').first().click();
  await lookUp(scene);
  await scene.hold('collect');
  await scene.getByRole('button', { name: /^Collect \d/ }).click();
  await scene.keyboard.press('Control+L');
  await settleAll(scene, 'collect', { data: [] });
  await scene.getByRole('heading', { name: 'Locked' }).waitFor();
  // Counted only after the lock screen is there, since before that the missing text would prove
  // nothing.
  expect(await scene.getByText('Anything you hadn’t saved was cleared.').count()).toBe(0);
});

/** Changes the user's permissions while they work, as the lab's manager can, and waits until the menu shows it. */
async function changePermissions(scene: SceneWindow, permissions: Permission[]) {
  const user = { staffId: idOf(1), name: 'Meera Chirakkal', pinSet: true, permissions, offline: false };
  // Replaces only the status and the user, so all other fields keep their values from the
  // logged-out state.
  const state: SessionState = { ...LOGGED_OUT, status: 'active', user };
  // Counted before the change, so that the wait below needs a further request and isn't satisfied
  // by earlier ones.
  const polls = (await scene.calls('sessionState')).length;
  await scene.evaluate(state => sessionStorage.setItem('made-up-session', JSON.stringify(state)), state);
  await pollAgain(scene);
  await expect.poll(async () => (await scene.calls('sessionState')).length).toBeGreaterThan(polls);
  // A recorded request doesn't mean that its answer is visible yet, so callers may look at the
  // page only after this.
  await drawn(scene);
}

const COUNTER: Permission[] = ['patient-invoices.manage', 'patients.read'];

test.each<[string, Permission[], (scene: SceneWindow) => Promise<void>]>([
  [
    'gets a permission that changes the list',
    [...COUNTER, 'patient-invoices.track'],
    scene => scene.getByLabel('Day', { exact: true }).waitFor(),
  ],
  [
    'loses the permission to save it',
    ['patient-payments.manage'],
    scene => scene.getByRole('button', { name: /^New invoice/ }).waitFor({ state: 'detached' }),
  ],
])(
  'an unsaved invoice stays when the user %s, and this takes effect once the invoice is closed',
  async (_, after, waitForEffect) => {
    const scene = await openWithOwnClock('start/CounterAtWork');
    await scene.getByRole('button', { name: 'New invoice' }).click();
    await scene.getByLabel('Add a test or package').fill('tsh');
    await scene.keyboard.press('Enter');
    const line = scene.getByRole('cell', { name: 'Thyroid stimulating hormone' });
    await line.waitFor();
    await changePermissions(scene, after);
    // The new permissions have been fetched, yet the invoice must still be open. They may take
    // effect only after the steps that close it.
    expect(await line.isVisible()).toBe(true);
    await scene.getByRole('button', { name: 'Close', exact: true }).first().click();
    await scene.getByRole('button', { name: 'Close it' }).click();
    // The cases show the effect in opposite ways: the day field appears, or the button for a new
    // invoice disappears.
    await waitForEffect(scene);
  },
);

test.each<[string, Permission[]]>([
  ['day', ['patient-invoices.track', 'patient-payments.manage']],
  ['money', ['patient-payments.manage']],
])('a half-typed payment in the %s list stays open when the user gets the permissions for another list', async (_, before) => {
  const scene = await openWithOwnClock('start/CashierAtWork');
  // Sets the permissions to start with before the list is opened. The change under test is the
  // second one, made with an amount half typed.
  await changePermissions(scene, before);
  await scene.getByRole('button', { name: 'Front desk' }).click();
  await scene.getByRole('button', { name: /^R1-002 / }).click();
  await scene.getByRole('button', { name: /^Take / }).click();
  await scene.getByLabel('Amount to take').fill('100');
  await changePermissions(scene, [...COUNTER, 'patient-invoices.track', 'patient-payments.manage']);
  expect(await scene.getByLabel('Amount to take').inputValue()).toBe('100');
});

test('a half-typed expense stays when the user gets another start page, and the day book stays open afterwards', async () => {
  const scene = await openWithOwnClock('start/DayBookAtWork');
  await scene
    .getByRole('button', { name: /^Add an entry/ })
    .first()
    .click();
  const payee = scene.getByLabel('Paid to');
  await payee.fill('Malabar Reagents');
  await changePermissions(scene, ['voucher-entries.manage', 'patient-payments.manage']);
  expect(await payee.inputValue()).toBe('Malabar Reagents');
  // With the field empty, nothing typed holds the change back any more. “Home” then shows that the
  // new permissions have taken effect, and the visible field shows that the day book wasn't
  // replaced.
  await payee.fill('');
  await scene.getByRole('button', { name: 'Home' }).waitFor();
  expect(await payee.isVisible()).toBe(true);
});
