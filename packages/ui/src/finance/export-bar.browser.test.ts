/*
 * Drives the print and save bar in rendered scenes, where calls to the bridge can be held open and
 * then answered or refused. This lets a test look at the bar while a call is pending and again
 * after it has ended. Further tests cover the letterhead option, which open bars share, and the
 * load time that is printed in a report's subtitle.
 */
import { expect, test } from 'vitest';
import { openScene, type SceneWindow } from '../../test/scene.ts';

const open = async () => {
  const scene = await openScene('finance/frame/InItsFrame');
  const bar = scene.getByRole('complementary').getByRole('group', { name: 'Print or save' });
  // An empty list means that the bar shows neither a result nor a problem.
  const said = () => bar.locator('p').allInnerTexts();
  return { scene, bar, said };
};
const isOff = (scene: SceneWindow) =>
  scene
    .getByRole('complementary')
    .getByRole('group', { name: 'Print or save' })
    .evaluate(bar =>
      [...bar.querySelectorAll<HTMLInputElement | HTMLButtonElement>('button, input')].every(control => control.disabled),
    );

test('only one print or save runs at a time, and its result is shown', async () => {
  const { scene, bar, said } = await open();
  // Both calls stay pending until they are answered, so the bar can be checked while it is busy.
  await scene.hold('printTable', 'exportTableXlsx');
  await bar.getByRole('button', { name: 'Print' }).dblclick();
  expect([await isOff(scene), (await scene.calls('printTable')).length]).toEqual([true, 1]);
  await scene.answer('printTable', { outcome: 'opened' });
  expect(await said()).toEqual(['Opened in the computer’s PDF viewer. Print it from there.']);

  await bar.getByRole('button', { name: 'Save' }).click();
  await scene.getByRole('menuitem', { name: 'Spreadsheet' }).click();
  // Starting to save clears the message of the earlier print, so no text is left while the call is
  // pending.
  expect([await said(), await bar.getByRole('button', { name: 'Saving…' }).count()]).toEqual([[], 1]);
  // An export that ends without a saved file gives null instead of "Saved.", so the bar stays
  // silent.
  await scene.answer('exportTableXlsx', { saved: false });
  expect(await said()).toEqual([]);
  const [report, period] = (await scene.calls('exportTableXlsx'))[0] ?? [];
  expect(report).toMatchObject({ title: 'Day book', subtitle: '01-Nov-2026 to 10-Nov-2026' });
  expect(period).toEqual({ from: '2026-11-01', to: '2026-11-10' });
});

test('a refused print shows a message about reports, and the buttons work again', async () => {
  const { scene, bar, said } = await open();
  await scene.hold('printTable');
  // Both refusals use the same bar, so the second click also proves that the first refusal left
  // the button usable. The second code has no words in the bar's own list and gets its message
  // from `problemText`.
  for (const [code, words] of [
    ['INVALID_REQUEST', 'This report could not be laid out to print or save. Choose fewer days and try again.'],
    ['NOT_LOGGED_IN', 'That login has ended. Log in again.'],
  ] as const) {
    await bar.getByRole('button', { name: 'Print' }).click();
    await scene.refuse('printTable', code);
    expect(await said()).toEqual([words]);
  }
});

test('the letterhead option is saved for this computer, and changes only once it is saved', async () => {
  const { scene, bar } = await open();
  const tick = bar.getByLabel('Without letterhead');
  await scene.hold('setLetterheadSpace');
  await tick.click();
  expect(await tick.isChecked()).toBe(false);
  await scene.answer('setLetterheadSpace', undefined);
  expect([await tick.isChecked(), await scene.calls('setLetterheadSpace')]).toEqual([true, [['blank']]]);
  await tick.click();
  await scene.refuse('setLetterheadSpace', 'FORBIDDEN');
  expect(await tick.isChecked()).toBe(true);
});

test('the letterhead option has the same value in all places that are open', async () => {
  const scene = await openScene('finance/frame/WithoutFrame');
  const ticks = scene.getByLabel('Without letterhead');
  const values = () => ticks.evaluateAll(boxes => boxes.map(box => (box as HTMLInputElement).checked));
  expect(await values()).toEqual([false, false]);
  await ticks.first().click();
  // Polled because the call isn't held here, and both boxes change only some time after the click.
  await expect.poll(values).toEqual([true, true]);
  await ticks.last().click();
  await expect.poll(values).toEqual([false, false]);
});

test('outside the finance pages’ layout, the print and save buttons appear next to the report', async () => {
  const scene = await openScene('finance/frame/WithoutFrame');
  expect(await scene.getByRole('group', { name: 'Print or save' }).count()).toBe(2);
});

test.each([
  ['day-book/OneDay', async () => {}, '08-Nov-2026, as of 1:00 pm'],
  [
    'vendors/Office',
    (scene: SceneWindow) => scene.getByRole('tab', { name: 'Statement' }).click(),
    '01-Nov-2026 to 08-Nov-2026, as of 1:00 pm',
  ],
])('a print of %s says when its figures were loaded', async (name, openTable, subtitle) => {
  const scene = await openScene(`finance/${name}`, { clockAt: '2026-11-08T07:30:00Z', held: ['printTable'] });
  await openTable(scene);
  const print = scene.getByRole('button', { name: 'Print' });
  await print.waitFor();
  // In India, at UTC+5:30, the clock moves from 1:00 pm to 3:00 pm once the button is there. The
  // subtitle must still give the time of loading, not that of printing.
  await scene.clock.setFixedTime('2026-11-08T09:30:00Z');
  await print.click();
  expect(await scene.calls('printTable')).toMatchObject([[{ subtitle }, {}]]);
});
