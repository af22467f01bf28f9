/*
 * Tests the confirmation dialog in a real browser, with password checks that stay unanswered until
 * the test answers or refuses them. That makes the moments during a check testable: a second
 * submit, a cancel, a dialog opened again. The scene records the calls to the bridge and the
 * results that the dialog reports.
 */
import { expect, test } from 'vitest';
import { openScene } from '../../test/scene.ts';

const open = async () => {
  const scene = await openScene('access/confirm-dialog/CancelInvoice');
  await scene.hold('confirmSensitive');
  const begin = () => scene.getByRole('button', { name: 'Cancel invoice' }).click();
  await begin();
  return { scene, begin, secret: scene.getByLabel('Password or PIN') };
};

test('a wrong password can be typed again, an error is explained, and the right password confirms once', async () => {
  const { scene, secret } = await open();
  await scene.keyboard.type('1111');
  // Both submits happen in one browser task, before React can render the busy button, so a
  // disabled button alone couldn't stop the second one.
  await scene.locator('dialog form').evaluate((form: HTMLFormElement) => {
    form.requestSubmit();
    form.requestSubmit();
  });
  await scene.answer('confirmSensitive', false);
  expect([await scene.calls('confirmSensitive'), await secret.inputValue()]).toEqual([[['1111']], '']);
  expect(await scene.getByRole('alert').innerText()).toBe('That is not right. If it was your PIN, try your password.');
  // Nothing is clicked first, so this also proves that the focus went back to the box.
  await scene.keyboard.type('1234');
  await scene.keyboard.press('Enter');
  await scene.refuse('confirmSensitive', 'NOT_LOGGED_IN');
  expect([await scene.getByRole('alert').innerText(), await secret.inputValue()]).toEqual([
    'That login has ended. Start again.',
    '',
  ]);
  expect(await scene.calls('result')).toEqual([]);
  await scene.keyboard.type('1234');
  await scene.keyboard.press('Enter');
  await scene.answer('confirmSensitive', true);
  expect(await scene.calls('result')).toEqual([[true]]);
});

test('cancelling the dialog ignores a check that is still running, and the next dialog doesn’t wait for it', async () => {
  const { scene, begin } = await open();
  await scene.keyboard.type('1234');
  await scene.keyboard.press('Enter');
  await scene.keyboard.press('Escape');
  await begin();
  await scene.keyboard.type('5678');
  await scene.keyboard.press('Enter');
  await scene.answer('confirmSensitive', true);
  expect([await scene.calls('result'), await scene.calls('confirmSensitive')]).toEqual([[[false]], [['1234'], ['5678']]]);
  // The first answer went to the abandoned check of 1234, so it added no result. This one reaches
  // the check of 5678.
  await scene.answer('confirmSensitive', true);
  expect(await scene.calls('result')).toEqual([[false], [true]]);
});
