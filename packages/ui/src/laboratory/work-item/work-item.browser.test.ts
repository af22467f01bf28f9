/*
 * Plays the work on an invoice in a real browser, mostly by keyboard, and checks the focus, the
 * messages and the calls that the page makes. Each test opens a prepared scene. A call named in
 * `held` stays unanswered until the test answers or refuses it, so the time in between can be
 * checked. Calls are recorded by name with their arguments, so `[[]]` means one call without
 * arguments. Several steps appear only after `finishSync`, when the invoice has been read again.
 */
import { expect, test } from 'vitest';
import { at } from '../../../page/made-up-invoices.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { step } from '../../../page/made-up-steps.ts';
import { letPass, lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';
import { LONGEST_WAIT_MS } from '../../saving/running-saves.ts';

/**
 * Runs inside the page. The label is preferred to the text, so a text box is known by its label
 * and a plain button by its words.
 */
const focused = (scene: SceneWindow) =>
  scene.evaluate(() => document.activeElement?.getAttribute('aria-label') ?? document.activeElement?.textContent);

/**
 * Polls because the focus moves some time after the action that causes it. The message puts the
 * expected name into a failure.
 */
const isFocused = (scene: SceneWindow, name: string) => expect.poll(() => focused(scene), { message: name }).toBe(name);

/** Gives the report although ₹800 is due, which requires a reason. */
async function giveReport(scene: SceneWindow, way: 'p' | 'w') {
  // The order of keys counts: the first key picks the way, "g" goes on to the reason, and the
  // typed text must land there before Enter confirms it.
  const panel = scene.getByRole('region', { name: 'Report of R1-007' });
  await panel.getByRole('button', { name: 'Choose tests' }).click();
  await scene.keyboard.press(way);
  await scene.keyboard.press('g');
  await scene.keyboard.type('Pays tomorrow');
  await scene.keyboard.press('Enter');
}

const open = (name: string, options?: Parameters<typeof openScene>[1]) => openScene(`laboratory/work-item/${name}`, options);

test('Enter collects the first sample, and the focus moves on once the invoice shows the collection', async () => {
  const scene = await open('ThreeSamples', { held: ['collect'] });
  await isFocused(scene, 'Collect Fluoride plasma');
  await scene.keyboard.press('Enter');
  // The first collection is still held, so this second Enter must not record the sample twice. The
  // next check expects a single call.
  await scene.keyboard.press('Enter');
  expect(await scene.calls('collect')).toEqual([[['9 FBS waiting'], idOf(3), at('11:30')]]);
  // A refusal must leave the user where they were: the reason is shown, and the same button has
  // the focus for another try.
  await scene.refuse('collect', 'ALREADY_COLLECTED');
  expect(await scene.getByRole('alert').innerText()).toContain('collected already');
  await isFocused(scene, 'Collect Fluoride plasma');

  await scene.getByRole('button', { name: 'Collect Fluoride plasma', exact: true }).click();
  // If a response arrives before the next frame, the button keeps the focus.
  await scene.waitForTimeout(50);
  await scene.answer('collect', []);
  expect(await scene.getByRole('status').innerText()).toBe('1 test collected.');
  // The alert of the refused attempt has to go once a later attempt succeeds.
  expect(await scene.getByRole('alert').count()).toBe(0);
  // Until the invoice is read again, it still offers the step that was just done. The focus must not return to that step.
  await scene.waitForTimeout(50);
  expect(await focused(scene)).not.toMatch(/^Collect/);
});

test('a cancelled invoice accepts no samples or values, but its released tests can be revised', async () => {
  const scene = await open('Cancelled');
  // Waiting for this button proves that the invoice is drawn. The count below doesn't wait, so on
  // an empty page it would be zero for the wrong reason.
  await scene.getByRole('button', { name: 'Revise ELEC' }).waitFor();
  expect(await scene.getByRole('button', { name: /^(Collect|Enter results|Continue|Take)/ }).count()).toBe(0);
});

test('the focus does not move to the next step if the user has gone to another box meanwhile', async () => {
  const scene = await open('OneTest');
  await isFocused(scene, 'Collect Serum');
  await scene.keyboard.press('Enter');
  await scene.getByText('1 test collected.').waitFor();
  // The click falls between the saved collection and the sync that brings the next step, which is
  // the moment when a late focus move would interrupt typing.
  await scene.getByRole('searchbox').click();
  await scene.finishSync();
  await scene.getByRole('button', { name: 'Enter results' }).first().waitFor();
  // Gives an unwanted focus move time to happen. Without the pause, the check could pass too
  // early.
  await scene.waitForTimeout(50);
  expect(await focused(scene)).toBe('Search');
});

/** Collects a sample and submits its result, by Enter and Ctrl+Enter alone. */
async function collectAndSubmit(scene: SceneWindow, [sample, code, value]: readonly [string, string, string]) {
  await isFocused(scene, `Collect ${sample}`);
  await scene.keyboard.press('Enter');
  await scene.getByText('1 test collected.').waitFor();
  // "Enter results" gets the focus only after the invoice has been read again, so the sync must
  // come before the next check.
  await scene.finishSync();
  await isFocused(scene, 'Enter results');
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  // Enter opened result entry, and the box named by the test's code must have the focus before the
  // value is typed.
  await isFocused(scene, code);
  await scene.keyboard.type(value);
  await scene.keyboard.press('Control+Enter');
  await scene.getByText(`Submitted ${code}.`).waitFor();
}

test('after a sample is collected, Enter alone opens result entry with the focus in the first value', async () => {
  const scene = await open('OneTest');
  await collectAndSubmit(scene, ['Serum', 'TSH', '2.4']);
  // The last two step changes are opening result entry and returning to the invoice, which is
  // reported as null.
  expect((await scene.calls('step')).slice(-2)).toEqual([['enter'], [null]]);
});

test('after the results of one sample, Enter doesn’t lead to the samples that are still missing', async () => {
  const scene = await open('ThreeSamples');
  await collectAndSubmit(scene, ['Fluoride plasma', 'FBS', '98']);
  await scene.finishSync();
  // The focus rests on the invoice's number and not on a collect button, so another Enter can't
  // record a sample that nobody has taken.
  await isFocused(scene, 'R1-009');
});

// Both ways put the test back to waiting. A collect button that took the focus then would let a
// stray Enter record the sample again.
test.each(['rejected', 'undone'])('after a collection was %s, Enter records no sample, but a click does', async what => {
  const scene = await open('ThreeSamples');
  await isFocused(scene, 'Collect Fluoride plasma');
  await scene.keyboard.press('Enter');
  await scene.getByText('1 test collected.').waitFor();
  await scene.finishSync();
  await scene.getByRole('button', { name: 'More for the Fluoride plasma sample' }).click();
  await scene.getByRole('menuitem', { name: 'Reject or undo a sample…' }).click();
  if (what === 'rejected') {
    await scene.getByRole('button', { name: 'Reject FBS' }).click();
    await scene.getByRole('button', { name: 'Reject sample' }).click();
  } else {
    await scene.getByRole('button', { name: 'More for FBS' }).click();
    await scene.getByRole('menuitem', { name: 'Undo FBS collection' }).click();
  }
  await scene.getByText('It is waiting for a sample again.').waitFor();
  await scene.finishSync();
  // Escape leaves the step for rejecting or undoing. The two Enters then act on whatever has the
  // focus on the invoice.
  for (const key of ['Escape', 'Enter', 'Enter']) {
    await lookUp(scene);
    await scene.keyboard.press(key);
  }
  // The one call is the collection from the start of the test, so neither Enter added another.
  expect(await scene.calls('collect')).toHaveLength(1);
  await lookUp(scene);
  await scene.getByRole('button', { name: 'Collect Serum' }).click();
  await scene.getByText('1 test collected.').waitFor();
  expect(await scene.calls('collect')).toHaveLength(2);
});

test('a sample that is taken later is ticked if its own menu opens the collection', async () => {
  const scene = await open('ThreeSamples');
  // Reads the ticks and then closes the step again, so that it can be called for one sample after
  // another.
  const openMenuOf = async (sample: string) => {
    await scene.getByRole('button', { name: `More for the ${sample} sample` }).click();
    await scene.getByRole('menuitem', { name: 'Collect with another person or time…' }).click();
    // Reading all ticked boxes at once doesn't wait for them to appear, so the step must be drawn
    // first.
    await scene.getByRole('checkbox').first().waitFor();
    const ticked = await scene
      .getByRole('checkbox', { checked: true })
      .evaluateAll(ticks => ticks.map(tick => tick.ariaLabel ?? tick.parentElement?.textContent));
    await lookUp(scene);
    await scene.keyboard.press('Escape');
    return ticked;
  };
  // FBS is ticked too although its sample is fluoride plasma, because both can be taken now. PPBS
  // is due 2 hours after food and stays unticked unless its own menu opens the step.
  expect(await openMenuOf('Serum')).toEqual(['FBS', 'TSH']);
  expect(await openMenuOf('Fluoride plasma, 2 hours after food')).toEqual(['PPBS']);
});

test('Esc leads from a step to the invoice and then to the list, or directly to the list if the step was opened there', async () => {
  const scene = await open('ToCollect');
  await scene.getByText('1 sample to take').waitFor();
  await scene.keyboard.press('Escape');
  // The scene starts in the collection step, so one Escape goes straight to the list without
  // stopping at the invoice.
  expect([await scene.calls('to the list'), await focused(scene)]).toEqual([[[]], expect.stringContaining('R1-007')]);
  await scene.getByRole('button', { name: 'Collect samples' }).click();
  await scene.keyboard.press('Escape');
  await scene.getByRole('tab', { name: 'Tests' }).waitFor();
  // This time the step was opened from the invoice. Escape returns there, and the count stays at
  // the one call from before.
  expect((await scene.calls('to the list')).length).toBe(1);
  await scene.getByRole('button', { name: 'More for CBC', exact: true }).click();
  // An open menu takes the Escape for itself, so the list is not asked for. The next Escape, with
  // the menu closed, raises the count to 2.
  await scene.keyboard.press('Escape');
  expect((await scene.calls('to the list')).length).toBe(1);
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  expect((await scene.calls('to the list')).length).toBe(2);
});

test('Esc right after Enter closes the collection once it is saved, but not if it is refused', async () => {
  const scene = await open('ToCollect', { held: ['collect'] });
  const waiting = scene.getByText('1 sample to take');
  await waiting.waitFor();
  await scene.keyboard.press('Enter');
  // Pressed while the save is still held. The wish to leave has to wait for the result: a refusal
  // keeps the step open, and a success closes it.
  await scene.keyboard.press('Escape');
  await scene.refuse('collect', 'COLLECTED_IN_FUTURE');
  await scene.getByText('later than this computer’s clock').waitFor();
  // The step is still there, so the user can correct the time that was refused.
  expect(await waiting.count()).toBe(1);

  await scene.keyboard.press('Escape');
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('Escape');
  await scene.answer('collect', []);
  await scene.getByText('1 test collected.').waitFor();
  // Escape was pressed three times in all, but the list must be asked for just once.
  expect(await scene.calls('to the list')).toEqual([[]]);
});

test('a sample recorded later by somebody else shows who collected it and when', async () => {
  const scene = await open('EveryState');
  await scene.getByText('collected 9:20 am by Ravi Menon, 9:55 am by Meera Nair').waitFor();
  await scene.getByRole('list', { name: 'History' }).getByRole('button', { name: 'LFT' }).click();
  const steps = scene.getByRole('list', { name: 'LFT times' }).getByRole('listitem');
  // Counting starts at 0, so this is the third entry of the history. The person stands on a line
  // below the time.
  expect(await steps.nth(2).innerText()).toBe('Collected · 9:55 am\nMeera Nair');
  await scene.getByRole('button', { name: 'Continue' }).first().click();
  // The visible text gives the sample and the time, while the collector's name is in the tooltip.
  await scene.getByTitle('Collected by Meera Nair').getByText('Serum, collected 9:55 am').waitFor();
});

test('if the user wants to reject the sample of a finished test, a message says what to do instead', async () => {
  const scene = await open('EveryState');
  await scene.getByRole('button', { name: 'More for the Serum sample' }).click();
  await scene.getByRole('menuitem', { name: 'Reject or undo a sample…' }).click();
  // A finished test can't have its sample rejected, so the message names the action that applies:
  // Revise for released tests, Reopen for those marked as not done.
  const revises = scene.getByText('Released already: ELEC. “Revise” corrects a released result.');
  await revises.waitFor();
  await scene.getByText('Marked as not done: URIC. “Reopen” brings a test back to work.').waitFor();
  // Somebody who collects samples doesn't need to know this.
  await scene.keyboard.press('Escape');
  await scene.getByRole('button', { name: 'Collect samples' }).click();
  // Shows that the same step is open again, this time for collecting, before the hints are counted
  // as absent.
  await scene.getByText('1 sample to take').waitFor();
  expect(await revises.count()).toBe(0);
});

test('a rejected sample is named above the tubes until a new one is collected', async () => {
  // Matches such a line for any test, so the comparison below also proves that no other test is
  // named.
  const words = /^\w+: sample rejected/;
  const creatinine = 'CREAT: sample rejected 10:40 am by Ravi Menon. Haemolysed: pink serum';
  const scene = await open('ToCollectAgain');
  await scene.getByText(creatinine).waitFor();
  expect(await scene.getByText(words).allInnerTexts()).toEqual([creatinine]);

  // Another computer has recorded the new sample, but the steps of the test arrive late.
  await scene.evaluate(() => window.madeUp?.bridge.api.collect(['7 CREAT waiting'], '', ''));
  // Holds back the history of the test. After the sync, the invoice alone tells that a new sample
  // exists, and this must be enough to remove the old rejection.
  await scene.hold('test');
  await scene.finishSync();
  await scene.getByText('1 sample to take').waitFor();
  expect(await scene.getByText(words).count()).toBe(0);
});

test('the front desk sees the rejected sample in the dialog for collecting the new one', async () => {
  const scene = await open('DeskToCollectAgain');
  await scene.getByRole('button', { name: 'Mark CREAT collected' }).click();
  await scene.getByRole('dialog').getByText('CREAT: sample rejected 10:40 am by Ravi Menon.').waitFor();
});

test('another invoice opens only after typed values have been saved', async () => {
  // Holding the save makes it possible to see that the other invoice doesn't open while the value
  // is still on its way.
  const scene = await open('EveryState', { held: ['save'] });
  await scene.getByRole('button', { name: 'Continue' }).first().click();
  const value = scene.getByRole('textbox', { name: 'AST' });
  await value.fill('31');
  await scene.getByText('R1-010 Someone else').click();
  expect(await scene.calls('gone to')).toEqual([]);
  await scene.answer('save', { id: 'saved' } as never);
  await expect.poll(() => scene.calls('gone to')).toEqual([['other']]);
  // One save reports one change, even though the user was leaving at the time.
  expect(await scene.calls('changed')).toEqual([[]]);
});

test('the payments of an invoice are read again after a sync, because a refund may leave the balance as it is', async () => {
  const scene = await open('EveryState');
  await scene.getByRole('tab', { name: 'Patient and invoice' }).click();
  await scene.getByRole('table', { name: 'Payments and refunds' }).waitFor();
  // Opening the scene and the tab may read the invoice several times, so the test compares with
  // this count instead of a fixed number.
  const before = (await scene.calls('getPatientInvoice')).length;
  await scene.finishSync();
  expect(await scene.calls('getPatientInvoice')).toHaveLength(before + 1);
});

test('after a report is given in the side column, a message is shown above the invoice and the panel is reset', async () => {
  const scene = await open('EveryState', { held: ['saveReport'] });
  const panel = scene.getByRole('region', { name: 'Report of R1-007' });
  await panel.getByRole('button', { name: 'Choose tests' }).click();
  await scene.keyboard.press('s');
  await panel.getByText('₹800 is due on this invoice.').waitFor();
  await scene.keyboard.press('g');
  await scene.keyboard.type('Pays tomorrow');
  // Opening another invoice would lose the typed reason, so a warning appears first.
  await scene.getByText('R1-010 Someone else').click();
  await scene.getByText('The reason typed is not saved. Choose that invoice again to leave without it.').waitFor();
  await lookUp(scene);
  // Typing on withdraws the warning. The next click therefore has to warn again, and only the
  // click after that leaves.
  await scene.getByLabel('Reason to go ahead').press('!');
  expect(await scene.getByText('The reason typed is not saved.').count()).toBe(0);
  await scene.getByText('R1-010 Someone else').click();
  await lookUp(scene);
  await scene.getByText('R1-010 Someone else').click();
  // The three clicks on the other invoice are answered with false, false and true: two are stopped
  // with a warning, and the third goes through.
  expect([await scene.calls('left'), await scene.calls('gone to')]).toEqual([[[false], [false], [true]], [['other']]]);
  // The typed reason still counts as an unsaved draft here. It stops counting once the report is
  // saved, as the end of the test checks.
  expect((await scene.calls('reportDraft')).slice(-1)).toEqual([[true]]);

  await scene.getByLabel('Reason to go ahead').press('Enter');
  await scene.answer('saveReport', { saved: true });
  await scene.getByText('Saved the report of R1-007.').waitFor();
  await panel.getByRole('button', { name: 'Choose tests' }).waitFor();
  expect([await scene.calls('changed'), (await scene.calls('reportDraft')).slice(-1)]).toEqual([[[]], [[false]]]);
});

test('leaving after printing a report first asks whether it was printed', async () => {
  const scene = await open('EveryState', { held: ['printReport'] });
  await giveReport(scene, 'p');
  // The print window has opened, but nobody has said whether paper came out. That open question is
  // what must hold the user back.
  await scene.answer('printReport', { outcome: 'opened', opened: { confirmId: 'print' } });
  await scene.getByText('R1-010 Someone else').click();
  await scene.getByText('The answer to “Did it print?” is not saved. Choose that invoice again to leave without it.').waitFor();
  expect(await scene.getByRole('dialog', { name: 'Did it print?' }).count()).toBe(1);
});

test('a warning about a typed phone number does not replace the later question whether the report was sent', async () => {
  const scene = await open('EveryState', { held: ['sendReport', 'confirmSent'] });
  const other = scene.getByText('R1-010 Someone else');
  const notSaved = (what: string) => scene.getByText(`${what} is not saved. Choose that invoice again to leave without it.`);
  await giveReport(scene, 'w');
  await scene.getByLabel('WhatsApp number').fill('98470 99999');
  await other.click();
  await notSaved('The WhatsApp number typed').waitFor();
  await lookUp(scene);
  await scene.getByLabel('WhatsApp number').press('Enter');
  // Clicked while the message is still being sent. By the time the answer arrives, the phone
  // number is no longer what would be lost.
  await other.click();
  await scene.answer('sendReport', { confirmId: 'chat', phone: '919847099999' });
  await scene.getByText('Sent?', { exact: true }).waitFor();
  // The warning must name the question that is open now, and not the number typed earlier.
  await notSaved('The answer to “Sent?”').waitFor();
  // A click closes the notice about ignored keys only once the user can have read it.
  await letPass(scene, 1000);
  await scene.getByRole('button', { name: 'Sent', exact: true }).click();
  await scene.answer('confirmSent', undefined);
  await scene.getByText('Recorded the report of R1-007 as sent on WhatsApp.').waitFor();
  expect(await scene.getByText('is not saved').count()).toBe(0);
  // None of the clicks on the other invoice may take effect later, after the answer has been
  // recorded.
  expect(await scene.calls('gone to')).toEqual([]);
});

test('opening a revision first warns that text typed in the report panel would be lost', async () => {
  const scene = await open('EveryState');
  await giveReport(scene, 'w');
  await scene.getByLabel('WhatsApp number').fill('98470 99999');
  // Setting the focus and pressing Enter tests the keyboard path. The first press warns, and the
  // same press again goes on.
  await scene.getByRole('button', { name: 'Revise ELEC' }).focus();
  await scene.keyboard.press('Enter');
  const asked = scene.getByText('The WhatsApp number typed is not saved. Press Revise again to go on without it.');
  await asked.waitFor();
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await scene.getByLabel('Reason for the revision').waitFor();
  // The warning must not stay behind on the revision, where it no longer applies.
  expect(await asked.count()).toBe(0);
});

test('taking a payment that a report waits for closes the report and opens the invoice’s payments', async () => {
  const scene = await open('ToPrint');
  await scene.getByRole('heading', { name: 'Report of R1-007 · Patient 7' }).waitFor();
  await scene.keyboard.press('p');
  await lookUp(scene);
  // The same key has a second meaning now: the first press chose printing, which stopped at the
  // amount due, and this one goes to take the payment.
  await scene.keyboard.press('p');
  expect(await scene.calls('openTarget')).toEqual([[{ kind: 'patient-invoice', id: idOf(1007), number: 'R1-081126-0900-007' }]]);
  await scene.getByRole('tab', { name: 'Tests' }).waitFor();
});

test('a changed revision is not left without a question, neither by the link back nor for another invoice', async () => {
  const scene = await open('EveryState');
  await scene.getByRole('button', { name: 'Revise ELEC' }).click();
  await scene.getByLabel('Reason for the revision').fill('Typed wrongly');
  await scene.getByRole('button', { name: /^Back to R1-007/ }).click();
  await scene.getByText('Discard this revision?').waitFor();
  // Keeping the revision closes the question without losing the reason, so the second way out has
  // to ask again.
  await scene.getByRole('button', { name: 'Keep revising' }).click();
  await scene.getByText('R1-010 Someone else').click();
  await scene.getByText('Discard this revision?').waitFor();
  // Nothing was left, and the page still reports unsaved work.
  expect([await scene.calls('gone to'), (await scene.calls('reportDraft')).slice(-1)]).toEqual([[], [[true]]]);
});

test('after a revision, a message says which printed copies are out of date, by the time of the revision', async () => {
  const scene = await open('EveryState', { held: ['revise'] });
  await scene.getByRole('button', { name: 'Revise ELEC' }).click();
  await scene.getByLabel('Reason for the revision').fill('Typed wrongly');
  await scene.getByRole('textbox', { name: 'Password or PIN' }).fill('right');
  await scene.keyboard.press('Enter');
  // The time in the message comes from this answer, 11:20, so it matches the recorded revision and
  // not the moment when the message is shown.
  await scene.answer('revise', step('LabTestRevised', '11:20'));
  await scene
    .getByText('Revised and released as a new version. Any copy printed before 11:20 am shows the old values.')
    .waitFor();
});

test('if a slow revision is refused while the user is asked whether to leave, leaving asks before discarding the changes', async () => {
  // Setting the clock lets the test skip the longest wait instead of sitting through it.
  const scene = await open('EveryState', { held: ['revise'], clockAt: at('12:00') });
  await scene.getByRole('button', { name: 'Revise ELEC' }).click();
  await scene.getByLabel('Reason for the revision').fill('Typed wrongly');
  await scene.getByRole('textbox', { name: 'Password or PIN' }).fill('wrong');
  await scene.keyboard.press('Enter');
  await lookUp(scene);
  // Escape during the save doesn't leave at once. When the longest wait has passed, a dialog says
  // that saving still goes on.
  await scene.keyboard.press('Escape');
  await scene.clock.runFor(LONGEST_WAIT_MS);
  await scene.getByRole('dialog').getByText('Still saving.').waitFor();
  // The refusal arrives while that dialog is open. The dialog must change its words, because the
  // revision is now unsaved again.
  await scene.refuse('revise', 'WRONG_SECRET');
  await scene.getByRole('dialog').getByText('Saving has ended.').waitFor();
  await scene.getByRole('button', { name: 'Leave', exact: true }).click();
  // "Leave" was offered when the save might still succeed. After a refusal it would throw the
  // reason away, so a second question comes first.
  await scene.getByText('Discard this revision?').waitFor();
  await scene.getByText('That password or PIN is not right.').waitFor();
});

test('opening a run from a test first saves the typed values, and Esc returns to the invoice', async () => {
  const scene = await open('EveryState', { held: ['save'] });
  await scene.getByRole('button', { name: 'Continue' }).first().click();
  await scene.getByRole('textbox', { name: 'AST' }).fill('31');
  await scene.getByRole('button', { name: 'Run of LFT' }).click();
  // The run must not open before the typed value is saved, or the value could be lost with the
  // step.
  expect(await scene.calls('run')).toEqual([]);
  await scene.answer('save', { id: 'saved' } as never);
  await scene.getByText('No collected sample of this test is waiting for results.').waitFor();
  expect((await scene.calls('step')).slice(-2)).toEqual([['enter'], ['run']]);
  // The run replaced result entry, so Escape leads to the invoice itself and not back to the
  // boxes.
  await scene.keyboard.press('Escape');
  await scene.getByRole('tab', { name: 'Tests' }).waitFor();
});
