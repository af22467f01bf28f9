/*
 * Runs the flag banner in a browser with its server calls under the test's control. The tests
 * settle a flag through refusals, closed dialogs and late answers, and check that neither the
 * typed note nor the settled state gets lost. A last test covers a user without the right to
 * settle.
 */
import { expect, test } from 'vitest';
import { flag } from '../../page/made-up-flags.ts';
import { idOf } from '../../page/made-up-lab.ts';
import { openScene } from '../../test/scene.ts';

test('a record’s open flag can be settled with a note, and disappears after the next sync', async () => {
  const scene = await openScene('flags/banner/MaySettle');
  const lines = scene.getByRole('region', { name: 'Flags on this record' }).getByRole('listitem');
  await lines.nth(1).waitFor();
  expect(await lines.allInnerTexts()).toEqual([
    expect.stringContaining('₹150 over'),
    expect.stringContaining('15% given, limit 10%'),
  ]);

  await scene.hold('settleFlag', 'listFlags');
  const settle = lines.first().getByRole('button', { name: 'Mark settled' });
  await settle.click();
  const note = scene.getByLabel('Note');
  // A note of spaces alone counts as empty and is refused without a request.
  await note.fill('   ');
  await scene.keyboard.press('Enter');
  expect(await scene.getByRole('alert').innerText()).toBe('Say what was done about it.');
  await note.fill(' Refunded ');
  await scene.keyboard.press('Escape');
  await settle.click();
  // Escape hides the dialog, but the unsaved note and its error are still there when it opens
  // again.
  expect([await note.inputValue(), await scene.getByRole('alert').count()]).toEqual([' Refunded ', 1]);
  await scene.keyboard.press('Enter');
  await scene.refuse('settleFlag', 'NEEDS_ONLINE_LOGIN');
  expect(await scene.getByRole('alert').innerText()).toBe('This needs an online login. Log out and log in online.');
  // This read starts before the flag is settled, so its response still contains the flag as open.
  await scene.finishSync();
  await scene.keyboard.press('Enter');
  await scene.answer('settleFlag', undefined);
  await scene.answer('listFlags', [flag(1)]);
  // The late list still has the flag as open, but the banner must go on showing it as settled.
  expect(await lines.first().innerText()).toContain('Settled: Refunded');
  // The button that had the focus is gone. If the focus fell back to the body, keyboard users
  // would lose their place.
  expect(await scene.evaluate(() => document.activeElement === document.body)).toBe(false);
  // The refused attempt and the successful one both sent the trimmed note.
  expect([await settle.count(), await scene.calls('settleFlag')]).toEqual([
    0,
    [
      [idOf(1), 'Refunded'],
      [idOf(1), 'Refunded'],
    ],
  ]);
  await scene.finishSync();
  await scene.answer('listFlags', []);
  expect(await lines.count()).toBe(0);
});

test('a note stays in the dialog while the user types it, even if a sync removes the last flag or the session changes', async () => {
  const scene = await openScene('flags/banner/MaySettle');
  await scene.getByRole('button', { name: 'Mark settled' }).first().click();
  await scene.keyboard.type('Asked');
  await scene.hold('listFlags');
  await scene.finishSync();
  await scene.answer('listFlags', []);
  // The list is now empty, which would normally hide the banner and its dialog too.
  await scene.keyboard.type(' her');
  await scene.getByText('The session changes').dispatchEvent('click');
  await scene.keyboard.type(' twice');
  expect(await scene.getByLabel('Note').inputValue()).toBe('Asked her twice');
});

test('a user who may only see flags gets no button to settle them', async () => {
  const scene = await openScene('flags/banner/MaySee');
  // Waits for the flags to be drawn first, as a count of 0 proves nothing on an empty page.
  await scene.getByText(/Refund the amount over/).waitFor();
  expect(await scene.getByRole('button', { name: 'Mark settled' }).count()).toBe(0);
});
