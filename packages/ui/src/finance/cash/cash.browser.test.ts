/*
 * Drives the cash drawer's page in a browser: counting the drawer, taking cash out, reading its
 * ledger and showing the day's statement. Each test opens its own scene with made-up answers, acts
 * through roles and labels, and checks the screen or the recorded requests. `hold` keeps a request
 * waiting until `answer` or `refuse` settles it, so it has to come before the action that sends
 * the request. That leaves time to press more keys or change the selection. The made-up drawer
 * should hold ₹1,050, and the lab's clock is five and a half hours ahead of UTC.
 */
import { expect, test } from 'vitest';
import { CASH_ANSWERS } from '../../../page/made-up-cash.ts';
import { idOf } from '../../../page/made-up-lab.ts';
import { STATEMENT } from '../../../page/made-up-money.ts';
import { lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * Without `exact`, Playwright also accepts a name that merely contains the text, in any case, and
 * a click fails if two buttons match.
 */
const press = (scene: SceneWindow, name: string) => scene.getByRole('button', { name, exact: true }).click();
/**
 * Finds text boxes only. "Checked by" is a list, so the tests find it by its label instead.
 */
const box = (scene: SceneWindow, name: string) => scene.getByRole('textbox', { name, exact: true });
/**
 * Presses the keys one after another on whatever has the focus at that moment. An entry can be a
 * combination such as "Control+Enter".
 */
const keys = async (scene: SceneWindow, ...pressed: string[]) => {
  for (const key of pressed) await scene.keyboard.press(key);
};
/**
 * Returns with the focus in the ₹500 box, which the dialog focuses first, so a test can type the
 * number of notes at once.
 */
const openCount = async () => {
  const scene = await openScene('finance/cash/Evening');
  await press(scene, 'Count cash');
  return scene;
};

// The dialog is used in the order of a real count: notes, coins, reason, save. The request is held
// before the reason is typed, so that the extra keys below arrive while the save is still running.
test('a drawer can be counted by keyboard alone: Enter moves down, a difference requires a reason, and one count is saved', async () => {
  const scene = await openCount();
  // Types two ₹500 notes, then skips the other notes and types ₹7.50 in coins. The next Enter skips the total and moves to the
  // reason.
  await keys(scene, '2', ...Array(6).fill('Enter'), '7', '.', '5', 'Enter');
  // Two ₹500 notes and ₹7.50 in coins make 1007.5. Against the expected ₹1,050 that is ₹42.50
  // short.
  expect(await box(scene, 'Counted amount (₹)').inputValue()).toBe('1007.5');
  await scene.getByText('Short by ₹42.50.').waitFor();
  // The focus is in the empty reason box, the last field, so Enter tries to save and is stopped by
  // the missing reason.
  await keys(scene, 'Enter');
  await scene.getByText('The count does not match what the drawer should hold. Give the reason.').waitFor();
  expect(await scene.calls('countCash')).toEqual([]);
  await scene.hold('countCash');
  await scene.keyboard.type(' 500 to bank ');
  await scene.getByLabel('Checked by').selectOption('Suresh Panicker');
  await box(scene, 'Reason for the difference').focus();
  // The first Enter sends the count. Control+Enter must not send a second one while it runs, and
  // Escape must not lose the answer.
  await keys(scene, 'Enter', 'Control+Enter', 'Escape');
  await scene.answer('countCash', { expectedPaise: 105_000, countedPaise: 100_750, differencePaise: -4250 });
  // `more` collects calls after the first, so the comparison with an empty list below proves that
  // one count was sent.
  const [[sent] = [], ...more] = await scene.calls('countCash');
  // The reason arrives without the spaces typed around it, and the checker is sent as an id, not a
  // name.
  expect([sent, more]).toEqual([{ countedPaise: 100_750, reason: '500 to bank', checkedById: idOf(206) }, []]);
  await scene.getByText('Count saved. Short by ₹42.50.').waitFor();
  // A saved count closes the dialog and withdraws the report of an unsaved draft.
  expect([await scene.getByRole('dialog').count(), (await scene.calls('reportDraft')).at(-1)]).toEqual([0, [false]]);
  // The last of these calls has to be `drawer()`, which shows that the expected cash is read again
  // after the count was saved.
  expect((await scene.log()).filter(call => /^(countCash|drawer)\(/.test(call)).at(-1)).toBe('drawer()');
});

// ₹1,000 is ₹50 short, so Control+Enter doesn't save. The words are typed without choosing a box
// and land in the reason only if the focus has moved there.
test('saving a count that needs a reason moves the focus to the reason box', async () => {
  const scene = await openCount();
  await keys(scene, '2', 'Control+Enter');
  await scene.keyboard.type('Wrong change');
  expect(await box(scene, 'Reason for the difference').inputValue()).toBe('Wrong change');
});

// Two ₹500 notes and ₹50 in coins give exactly ₹1,050, so there is no reason box and the Save
// button follows the coins.
test('after notes that match the expected amount, Enter moves from the coins to Save, and letters typed over the total are ignored', async () => {
  const scene = await openCount();
  const total = box(scene, 'Counted amount (₹)');
  await keys(scene, '2', ...Array(6).fill('Enter'), '5', '0');
  // Focusing the total selects its whole text, so a single accepted letter would replace 1050 and
  // clear the notes.
  await total.focus();
  // The final "." is refused too, because the selection starts at the beginning of a filled box
  // that doesn't take paise alone.
  await scene.keyboard.type('to bank.');
  expect([await total.inputValue(), await box(scene, '₹500 notes').inputValue()]).toEqual(['1050', '2']);
  // The first letter has brought the notice about ignored keys.
  await keys(scene, 'Escape');
  await box(scene, 'Coins (₹)').press('Enter');
  expect(await scene.getByRole('button', { name: 'Save count' }).evaluate(save => save === document.activeElement)).toBe(true);
  await total.focus();
  // Digits are accepted and replace the calculated total, so the notes it was made from have to be
  // cleared.
  await scene.keyboard.type('12.5');
  expect([await total.inputValue(), await box(scene, '₹500 notes').inputValue()]).toEqual(['12.5', '']);
});

// ".50" has to work in an empty coin box and also over an older amount. Both rounds give ₹1,000 in
// notes plus ₹0.50.
test('coins of less than a rupee are counted as typed, and a decimal comma is not removed', async () => {
  const scene = await openCount();
  await box(scene, '₹500 notes').press('2');
  for (const earlier of ['', '12']) {
    await box(scene, 'Coins (₹)').fill(earlier);
    // Leaving the coins and coming back fires the focus event again, which selects the old "12" so
    // that typing replaces it.
    await box(scene, '₹500 notes').focus();
    await box(scene, 'Coins (₹)').focus();
    await scene.keyboard.type('.50');
    expect(await box(scene, 'Counted amount (₹)').inputValue()).toBe('1000.5');
  }
  // Without its comma, "95,5" would be read as 955, ten times the amount.
  await box(scene, 'Counted amount (₹)').focus();
  await scene.keyboard.type('95,5');
  expect(await box(scene, 'Counted amount (₹)').inputValue()).toBe('95,5');
});

// Covers both directions of the rule that a count comes either from notes and coins or from a
// typed total, never from both.
test('typing a total clears the note boxes, and Enter in the "Checked by" list does not save', async () => {
  const scene = await openCount();
  await box(scene, '₹100 notes').fill('3');
  await box(scene, 'Counted amount (₹)').fill('1050');
  expect(await box(scene, '₹100 notes').inputValue()).toBe('');
  await scene.getByText('✓ The count tallies.').waitFor();
  // "Nobody" is an explicit choice and must not fall back to the logged-in user, so the request
  // carries null.
  await scene.getByLabel('Checked by').selectOption('Nobody');
  await scene.getByLabel('Checked by').focus();
  await scene.keyboard.press('Enter');
  expect(await scene.calls('countCash')).toEqual([]);
  await scene.hold('countCash');
  await lookUp(scene);
  // The Enter in the list moved the focus to Save without sending anything. This second Enter
  // presses that button.
  await scene.keyboard.press('Enter');
  expect(await scene.calls('countCash')).toEqual([[{ countedPaise: 105_000, reason: null, checkedById: null }]]);
  await scene.refuse('countCash', 'REASON_REQUIRED');
  // A refused count leaves the dialog open with its amount, so the user can correct it.
  expect(await box(scene, 'Counted amount (₹)').inputValue()).toBe('1050');
  // Now a note replaces the typed total: one ₹20 note gives 20, not 1070.
  await box(scene, '₹20 notes').fill('1');
  expect(await box(scene, 'Counted amount (₹)').inputValue()).toBe('20');
});

// Zero is stopped before any request. The same amount is then sent twice in all: once refused,
// once accepted.
test('cash is taken out once, and no request is sent for an amount of zero', async () => {
  const scene = await openScene('finance/cash/Evening');
  await press(scene, 'Take cash out');
  await scene.keyboard.type('0');
  await scene.keyboard.press('Enter');
  await scene.getByText('Enter amounts as rupees above zero, such as 350 or 420.50.').waitFor();
  await scene.hold('removeCash');
  await box(scene, 'Take out (₹)').fill('₹1,500');
  await box(scene, 'Note (optional)').fill(' To the bank ');
  // The second Enter falls into the running request and must not send another.
  await keys(scene, 'Enter', 'Enter');
  await scene.refuse('removeCash', 'FORBIDDEN');
  await scene.getByText('You don’t have permission to do this. Ask your administrator.').waitFor();
  // After the refusal the form still holds its amount and note, so Enter alone tries again.
  await scene.keyboard.press('Enter');
  await scene.answer('removeCash', { id: 'x' });
  await scene.getByText('₹1,500 taken out.').waitFor();
  // "₹1,500" is sent as 150,000 paise and the note without its outer spaces. A request for the
  // zero or the doubled Enter would make the list longer.
  expect(await scene.calls('removeCash')).toEqual(Array(2).fill([150_000, 'To the bank']));
});

// Another counter's drawer is read with `cashLedger`, this counter's own with `drawerLedger`. Both
// are held so that the older answer can arrive after the selection has changed back.
test('the response for a drawer that is no longer selected is ignored', async () => {
  const scene = await openScene('finance/cash/Evening');
  await scene.getByRole('cell', { name: 'The drawer now' }).waitFor();
  await scene.hold('cashLedger', 'drawerLedger');
  await scene.getByLabel('Drawer', { exact: true }).selectOption('R2');
  await scene.getByText('Reading the ledger…').waitFor();
  await scene.getByLabel('Drawer', { exact: true }).selectOption('This counter');
  // ₹7,777 is an amount that appears nowhere else in the test, so finding it would mean the late
  // answer was shown.
  await scene.answer('cashLedger', { broughtForwardPaise: 777_700, moves: [], counts: [], counters: [] });
  expect(await scene.getByText('₹7,777').count()).toBe(0);
  await scene.answer('drawerLedger', { broughtForwardPaise: 5000, moves: [], counts: [] });
  // Without moves or counts, the ₹50 brought forward is also what the drawer holds at the end,
  // hence two cells.
  expect(await scene.getByRole('cell', { name: '₹50', exact: true }).count()).toBe(2);
});

// The first `cashLedger` is refused for lack of a connection. `finishSync` has to lead to a second
// one, which the next answer settles.
test('the list of drawers appears once there is a connection, and the notice about the missing connection disappears', async () => {
  const scene = await openScene('finance/cash/Evening', { held: ['cashLedger'], asShipped: true });
  await scene.refuse('cashLedger', 'OFFLINE');
  const notice = scene.getByText('No connection.');
  await notice.waitFor();
  await scene.finishSync();
  const counters = [{ id: 'R2', code: 'R2' }];
  await scene.answer('cashLedger', { broughtForwardPaise: 0, moves: [], counts: [], counters });
  await scene.getByLabel('Drawer', { exact: true }).waitFor();
  expect(await notice.count()).toBe(0);
});

// The clock stands at noon on 8 November at the lab, so the notice carries no word for the day.
test('the notice about a count that differs at another counter opens that counter’s drawer', async () => {
  const scene = await openScene('finance/cash/Evening', { clockAt: '2026-11-08T06:30:00Z' });
  await press(scene, 'Drawer R2, short ₹50');
  expect(await scene.getByLabel('Drawer', { exact: true }).locator('option:checked').innerText()).toBe('R2');
  // "Take cash out" still means this counter's drawer, although the ledger shows another one.
  await press(scene, 'Take cash out');
  await scene.getByText('This counter’s drawer should hold ₹1,050 now.').waitFor();
});

// It is 8:30 am on 1 December at the lab, and the counts are from 8 pm on 30 November. A list
// limited to the current month would miss them.
test('a count that differed last evening is still shown in the morning, even on the first day of a month', async () => {
  const scene = await openScene('finance/cash/Evening', { clockAt: '2026-12-01T03:00:00Z', held: ['cashMismatches'] });
  const counts = CASH_ANSWERS.cashMismatches.map(count => ({ ...count, at: '2026-11-30T14:30:00.000Z' }));
  // React's strict mode loads the list twice.
  for (let time = 0; time < 2; time++) await scene.answer('cashMismatches', counts);
  await press(scene, 'Drawer R2, short ₹50 yesterday');
  // The ledger has to start at midnight of 30 November, which is 18:30 UTC on the 29th, or the
  // count wouldn't be in it. Polling gives the request time to be sent after the press.
  await expect
    .poll(async () => (await scene.calls('cashLedger')).at(-1))
    .toMatchObject([{ labComputerId: idOf(901), from: '2026-11-29T18:30:00.000Z' }]);
});

// The page remembers in `localStorage` when it was last opened. Nothing is new on the very first
// opening.
test('a count that did not match is marked as new until the user opens the page again', async () => {
  const scene = await openScene('finance/cash/Evening');
  await scene.getByRole('cell', { name: 'The drawer now' }).waitFor();
  expect(await scene.getByText('New', { exact: true }).count()).toBe(0);
  // Setting every stored value to an earlier time avoids relying on the name of the key. The
  // mismatch is then later than the last visit.
  await scene.evaluate(() => {
    for (const key of Object.keys(localStorage)) localStorage.setItem(key, '2026-11-08T05:00:00.000Z');
  });
  // The first reload shows one mark and stores the new visit, so the second shows none.
  for (const marks of [1, 0]) {
    await scene.reload();
    await scene.getByRole('cell', { name: 'The drawer now' }).waitFor();
    expect(await scene.getByText('New', { exact: true }).count()).toBe(marks);
  }
});

test('today’s statement shows the names of people, and a copy printed later says when it was loaded and for which computer', async () => {
  // At the lab it is 1 am on 8 November.
  const scene = await openScene('finance/cash/Evening', { clockAt: '2026-11-07T19:30:00Z' });
  await press(scene, 'Show today’s statement');
  await scene.getByRole('cell', { name: 'Suresh Panicker', exact: true }).waitFor();
  await scene.getByText('This computer only').waitFor();
  // The period is the lab's whole day, from midnight to its last millisecond, and not the day in
  // UTC.
  expect(await scene.calls('statementHere')).toEqual([['2026-11-07T18:30:00.000Z', '2026-11-08T18:29:59.999Z']]);
  expect(await scene.getByRole('region', { name: 'Today’s statement' }).evaluate(panel => panel === document.activeElement)).toBe(
    true,
  );
  // A day later the same statement is no longer today's. It gets its date as a name, and the
  // button for today's statement returns.
  await scene.clock.runFor(24 * 3_600_000);
  await scene.getByRole('region', { name: 'Statement of Sun 8 Nov' }).waitFor();
  await scene.getByRole('button', { name: 'Show today’s statement' }).waitFor();
  await scene.hold('printTable');
  await press(scene, 'Print');
  const [[report, period] = []] = await scene.calls('printTable');
  expect([report, period]).toEqual([
    expect.objectContaining({
      title: 'Collection statement of FRONT-1 only',
      subtitle: expect.stringMatching(/^08-Nov-2026, as of 1:0\d am$/),
    }),
    { from: '2026-11-08', to: '2026-11-08' },
  ]);
  expect(JSON.stringify(report)).toContain('Suresh Panicker');
});

// The low window makes scrolling visible: if the page jumped to the statement, the ledger's last
// row would leave the screen at the top.
test('a shown statement is loaded again after cash was taken out, without scrolling to it', async () => {
  const scene = await openScene('finance/cash/Evening', { viewport: { width: 1280, height: 500 } });
  const takeOut = async (rupees: string) => {
    await press(scene, 'Take cash out');
    await box(scene, 'Take out (₹)').fill(rupees);
    await scene.keyboard.press('Enter');
    await scene.getByText(`₹${rupees} taken out.`).waitFor();
  };
  const withRemoval = (amountPaise: number) => ({
    ...STATEMENT,
    removals: [
      { id: 'x', labComputerId: idOf(900), at: '2026-11-08T15:00:00.000Z', amountPaise, note: null, removedBy: idOf(206) },
    ],
  });
  await takeOut('100');
  // No statement is shown yet, so taking cash out has nothing to load again.
  expect(await scene.calls('statementHere')).toEqual([]);
  await press(scene, 'Show today’s statement');
  const statement = scene.getByRole('region', { name: 'Today’s statement' });
  await statement.getByText('−₹1,500').waitFor();

  await scene.getByRole('cell', { name: 'The drawer now' }).scrollIntoViewIfNeeded();
  await scene.hold('statementHere');
  await takeOut('200');
  await scene.answer('statementHere', withRemoval(20_000));
  await statement.getByText('−₹200').waitFor();
  expect(
    await scene.getByRole('cell', { name: 'The drawer now' }).evaluate(cell => cell.getBoundingClientRect().top),
  ).toBeGreaterThan(0);

  // When loading again fails, the error appears next to the older figures, which stay readable.
  await takeOut('250');
  await scene.refuse('statementHere', 'SERVER_ERROR');
  await statement.getByRole('alert').waitFor();
  await statement.getByText('−₹200').waitFor();

  // The user reads the statement again, and takes cash out before the response arrives.
  await press(scene, 'Read again');
  await takeOut('300');
  // Two requests are waiting. The newer one is answered first, and the older answer after it must
  // not bring back ₹200.
  await scene.answer('statementHere', withRemoval(30_000), 1);
  await scene.answer('statementHere', withRemoval(20_000));
  await statement.getByText('−₹300').waitFor();
  await scene.getByRole('button', { name: 'Read again', disabled: false }).waitFor();
});

test('in a row with several lines of text, the day and the amounts are level with the first line', async () => {
  const scene = await openScene('finance/cash/Evening');
  const entry = scene.getByRole('row').filter({ hasText: 'Tea and snacks for the evening shift' });
  const tops = await entry.locator('td').evaluateAll(cells =>
    cells.map(cell => {
      // A cell's own box is as tall as its row wherever its text stands, so the range measures the
      // text itself.
      const words = document.createRange();
      words.selectNodeContents(cell);
      return words.getBoundingClientRect().top;
    }),
  );
  // The fonts of the words and of the figures differ by a pixel at the top.
  expect(Math.max(...tops) - Math.min(...tops)).toBeLessThan(3);
});
