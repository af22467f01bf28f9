import type { SyncStatus } from '@orvane/application';
import { LOGGED_OUT } from '@orvane/domain';
import { expect, test } from 'vitest';
import { LETTERHEADS } from '../page/made-up-letterheads.ts';
import { USUAL_ANSWERS } from '../page/usual-answers.ts';
import { lookUp, openScene, type SceneWindow } from '../test/scene.ts';

const inShell = (scene: SceneWindow, name = 'Meera Chirakkal') => scene.getByRole('button', { name }).waitFor();
const lock = (scene: SceneWindow) => scene.getByRole('button', { name: 'Lock' }).click();

test('a lock takes the screens away before the back end answers, and no answer from before brings them back', async () => {
  const scene = await openScene('start/AtWork');
  await inShell(scene);
  await scene.hold('sessionState', 'lock');
  await expect.poll(async () => (await scene.calls('sessionState')).length, { message: 'polled' }).toBeGreaterThan(2);
  await lock(scene);
  const state = await scene.evaluate(() => document.getElementById('page')?.textContent);
  expect(state).toBe('');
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

test('after a refused lock only a login leads on, and never to the last person’s screens', async () => {
  const scene = await openScene('start/AtWorkWithoutLock');
  await inShell(scene);
  await lock(scene);
  const notice = scene.getByText('This computer could not lock. Log in to carry on.');
  await notice.waitFor();
  // Loading the page again is no way around it.
  await scene.reload();
  await notice.waitFor();
  expect(await scene.calls('sessionState')).toHaveLength(4);

  await scene.getByLabel('Username').fill('suresh');
  await scene.getByRole('textbox', { name: 'Password' }).fill('secret');
  await scene.keyboard.press('Enter');
  await inShell(scene, 'Suresh Vettath');
});

test('what the next person types before they could see the login goes nowhere, up to its end', async () => {
  const scene = await openScene('start/AtWork');
  const logOut = async (name: string) => {
    await scene.getByRole('button', { name }).click();
    await scene.getByRole('menuitem', { name: 'Log out' }).click();
  };
  const typed = () => scene.getByRole('textbox').evaluateAll(boxes => boxes.map(box => (box as HTMLInputElement).value));
  await logOut('Meera Chirakkal');
  await scene.keyboard.type('faiz', { delay: 60 });
  await scene.keyboard.press('Tab');
  await scene.keyboard.type('the-password', { delay: 60 });
  await scene.getByRole('heading', { name: 'Log in' }).waitFor();
  await scene.getByText('You went on while this was changing.').waitFor();
  expect(await typed()).toEqual(['', '']);
  await scene.keyboard.press('Escape');
  await scene.keyboard.type('faiz');
  expect(await typed()).toEqual(['faiz', '']);

  // Whoever begins once it could be seen is heard at once.
  await scene.getByRole('textbox', { name: 'Password' }).fill('the-password');
  await scene.keyboard.press('Enter');
  await logOut('Suresh Vettath');
  await scene.getByRole('heading', { name: 'Log in' }).waitFor();
  await lookUp(scene);
  await scene.keyboard.type('faiz');
  expect(await typed()).toEqual(['faiz', '']);
});

test.each([0, 300])(
  'over a half-typed invoice the next person neither logs in nor works as the last, answers %i ms late',
  async ms => {
    const scene = await openScene('start/CounterAtWork');
    await scene.getByRole('button', { name: 'New invoice' }).click();
    await scene.getByLabel('Find or add a patient').and(scene.locator(':focus')).waitFor();
    await scene.answerLate(ms);
    await scene.keyboard.type('asha');
    await scene.keyboard.press('Enter');
    await scene.keyboard.type('cbc', { delay: 60 });
    // Until they are found, nothing of the invoice is there to be lost.
    await scene.getByRole('list', { name: 'Invoices' }).getByRole('button', { name: /^Asha/ }).waitFor();
    await scene.getByRole('button', { name: 'Meera Chirakkal' }).click();
    await scene.getByRole('menuitem', { name: 'Log out' }).click();
    await scene.keyboard.type('faiz', { delay: 60 });
    await scene.keyboard.press('Tab');
    await scene.keyboard.type('the password', { delay: 60 });
    await scene.keyboard.press('Enter');
    await scene.waitForTimeout(2 * ms);
    const question = scene.getByRole('dialog', { name: 'Log out?' });
    expect([await question.count(), await scene.calls('logout'), await scene.calls('login')]).toEqual([1, [], []]);
    await scene.getByText('You went on while this was changing.').waitFor();
  },
);

test('a session that the back end ended is over here with the next reading', async () => {
  const scene = await openScene('start/AtWork');
  await inShell(scene);
  await scene.evaluate(state => sessionStorage.setItem('made-up-session', JSON.stringify(state)), LOGGED_OUT);
  await scene.getByRole('heading', { name: 'Log in' }).waitFor();
});

test('a session that cannot be read opens nothing but the login', async () => {
  const scene = await openScene('start/SessionUnreadable');
  await scene.getByRole('heading', { name: 'Log in' }).waitFor();
});

test('a fault outside a screen says what happened and how to go on', async () => {
  const scene = await openScene('start/AtWork');
  await inShell(scene);
  await scene.hold('syncStatus');
  // Without the counts that the frame shows of it.
  await scene.answer('syncStatus', {} as SyncStatus);
  await scene.getByRole('heading', { name: 'This window stopped working' }).waitFor();
  await scene.keyboard.press('Enter');
  await inShell(scene);
});

test('how results are released is asked where the menu hangs on it, and again after each sync', async () => {
  const scene = await openScene('start/AtWork');
  await inShell(scene);
  expect(await scene.calls('approvalMode')).toEqual([]);

  const approver = await openScene('start/ApproverAtWork');
  await inShell(approver);
  const asked = async () => (await approver.calls('approvalMode')).length;
  await expect.poll(asked).toBeGreaterThan(0);
  const before = await asked();
  await approver.hold('syncStatus');
  const synced = { ...(USUAL_ANSWERS.syncStatus as SyncStatus), lastSyncedAt: '2026-11-08T05:00:00.000Z' };
  // The open screen asks for the same.
  const finishSync = () => approver.answer('syncStatus', synced).then(asked);
  await expect.poll(finishSync).toBeGreaterThan(before);

  // A screen that leaves the menu takes its open dialog along, and what is typed on would go elsewhere.
  await approver.getByRole('button', { name: 'Approve', exact: true }).click();
  const waiting = approver.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name: 'Waiting' });
  await approver.getByRole('button', { name: 'Meera Chirakkal' }).click();
  await approver.getByRole('menuitem', { name: /PIN$/ }).click();
  await approver.hold('approvalMode');
  const finishAnother = async (minute: string) => {
    await approver.answer('syncStatus', { ...synced, lastSyncedAt: `2026-11-08T05:${minute}:00.000Z` });
    await approver.answer('approvalMode', 'manual');
    return waiting.count();
  };
  expect(await finishAnother('10')).toBe(0);
  await approver.keyboard.press('Escape');
  expect(await finishAnother('20')).toBe(1);
});

/** The letterheads, with a new name whose save the server hasn't answered. */
async function nameLetterhead(scene: SceneWindow) {
  await inShell(scene);
  await scene.getByRole('button', { name: 'This lab' }).click();
  await scene.getByRole('button', { name: 'Letterheads', exact: true }).click();
  await scene.hold('changeLetterhead');
  await scene.getByRole('region', { name: 'Letterhead details' }).getByLabel('Name').fill('By the sea');
}

test('a refresh that waits for a save renews no screen that was opened meanwhile', async () => {
  const scene = await openScene('start/DesignerAtWork');
  await nameLetterhead(scene);
  await scene.keyboard.press('F5');
  await scene.getByRole('button', { name: 'Lab settings' }).click();
  await scene.getByLabel('Lab name').fill('Kayal by the sea');
  await scene.refuse('changeLetterhead', 'OFFLINE');
  await lookUp(scene);
  expect([await scene.getByRole('dialog').count(), await scene.getByLabel('Lab name').inputValue()]).toEqual([
    0,
    'Kayal by the sea',
  ]);
});

test.each([
  ['log-out', 'Log in'],
  ['lock', 'Locked'],
])('a page loaded anew before the back end knows of a %s finishes that', async (way, heading) => {
  const scene = await openScene('start/DesignerAtWork');
  await nameLetterhead(scene);
  if (way === 'lock') await scene.keyboard.press('Control+L');
  else {
    await scene.getByRole('button', { name: 'Meera Chirakkal' }).click();
    await scene.getByRole('menuitem', { name: 'Log out' }).click();
  }
  expect([await scene.calls('lock'), await scene.calls('logout')]).toEqual([[], []]);
  await scene.reload();
  await scene.getByRole('heading', { name: heading }).waitFor();
});

test('another screen waits for a running save: after a refusal it stays closed, after three seconds it is asked about', async () => {
  const scene = await openScene('start/DesignerAtWork');
  await inShell(scene);
  const press = (name: string) => scene.getByRole('button', { name, exact: true }).click();
  await press('Billing');
  await press('Doctors');
  await press('New doctor');
  await scene.hold('savePatientInvoiceDoctor');
  const name = scene.getByRole('textbox', { name: 'Name', exact: true });
  const save = async (text: string) => {
    await name.fill(text);
    await scene.keyboard.press('Enter');
    await press('Channels');
  };
  const question = scene.getByRole('dialog', { name: 'Leave this screen?' });

  await save('Dr Thomas');
  expect(await question.count()).toBe(0);
  await scene.refuse('savePatientInvoiceDoctor', 'FORBIDDEN');
  await scene.getByText('Channels was not opened.').waitFor();
  await scene.keyboard.press('Escape');

  await save('Dr Thomas Kurian');
  const onItsWay = question.getByText('Still saving what is typed.');
  await onItsWay.waitFor();
  await scene.refuse('savePatientInvoiceDoctor', 'FORBIDDEN');
  await question.getByText('What you have typed here will be lost.').waitFor();
  expect(await onItsWay.count()).toBe(0);
  await press('Stay here');
  expect(await name.inputValue()).toBe('Dr Thomas Kurian');
});

async function openEntry() {
  const scene = await openScene('start/BenchAtWork');
  await scene.getByRole('button', { name: 'Bench' }).click();
  await scene.getByRole('button', { name: 'R1-011 Meenakshi Amma' }).click();
  await scene.getByRole('button', { name: 'Enter results' }).last().click();
  return scene;
}

test.each(['By run', 'Refresh this screen'])('a refused value that is lost by “%s” is not saved after all', async step => {
  const scene = await openEntry();
  await scene.hold('save');
  await scene.getByRole('textbox', { name: 'URIC', exact: true }).fill('6.1');
  await scene.refuse('save', 'INTERNAL');
  await scene.getByRole('button', { name: step }).click();
  await scene.getByRole('button', { name: / and lose it$/ }).click();
  await scene.getByRole('textbox', { name: 'URIC', exact: true }).waitFor({ state: 'detached' });
  expect(await scene.calls('save')).toHaveLength(1);
});

/** Two tests that are being submitted together. */
async function enterTwo(makeSlow: (scene: SceneWindow) => Promise<void>) {
  const scene = await openEntry();
  await scene.getByRole('textbox', { name: 'URIC', exact: true }).fill('6.1');
  await scene.getByRole('textbox', { name: 'CALC', exact: true }).fill('9.2');
  await makeSlow(scene);
  await scene.getByRole('button', { name: 'Submit complete tests' }).click();
  return scene;
}
const submitted = async (scene: SceneWindow) =>
  ((await scene.calls('submit')) as { labTestId: string }[][][]).flat(2).map(({ labTestId }) => labTestId);

test.each([
  ['another screen', 'By run', { name: 'By run', level: 1 }],
  ['the next patient', 'R1-006 Joseph Menon', { name: 'Joseph Menon' }],
])('%s opens once all complete tests are submitted', async (_, chosen, heading) => {
  const scene = await enterTwo(scene => scene.answerLate(200));
  await scene.getByRole('button', { name: chosen, exact: true }).click();
  await scene.getByRole('heading', heading).waitFor();
  expect(await submitted(scene)).toEqual(['11 URIC in-progress', '11 CALC in-progress']);
});

test('a submit without an answer is left only by name, and still comes to its end', async () => {
  const scene = await enterTwo(scene => scene.hold('submit'));
  const leave = () => scene.getByRole('button', { name: 'By run', exact: true }).click();
  await leave();
  const question = scene.getByRole('dialog', { name: 'Leave this screen?' });
  await question.getByText('Still submitting the complete tests.').waitFor();
  expect(await question.getByText('will be lost').count()).toBe(0);
  await question.getByRole('button', { name: 'Leave', exact: true }).click();
  await scene.getByRole('heading', { name: 'By run', level: 1 }).waitFor();
  await scene.answer('submit', []);
  await scene.answer('submit', []);
  await expect.poll(() => submitted(scene)).toEqual(['11 URIC in-progress', '11 CALC in-progress']);
});

test('a submit answered while the person is asked whether to leave it is no longer said to be on its way', async () => {
  const scene = await enterTwo(scene => scene.hold('submit'));
  await scene.getByRole('button', { name: 'By run', exact: true }).click();
  const question = scene.getByRole('dialog', { name: 'Leave this screen?' });
  await question.getByText('Still submitting the complete tests.').waitFor();
  for (const _ of ['URIC', 'CALC']) await scene.refuse('submit', 'FORBIDDEN');
  await question.getByText('The answer has come.').waitFor();
  expect(await question.getByText('Still submitting').count()).toBe(0);
});

/** As the browser does it: the page may hold the window open. */
const close = (scene: SceneWindow) =>
  scene.evaluate(() => {
    window.close = () => {
      if (window.dispatchEvent(new Event('beforeunload', { cancelable: true }))) window.madeUp?.bridge.note('closed');
    };
    window.close();
  });

test('a submit without an answer holds the window each time, until the person says to close it', async () => {
  const scene = await enterTwo(scene => scene.hold('submit'));
  const question = scene.getByRole('dialog', { name: 'Close the window?' });
  for (const answer of ['Stay here', 'Close']) {
    await close(scene);
    await question.getByText('Still submitting the complete tests.').waitFor();
    expect(await scene.calls('closed')).toEqual([]);
    await question.getByText(answer, { exact: true }).click();
  }
  await expect.poll(() => scene.calls('closed'), { timeout: 5000 }).toEqual([[]]);
});

test('F5 waits for a submit', async () => {
  const scene = await enterTwo(scene => scene.hold('submit'));
  await scene.keyboard.press('F5');
  await scene.getByRole('dialog', { name: 'Refresh this screen?' }).getByText('Still submitting the complete tests.').waitFor();
});

test('a menu that was opened during a submit stays open when that is answered', async () => {
  const scene = await enterTwo(scene => scene.hold('submit'));
  await scene.getByRole('button', { name: 'Meera Chirakkal' }).click();
  for (const _ of ['URIC', 'CALC']) await scene.answer('submit', []);
  await scene.getByRole('button', { name: 'Submitting…' }).waitFor({ state: 'detached' });
  expect(await scene.getByRole('menuitem', { name: 'Log out' }).count()).toBe(1);
});

test('a submit refused after Esc is no longer on its way', async () => {
  const scene = await enterTwo(scene => scene.hold('submit'));
  await scene.keyboard.press('Escape');
  const onItsWay = scene.getByText(/^Still submitting .* Press Esc again to leave without it\.$/);
  await onItsWay.waitFor();
  for (const _ of ['URIC', 'CALC']) await scene.refuse('submit', 'FORBIDDEN');
  await scene.getByText(/^URIC not sent: .*; CALC not sent: /).waitFor();
  expect(await onItsWay.count()).toBe(0);
});

test('what a refusal has kept from opening is said no more once it has opened', async () => {
  const scene = await enterTwo(scene => scene.hold('submit'));
  const press = (name: string) => scene.getByRole('button', { name, exact: true }).click();
  await press('By run');
  await scene.refuse('submit', 'FORBIDDEN');
  await scene.refuse('submit', 'FORBIDDEN');
  const unopened = scene.getByText('By run was not opened.');
  await unopened.waitFor();
  await scene.keyboard.press('Escape');
  await lookUp(scene);
  await press('By run');
  await scene.getByRole('heading', { name: 'By run', level: 1 }).waitFor();
  await press('Enter results');
  await press('R1-006 Joseph Menon');
  await scene.getByRole('heading', { name: 'Joseph Menon' }).waitFor();
  expect(await unopened.count()).toBe(0);
});

test('a name that still has the cursor is saved before the window closes and before a lock', async () => {
  const scene = await openScene('start/DesignerAtWork');
  await inShell(scene);
  await scene.getByRole('button', { name: 'This lab' }).click();
  await scene.getByRole('button', { name: 'Letterheads', exact: true }).click();
  const name = scene.getByRole('region', { name: 'Letterhead details' }).getByLabel('Name');
  await scene.hold('changeLetterhead', 'lock');

  await name.fill('By the lake');
  await close(scene);
  await scene.refuse('changeLetterhead', 'INVALID_REQUEST');
  await scene.getByRole('dialog', { name: 'Close the window?' }).getByRole('button', { name: 'Stay here' }).click();
  expect(await name.inputValue()).toBe('By the lake');

  await name.fill('By the sea');
  await scene.keyboard.press('Control+L');
  expect([await scene.calls('lock'), await scene.calls('closed')]).toEqual([[], []]);
  const [, main] = LETTERHEADS;
  if (!main) throw new Error('There is no main letterhead');
  await scene.answer('changeLetterhead', { ...main, name: 'By the sea' });
  await expect.poll(() => scene.calls('lock')).toEqual([[]]);
});
