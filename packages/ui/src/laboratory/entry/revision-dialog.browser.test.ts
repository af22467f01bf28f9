/*
 * Runs the revision form in a browser scene and checks what a user can lose or send by it. Each
 * test opens a prepared scene, types or clicks as a user would, then reads the calls that the
 * scene recorded, such as `closed` or `revise`. The scene stays open after `closed` is recorded,
 * so one test can go through several ways of leaving and compare the counts at the end.
 */
import { expect, test } from 'vitest';
import { record, result } from '../../../page/made-up-bench.ts';
import { openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * Without `exact`, the name would also match any field whose label merely contains it.
 */
const value = (scene: SceneWindow, name: string) => scene.getByRole('textbox', { name, exact: true });
const question = (scene: SceneWindow) => scene.getByText('Discard this revision?');

/**
 * Waits for the first value, because the form appears only once the test has loaded. Keys pressed
 * earlier would miss it.
 */
async function openRevision() {
  const scene = await openScene('laboratory/revision/Released');
  await value(scene, 'Haemoglobin').waitFor();
  return scene;
}

test('an unchanged revision closes at once, a changed one asks first', async () => {
  const scene = await openRevision();
  await scene.keyboard.press('Escape');
  expect(await scene.calls('closed')).toHaveLength(1);

  await value(scene, 'Haemoglobin').fill('4.1');
  await scene.keyboard.press('Escape');
  await question(scene).waitFor();
  // With 13.4 the form counts as unchanged again, so the dialog withdraws its question without a
  // click.
  await value(scene, 'Haemoglobin').fill('13.4');
  await question(scene).waitFor({ state: 'detached' });
  // A reason alone counts as a change too, although every value is back to what was released.
  await scene.getByLabel('Reason for the revision').fill('Misread');
  await scene.getByRole('button', { name: 'Elsewhere' }).click();
  await question(scene).waitFor();
  await scene.getByRole('button', { name: 'Keep revising' }).click();
  expect(await scene.getByLabel('Reason for the revision').inputValue()).toBe('Misread');
  await scene.getByRole('button', { name: 'Elsewhere' }).click();
  await scene.getByRole('button', { name: 'Discard it' }).click();
  expect(await scene.calls('went elsewhere')).toHaveLength(1);
  // Still the one call from the first Esc: discarding went on to the other place and did not close
  // the form as well.
  expect(await scene.calls('closed')).toHaveLength(1);
});

test('keys typed while the user is asked whether to discard a revision change no value', async () => {
  const scene = await openRevision();
  await value(scene, 'Haemoglobin').fill('4.1');
  await scene.keyboard.press('Escape');
  await question(scene).waitFor();
  // The question has taken the focus to “Keep revising”, so this 7 must not reach the field.
  await scene.keyboard.type('7');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  await scene.keyboard.press('Escape');
  // Enter presses “Keep revising”, which puts the focus back in the field that had it before the
  // question.
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('End');
  await scene.keyboard.type('2');
  // The 2 was added at the end of 4.1. A result of 4.172 would mean that the 7 had got through.
  expect(await value(scene, 'Haemoglobin').inputValue()).toBe('4.12');
});

test('a second Esc right after the first one does not discard the revision', async () => {
  const scene = await openRevision();
  await value(scene, 'Haemoglobin').fill('4.1');
  await scene.keyboard.press('Escape');
  await scene.keyboard.press('Escape');
  await question(scene).waitFor();
  // Checked only after the question is visible, since an empty list would prove nothing before the
  // keys were handled.
  expect(await scene.calls('closed')).toEqual([]);
  // After this pause, the next Esc counts as a deliberate answer to the question and discards the
  // revision.
  await scene.waitForTimeout(600);
  await scene.keyboard.press('Escape');
  expect(await scene.calls('closed')).toHaveLength(1);
});

test('a revision is sent only with valid values, a reason and the password', async () => {
  const scene = await openRevision();
  const release = scene.getByRole('button', { name: 'Release the revision as version 3' });
  /** Tries to release the revision. Checks that the message appears and that the field to correct gets the focus. */
  const next = async (problem: string, field: string) => {
    await release.click();
    await scene.getByText(problem).waitFor();
    await scene.getByLabel(field, { exact: true }).and(scene.locator(':focus')).waitFor();
  };
  // Typed without a click, so the form must open with the focus in the Haemoglobin field. The
  // comma makes the value invalid.
  await scene.keyboard.type('4,1');
  await next('Haemoglobin can’t be saved as typed. Put it right first.', 'Haemoglobin');
  await value(scene, 'Haemoglobin').fill('4.1');
  await next('A revision needs a reason. Say why the released values were wrong.', 'Reason for the revision');
  // The spaces around the reason are there to be trimmed: the request below is expected to carry
  // “Misread”.
  await scene.getByLabel('Reason for the revision').fill(' Misread ');
  await scene.getByLabel('Remark for CBC').fill('Run again.');
  await next('Type your password or PIN to release the revision.', 'Password or PIN');
  expect(await scene.calls('revise')).toEqual([]);

  const secret = scene.getByRole('textbox', { name: 'Password or PIN' });
  // Requests now wait until the test refuses or answers them, which leaves time to act while one
  // is under way.
  await scene.hold('revise');
  await secret.fill('wrong');
  await scene.keyboard.press('Enter');
  await scene.refuse('revise', 'WRONG_SECRET');
  await scene.getByText('That password or PIN is not right. Nothing was changed.').waitFor();
  expect(await secret.inputValue()).toBe('');

  // Typed straight after the refusal, so the emptied password field must still have the focus.
  await scene.keyboard.type('right');
  // Simulates two presses of Enter that a busy window handles one right after the other. Only one request may be sent.
  await scene.locator('form').evaluate((form: HTMLFormElement) => {
    form.requestSubmit();
    form.requestSubmit();
  });
  // The new version may already be released, so the user can't leave before the response arrives.
  await scene.keyboard.press('Escape');
  await scene.keyboard.press('Escape');
  await scene.getByRole('button', { name: 'Elsewhere' }).click();
  expect([await scene.calls('closed'), await scene.calls('went elsewhere')]).toEqual([[], []]);
  await scene.answer('revise', record('1 CBC', 'revised'));
  expect(await scene.calls('revised')).toHaveLength(1);
  // Takes the last request, because the one with the wrong password came before it. The calculated
  // values fit what was typed: MCH is 4.1 × 10 / 4.4 = 9.3, while MCV stays at 39 × 10 / 4.4 =
  // 88.6, as it does not depend on haemoglobin.
  expect((await scene.calls('revise')).at(-1)).toEqual([
    '1 CBC',
    {
      expectedLatestId: 'collected',
      results: [result('HB', '4.1'), result('RBC', '4.4'), result('PCV', '39'), result('MCV', '88.6'), result('MCH', '9.3')],
      remark: 'Run again.',
      reason: 'Misread',
      secret: 'right',
    },
  ]);
});

test('a text without its end must be completed before a revision is released', async () => {
  const scene = await openScene('laboratory/revision/WithoutEnd');
  await scene.getByText('The end of this text is missing.').waitFor();
  await scene.getByRole('button', { name: 'Release the revision as version 2' }).click();
  await scene.getByText('Microscopy is missing its end. Put it right first.').waitFor();
  await value(scene, 'Microscopy').and(scene.locator(':focus')).waitFor();
});

test('a long released text and a long previous text are shown below the field, where they have room', async () => {
  const scene = await openScene('laboratory/revision/LongText');
  const row = scene.getByRole('row', { name: /^Microscopy/ });
  // A row that isn't visible has no box. The height is then undefined, which fails the check
  // instead of passing it.
  expect((await row.boundingBox())?.height).toBeLessThan(900);
});

test('a test that is not released can’t be revised, and only “Back” is offered', async () => {
  const scene = await openScene('laboratory/revision/NotReleased');
  await scene.getByText('This one is submitted: enter its results instead.').waitFor();
  await scene.getByRole('button', { name: 'Back' }).click();
  expect(await scene.calls('closed')).toHaveLength(1);
});
