/*
 * Runs reports in a browser against reads whose responses the test holds back, answers or refuses
 * when it chooses. That makes the order of responses certain, so late answers, failures and
 * retries can be checked by what is on the screen. The last test follows the invoices behind a
 * figure from the request to opening one of them.
 */
import { expect, test } from 'vitest';
import { invoiceRow, STATEMENT } from '../../page/made-up-money.ts';
import { openScene, type SceneWindow } from '../../test/scene.ts';

const held = { held: ['collectionStatement' as const] };
const press = (scene: SceneWindow, name: string) => scene.getByRole('button', { name }).click();
/**
 * Collects report texts and error messages together, so an empty list means that neither is on the
 * screen.
 */
const shown = async (scene: SceneWindow) => [
  ...(await scene.getByText(/\d invoices$/).allInnerTexts()),
  ...(await scene.getByRole('alert').allInnerTexts()),
];
const statement = (invoices: number) => ({ ...STATEMENT, invoices: Array.from({ length: invoices }, (_, at) => invoiceRow(at)) });

test('only the newest response of a report is shown, and choosing other days clears the report first', async () => {
  const scene = await openScene('finance/reads/OneReport', held);
  await scene.answer('collectionStatement', statement(9));
  // One call is already answered, so all but one still wait. The last of these gets the next
  // answer.
  const waiting = (await scene.calls('collectionStatement')).length - 1;
  await scene.answer('collectionStatement', statement(1), waiting - 1);
  expect(await shown(scene)).toEqual(['1 invoices']);
  await press(scene, 'The day before');
  expect(await shown(scene)).toEqual([]);
  await press(scene, 'Saved something');
  // The read at position 1 was started by the save and is answered first. The older read then gets
  // two invoices, which must not replace the three.
  await scene.answer('collectionStatement', statement(3), 1);
  await scene.answer('collectionStatement', statement(2));
  expect(await shown(scene)).toEqual(['3 invoices']);
});

test('a background reload leaves the report on the screen until the response arrives; a failed reload removes it', async () => {
  const scene = await openScene('finance/reads/OneReport');
  await scene.getByText('1 invoices').waitFor();
  await scene.hold('collectionStatement');
  await press(scene, 'Saved something');
  expect(await shown(scene)).toEqual(['1 invoices']);
  await scene.refuse('collectionStatement', 'OFFLINE');
  expect(await shown(scene)).toEqual(['Reports need the internet. Connect, then try again.']);
  expect((await scene.calls('reportReadProblem')).at(-1)).toEqual([true]);
  // Every new read clears the error message, even a read that was triggered by saving something.
  await press(scene, 'Saved something');
  expect(await shown(scene)).toEqual([]);
  await scene.refuse('collectionStatement', 'OFFLINE');
  await press(scene, 'Try again');
  expect(await shown(scene)).toEqual([]);
  await scene.answer('collectionStatement', statement(2));
  expect(await shown(scene)).toEqual(['2 invoices']);
  await press(scene, 'No days');
  expect(await shown(scene)).toEqual([]);
});

test('the invoices behind a figure are found by their ids, and the missing ones are counted', async () => {
  const scene = await openScene('finance/reads/InvoicesBehindAFigure');
  const rows = scene.getByRole('table', { name: 'Invoices' }).locator('tbody').getByRole('row');
  // Counting rows doesn't wait for them to appear, so the test waits for the second row first.
  await rows.nth(1).waitFor();
  expect([await rows.count(), await rows.nth(1).innerText()]).toEqual([2, expect.stringContaining('Cancelled')]);
  await scene.getByText('1 more invoice is not in this lab’s statement for these days.').waitFor();
  // This is one day in the lab's time zone, Asia/Kolkata.
  expect((await scene.calls('collectionStatement'))[0]).toEqual([
    { from: '2026-11-07T18:30:00.000Z', to: '2026-11-08T18:29:59.999Z' },
  ]);
  await scene.getByRole('button', { name: 'Open invoice R1-081126-1001-001' }).click();
  expect((await scene.calls('openTarget'))[0]).toMatchObject([{ kind: 'patient-invoice', number: 'R1-081126-1001-001' }]);
});
