/*
 * Operates the mailbox in a page opened by `openKit` and checks which row has the focus, which
 * rows open and where rows stand. After keys or clicks, the tests compare `focusedRow`, which
 * tells where the focus is, with `reported`, which tells what the page was asked to open.
 * `byColleague` changes the records without moving the pointer or the focus, so the list has to
 * cope with a change that the user didn't make. Where a pause matters, the test stops the clock
 * with `clockAt` and moves it on with `kit.clock.runFor`.
 */
import { expect, test } from 'vitest';
import { type Kit, openKit } from '../../test/kit.ts';
import { lookUp } from '../../test/pages.ts';
import { READS_MS, UNSEEN_MS } from '../presses/notice.ts';

const list = (kit: Kit) => kit.getByRole('list', { name: 'Invoices' });
/**
 * Undefined if the focused element isn't a row, for example a button of the open record.
 */
const focusedRow = (kit: Kit) => kit.evaluate(() => (document.activeElement as HTMLElement).dataset.row);
/**
 * The page adds each call to the same text, such as `"pointer invoice-1" "keys invoice-10"`. So an
 * exact match also proves that nothing else was opened.
 */
const reported = (kit: Kit) => kit.getByRole('status').first().innerText();

/**
 * The id stands in the selector without quotes, so it must be a valid CSS identifier. An id that
 * starts with a digit would break the selector.
 */
const row = (kit: Kit, id: string | null) => list(kit).locator(`[data-row=${id}]`);
/** Whether the list shows the whole row. */
async function isInSight(kit: Kit, id: string | null) {
  // An element that isn't visible has no box, which counts as out of sight. A row at y = 700 with
  // a height of 55 is in sight only if the list's lower edge is at 755 or below.
  const [of, within] = [await row(kit, id).boundingBox(), await list(kit).boundingBox()];
  return of !== null && within !== null && of.y >= within.y && of.y + of.height <= within.y + within.height;
}

/**
 * The keys follow each other without a deliberate pause. The tests about ignored keys rely on
 * this, because Enter has to come right after the key that failed.
 */
async function press(kit: Kit, ...keys: string[]) {
  for (const key of keys) await kit.keyboard.press(key);
}

test('arrow keys select the next row from the focused one, stop at the ends and skip folded groups', async () => {
  const kit = await openKit('mailboxes');
  // This control comes just before the list, so the second Tab lands on the one row that has
  // tabIndex 0.
  await kit.getByRole('button', { name: 'New', exact: true }).focus();
  // The first Tab leads to the heading's button.
  await press(kit, 'Tab', 'Tab');
  expect(await focusedRow(kit)).toBe('invoice-1');
  // ↑ on the first row finds no other row, and Control+End is ignored because of its modifier. So
  // only ↓ may report something.
  await press(kit, 'ArrowUp', 'Control+End', 'ArrowDown');
  // The ids don't follow the order on the screen: invoice-10 stands right below invoice-1.
  expect([await focusedRow(kit), await reported(kit)]).toEqual(['invoice-10', 'Reported: "keys invoice-10"']);
  // The last row comes into view even if the pointer rests on another row.
  await row(kit, 'invoice-10').hover();
  // ↓ after End finds no further row, so the last row must keep the focus and stay open.
  await press(kit, 'End', 'ArrowDown');
  const last = await list(kit).locator('[data-row]').last().getAttribute('data-row');
  expect(await isInSight(kit, last)).toBe(true);
  expect(await focusedRow(kit)).toBe(last);
  expect(await list(kit).locator('[aria-current]').getAttribute('data-row')).toBe(last);

  await list(kit).getByRole('button', { name: 'Lakeside Hospital · 4' }).click();
  // This is the line of the folded heading. The row right above it is the last one before the
  // folded group, and ↓ starts there.
  const before = list(kit).locator('li', { has: kit.getByRole('button', { name: /^Lakeside Hospital ·/ }) });
  const rowBefore = before.locator('xpath=preceding-sibling::li[1]').locator('[data-row]');
  await rowBefore.focus();
  await press(kit, 'ArrowDown');
  // Another heading may come next, so the XPath looks for the first following line that contains a
  // row.
  expect(await focusedRow(kit)).toBe(
    await before.locator('xpath=following-sibling::li[.//*[@data-row]][1]').locator('[data-row]').getAttribute('data-row'),
  );
});

test('End leads to the last row of a long list that is still being rendered, and the rows there get their text', async () => {
  const kit = await openKit('mailboxes');
  // All steps run in a single `evaluate`, because a round trip to the test would give the page
  // time to render the other rows.
  const reached = await kit.evaluate(async () => {
    const button = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'long');
    button?.click();
    await Promise.resolve(); // by then the first rows are drawn
    const rows = document.querySelectorAll<HTMLElement>('[aria-label=Invoices] [data-row]');
    rows[0]?.focus();
    // `dispatchEvent` runs the handlers before it returns, so the new focus can be read right
    // after it.
    rows[0]?.dispatchEvent(new KeyboardEvent('keydown', { key: 'End', bubbles: true }));
    // `querySelectorAll` returned a fixed list, so its length still tells how many rows there were
    // before End was pressed.
    return [rows.length < 400, (document.activeElement as HTMLElement).dataset.row];
  });
  const last = list(kit).locator('[data-row]').last();
  expect(reached).toEqual([true, await last.getAttribute('data-row')]);
  expect(await list(kit).locator('[data-row]').count()).toBe(400);
  // End has opened the last row, and an open row has text in any case. A row three lines above it
  // shows whether the rows nearby get theirs too.
  const above = last.locator('xpath=../preceding-sibling::li[3]');
  await expect.poll(() => above.innerText()).toMatch(/Ready|Waiting/);
});

test('a long list that is scrolled to its end while it is still being rendered shows the rows there', async () => {
  // The test's clock is stopped, because all rows would be rendered after a while anyway.
  const kit = await openKit('mailboxes', { clockAt: '2026-11-08T06:30:00Z' });
  await kit.evaluate(async () => {
    const button = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'long');
    button?.click();
    await Promise.resolve(); // by then the first rows are drawn
    const list = document.querySelector('[aria-label=Invoices]') as HTMLElement;
    // A blank line stands in for the rows that are still missing, at 55 px each: 300 missing rows
    // take 16,500 px. So the scroll height already covers the whole list, and this jumps into the
    // blank part.
    list.scrollTop = list.scrollHeight;
  });
  const isRowInSight = () =>
    list(kit).evaluate(list => {
      const { x, y, height } = list.getBoundingClientRect();
      // Looks at what is really drawn halfway down the list. The blank line is an `li` too, but
      // contains no `data-row`, so it doesn't count as a row.
      const line = document.elementFromPoint(x + 99, y + height / 2)?.closest('li');
      return line?.querySelector('[data-row]') != null;
    });
  await expect.poll(isRowInSight).toBe(true);
});

test('rows have text wherever they come into view, and only a few other rows have text', async () => {
  const kit = await openKit('mailboxes', { viewport: { width: 1280, height: 500 } });
  const shape = kit.getByRole('button', { name: 'long' });
  const wordsStandInView = () =>
    list(kit).evaluate(list => {
      const { top, bottom } = list.getBoundingClientRect();
      const rows = [...list.querySelectorAll('[data-row]')];
      // A row that is cut off at an edge also counts as in view, so it needs its text too.
      const inView = rows.filter(row => row.getBoundingClientRect().bottom > top && row.getBoundingClientRect().top < bottom);
      const withWords = rows.filter(row => row.textContent !== '');
      // `every` is true for an empty array, so the check also demands more than 3 rows in view.
      // The limit of 200 shows that at least half of the 400 rows have no text.
      return inView.length > 3 && inView.every(row => withWords.includes(row)) && withWords.length < 200;
    });
  // `to` is a share of the whole height: 0.5 leads to the middle. For 1, the browser stops at the
  // lowest possible position.
  const scroll = (to: number) => list(kit).evaluate((list, to) => list.scrollTo(0, to * list.scrollHeight), to);
  await shape.click();
  await expect.poll(() => list(kit).locator('[data-row]').count()).toBe(400);
  for (const change of [
    () => scroll(0.5),
    () => kit.setViewportSize({ width: 1280, height: 1900 }),
    () => scroll(1),
    // Makes the list much shorter.
    () => shape.click(),
  ]) {
    // Each change starts from what the previous one left. The window grows, for example, while the
    // list is scrolled to its middle.
    await change();
    await expect.poll(wordsStandInView).toBe(true);
  }
});

test('Tab leads to only one row, and the list returns the focus to the open row', async () => {
  const kit = await openKit('mailboxes');
  await list(kit).getByRole('button', { name: 'Invoice 12, Suresh Pillai' }).click();
  expect(
    await list(kit)
      .locator('[data-row][tabindex="0"]')
      .evaluateAll(rows => rows.map(row => (row as HTMLElement).dataset.row)),
  ).toEqual(['invoice-12']);
  await kit.getByRole('region', { name: 'Detail' }).getByRole('button', { name: 'To the list' }).click();
  expect(await focusedRow(kit)).toBe('invoice-12');
});

test('the open row is scrolled into view when its list appears again', async () => {
  const kit = await openKit('mailboxes');
  await list(kit).locator('[data-row]').last().click();
  const empty = kit.getByRole('group', { name: 'Shape' }).getByRole('button', { name: 'empty' });
  // The first click takes the rows away and the next one brings them back, while the same record
  // stays open.
  await empty.click();
  await lookUp(kit);
  await empty.click();
  const [row, within] = [await list(kit).locator('[aria-current]').boundingBox(), await list(kit).boundingBox()];
  // The open row is the last one, so once the list has scrolled to it, both have the same lower
  // edge.
  expect((row?.y ?? 0) + (row?.height ?? 0)).toBe((within?.y ?? 0) + (within?.height ?? 0));
});

test('if the open record has left the list, the first arrow key opens the row that got the focus instead', async () => {
  const kit = await openKit('mailboxes');
  const long = kit.getByRole('button', { name: 'long' });
  await long.click();
  await list(kit).locator('[data-row]').last().click();
  // Makes the list short again. The open record was the last one of the long list, so it no longer
  // has a row.
  await long.click();
  await kit.getByRole('button', { name: 'To the list' }).click();
  await press(kit, 'ArrowDown');
  // `focusList` has focused invoice-1 in place of the missing row and remembered it in `standIn`.
  // So ↓ opens invoice-1 itself, not the row below. The closing quote in the expected text keeps
  // invoice-10 from matching.
  expect([await focusedRow(kit), await reported(kit)]).toEqual(['invoice-1', expect.stringContaining('"keys invoice-1"')]);
});

test('after the group of the open record was folded, arrow keys open no other row', async () => {
  const kit = await openKit('mailboxes');
  await row(kit, 'invoice-11').click();
  // `preceding-sibling` counts backwards from the row, so `[1]` is the nearest heading above it.
  const group = row(kit, 'invoice-11').locator('xpath=../preceding-sibling::li[button[@aria-expanded]][1]/button');
  await group.click();
  await press(kit, 'ArrowUp', 'ArrowDown');
  for (const control of [
    kit.getByRole('searchbox', { name: 'Search invoices' }),
    kit.getByRole('region', { name: 'Detail' }).getByRole('button', { name: 'To the list' }),
  ]) {
    // The first two arrow keys were pressed on the heading itself. These two controls lie outside
    // the list, where other code handles the keys.
    await control.focus();
    await press(kit, 'ArrowUp', 'ArrowDown');
  }
  // The log still holds only the first click, although arrow keys were pressed six times, twice
  // from each of three places.
  expect([await row(kit, 'invoice-11').count(), await reported(kit)]).toEqual([0, 'Reported: "pointer invoice-11"']);
  // The user may think that the arrow key has opened another record, and press Enter for it.
  await press(kit, 'Enter');
  await notice(kit).waitFor();
});

test('if the list is empty, the focus moves from the open record to the search box', async () => {
  const kit = await openKit('mailboxes');
  await list(kit).locator('[data-row]').first().click();
  await kit.getByRole('button', { name: 'empty' }).click();
  await kit.getByRole('button', { name: 'To the list' }).click();
  // The text goes to whatever has the focus, so the value of the search box shows where the focus
  // went.
  await kit.keyboard.type('Unni');
  expect(await kit.getByRole('searchbox', { name: 'Search invoices' }).inputValue()).toBe('Unni');
});

test('if the list is empty, Enter right after ↓ doesn’t count for the open record', async () => {
  const kit = await openKit('mailboxes');
  await list(kit).locator('[data-row]').first().click();
  await kit.getByRole('button', { name: 'empty' }).click();
  await lookUp(kit);
  // Focuses the button without pressing it, so the arrow key comes from within the open record.
  // Enter would press this button if it weren't ignored.
  await kit.getByRole('button', { name: 'To the list' }).focus();
  await press(kit, 'ArrowDown', 'Enter');
  await notice(kit).waitFor();
});

test('after an arrow key without effect, Enter in an empty search box brings no notice', async () => {
  const kit = await openKit('mailboxes');
  await list(kit).locator('[data-row]').last().click();
  await kit.getByRole('searchbox', { name: 'Search invoices' }).focus();
  // The open row is the last one, so there is no row below that the user could have expected. This
  // ↓ therefore doesn't count as failed, and Enter needs no notice.
  await press(kit, 'ArrowDown', 'Enter');
  expect(await notice(kit).count()).toBe(0);
});

test('a row’s own action does not open the row', async () => {
  const kit = await openKit('mailboxes');
  // The row's actions are hidden until the row is open, has the focus or is under the pointer.
  await list(kit).getByRole('button', { name: 'Invoice 4, Joseph Menon' }).hover();
  await list(kit).getByRole('button', { name: 'Close' }).click();
  // The action stands beside the row's button, not inside it, so its click doesn't bubble to that
  // button. Otherwise a "pointer" entry would appear here too.
  expect(await reported(kit)).toBe('Reported: "closed"');
});

test('an empty list says so, and a wide record hides the list', async () => {
  const kit = await openKit('mailboxes');
  const shape = (name: string) => kit.getByRole('group', { name: 'Shape' }).getByRole('button', { name }).click();
  await shape('empty');
  expect(await list(kit).getByRole('listitem').allInnerTexts()).toEqual(['No invoices on this day.']);
  expect(await kit.getByRole('region', { name: 'Detail' }).innerText()).toContain('Choose an invoice to see it');
  await shape('wide');
  // `getByRole` skips hidden elements, so a count of 0 means that the list is either hidden or not
  // rendered.
  expect([
    await list(kit).count(),
    await kit.getByRole('region', { name: 'Detail' }).getByRole('heading', { level: 2 }).innerText(),
  ]).toEqual([0, 'New invoice']);
});

test('arrow keys lead into the list right after the screen was opened by keyboard, but scroll after a click beside all controls', async () => {
  const kit = await openKit('mailboxes');
  // Puts the focus on the element around the list. A tabindex of -1 lets a script focus it, but
  // keeps it out of the Tab order.
  const arrive = () =>
    list(kit).evaluate(list => {
      const around = list.closest<HTMLElement>('[data-mailbox]');
      around?.setAttribute('tabindex', '-1');
      around?.focus();
    });
  await press(kit, 'Tab');
  await arrive();
  await press(kit, 'ArrowDown');
  const first = await focusedRow(kit);
  expect(await reported(kit)).toBe(`Reported: "keys ${first}"`);
  await arrive();
  await press(kit, 'Enter');
  // Enter around the list acts on the open row like a click, so it is reported as "pointer".
  expect(await reported(kit)).toBe(`Reported: "keys ${first}" "pointer ${first}"`);

  // The point lies 2 px from the pane's corner, so that the click hits no control.
  await kit.getByRole('region', { name: 'Detail' }).click({ position: { x: 2, y: 2 } });
  await press(kit, 'ArrowDown');
  expect(await focusedRow(kit)).toBeUndefined();
});

test('arrow keys lead to the next row even if a button of the open record has the focus', async () => {
  const kit = await openKit('mailboxes');
  await list(kit).locator('[data-row]').first().click();
  const step = kit.getByRole('region', { name: 'Detail' }).getByRole('button').first();
  // Stops the click in the capture phase, before it bubbles up to React's handlers. The button
  // gets the focus, but its own action doesn't run.
  await step.evaluate(button => button.addEventListener('click', event => event.stopImmediatePropagation(), { capture: true }));
  await step.click();
  await press(kit, 'ArrowDown');
  expect(await focusedRow(kit)).toBe(await list(kit).locator('[data-row]').nth(1).getAttribute('data-row'));
});

test.each(['Home', 'End'])(
  '%s in the open record doesn’t open another record, and Enter right after it presses no button',
  async key => {
    const kit = await openKit('mailboxes');
    await row(kit, 'invoice-11').click();
    await kit.getByRole('button', { name: 'To the list' }).focus();
    await press(kit, key, 'Enter');
    await notice(kit).waitFor();
    // Undefined means that no row has received the focus, and the log shows that nothing was
    // opened after the first click.
    expect([await focusedRow(kit), await reported(kit)]).toEqual([undefined, 'Reported: "pointer invoice-11"']);
  },
);

/** Clicks a button without a pointer or key, as if a colleague had made the change on another computer. */
const byColleague = (kit: Kit, step: string) =>
  kit.getByRole('button', { name: step }).evaluate((button: HTMLElement) => button.click());
/**
 * Measured from the top of the window, not of the list's content. So the number stays the same if
 * the list scrolls by exactly the height of the rows added above.
 */
const topOf = async (kit: Kit, id: string) => (await row(kit, id).boundingBox())?.y;
const notice = (kit: Kit) => kit.getByRole('alert').filter({ hasText: 'Your last keys or clicks may not have been used.' });
/**
 * An open row isn't among these even if its work is done, because `aria-disabled` is set only on
 * finished rows that aren't open.
 */
const dimmed = (kit: Kit) =>
  list(kit)
    .locator('[aria-disabled]')
    .evaluateAll(rows => rows.map(row => (row as HTMLElement).dataset.row));

test('a row whose work is done keeps its place and can’t be pressed, unless it is open', async () => {
  const kit = await openKit('mailboxes', { clockAt: '2026-11-08T06:30:00Z' });
  await row(kit, 'invoice-1').click();
  const third = await topOf(kit, 'invoice-3');
  await byColleague(kit, 'Finish the first');
  await press(kit, 'Enter');
  // The finished row is still open, so it isn't dimmed, and Enter reports it a second time.
  expect([await dimmed(kit), await reported(kit)]).toEqual([[], 'Reported: "pointer invoice-1" "pointer invoice-1"']);

  // ↓ leaves the finished row, which is then disabled. So ↑ finds no row to return to, and the
  // focus stays on invoice-10.
  await press(kit, 'ArrowDown', 'ArrowUp');
  expect([await focusedRow(kit), await dimmed(kit)]).toEqual(['invoice-10', ['invoice-1']]);
  const before = await reported(kit);
  // Playwright would wait for the disabled row to become enabled. `force` skips that check.
  await row(kit, 'invoice-1').click({ force: true });
  await notice(kit).waitFor();
  expect([await focusedRow(kit), await topOf(kit, 'invoice-3'), await reported(kit)]).toEqual(['invoice-10', third, before]);
});

test.each([
  ['the next row', 2, 'invoice-3'],
  ['all rows', 24, undefined],
])('after a colleague has finished %s, Enter right after ↓ counts for no other record', async (_, count, next) => {
  const kit = await openKit('mailboxes', { clockAt: '2026-11-08T06:30:00Z' });
  // Looks for the nearest line above that holds a row, so a heading in between doesn't matter.
  const above = row(kit, 'invoice-2').locator('xpath=../preceding-sibling::li[button[@data-row]][1]/button');
  await above.click();
  const own = await focusedRow(kit);
  // With 2, ↓ has to skip the finished invoice-2 and lead to invoice-3. With 24, no enabled row is
  // left below, so the focus stays on the open row.
  for (let finished = 0; finished < count; finished++) await byColleague(kit, 'Finish the first');
  await press(kit, 'ArrowDown');
  expect(await focusedRow(kit)).toBe(next ?? own);
  const before = await reported(kit);
  await press(kit, 'Enter');
  await notice(kit).waitFor();
  // Compared with the text from just before Enter, because ↓ may already have added an entry of
  // its own.
  expect(await reported(kit)).toBe(before);
});

test('a click on a row that was visibly done opens nothing and brings the notice, because the user may go on as if it had', async () => {
  const kit = await openKit('mailboxes', { clockAt: '2026-11-08T06:30:00Z' });
  await row(kit, 'invoice-10').click();
  await byColleague(kit, 'Finish the first');
  await lookUp(kit);
  await row(kit, 'invoice-1').click({ force: true });
  await press(kit, 'Enter');
  expect([await focusedRow(kit), await notice(kit).count()]).toEqual(['invoice-10', 1]);
  await press(kit, 'Escape', 'ArrowDown');
  expect([await focusedRow(kit), await notice(kit).count()]).toEqual(['invoice-11', 0]);
  // Neither the click on the finished row nor the Enter after it has left an entry.
  expect(await reported(kit)).toBe('Reported: "pointer invoice-10" "keys invoice-11"');
});

test.each([
  ['long', 800],
  ['short', 1900],
])('the row under the pointer stays in place when new rows are added above it, in a %s list', async (_, height) => {
  const kit = await openKit('mailboxes', { clockAt: '2026-11-08T06:30:00Z', viewport: { width: 1280, height } });
  await row(kit, 'invoice-10').hover();
  const before = await topOf(kit, 'invoice-10');
  await byColleague(kit, 'Add one');
  await byColleague(kit, 'Add one');
  // The count proves that the new rows are really there. Without it, an unchanged place would also
  // fit a list to which nothing was added.
  expect([await row(kit, 'new-2').count(), await topOf(kit, 'invoice-10')]).toEqual([1, before]);
  // After a pause, the list scrolls up to show the new rows.
  await kit.clock.runFor(5500);
  expect(await list(kit).evaluate(list => list.scrollTop)).toBe(0);
});

test('finished rows disappear after a pause, except the focused one, and a click at that moment is ignored', async () => {
  const kit = await openKit('mailboxes', { clockAt: '2026-11-08T06:30:00Z' });
  await row(kit, 'invoice-1').click();
  await byColleague(kit, 'Finish the first');
  await press(kit, 'ArrowDown');
  await byColleague(kit, 'Finish the first');
  await kit.clock.runFor(4000);
  expect(await row(kit, 'invoice-1').count()).toBe(1);
  // Moving the pointer starts the pause again. The row is still there 4000 ms later, and gone
  // after 4000 + 1300 = 5300 ms.
  await kit.mouse.move(3, 3);
  await kit.clock.runFor(4000);
  expect(await row(kit, 'invoice-1').count()).toBe(1);
  await kit.clock.runFor(1300);
  expect([await row(kit, 'invoice-1').count(), await focusedRow(kit)]).toEqual([0, 'invoice-10']);
  await list(kit).locator('[data-row]').nth(3).click();
  await notice(kit).waitFor();
  expect(await focusedRow(kit)).toBe('invoice-10');
});

test('a click on a row that has just moved under the resting pointer is ignored, unless the user has moved or scrolled there since', async () => {
  const kit = await openKit('mailboxes', { clockAt: '2026-11-08T06:30:00Z' });
  // Presses the button wherever the pointer rests. A locator's `click` would move the pointer
  // first, and the press would then no longer be a mistaken one.
  const pressPointer = async () => {
    await kit.mouse.down();
    await kit.mouse.up();
    return [await notice(kit).count(), await reported(kit)];
  };
  const closeUpUnder = async (id: string) => {
    await row(kit, id).hover();
    await byColleague(kit, 'Finish the first');
    // Waits until the finished row has disappeared, and then UNSEEN_MS longer, so the rows haven't
    // moved only just now when the click comes.
    await kit.clock.runFor(5500 + UNSEEN_MS);
  };
  await closeUpUnder('invoice-1');
  expect(await pressPointer()).toEqual([1, 'Reported: nothing']);
  // By now the user has read the notice.
  await kit.clock.runFor(READS_MS);
  // The pointer still hasn't moved, but this second click counts. Which row lies under it doesn't
  // matter here, so the id is left open.
  expect(await pressPointer()).toEqual([0, expect.stringContaining('"pointer invoice-')]);

  // Either a turn of the wheel by 1 px or a move to another row is enough for the next click to
  // count.
  for (const [id, look] of [
    ['invoice-2', () => kit.mouse.wheel(0, 1)],
    ['invoice-3', () => list(kit).locator('[data-row]').nth(3).hover()],
  ] as const) {
    await closeUpUnder(id);
    await look();
    expect(await pressPointer()).toEqual([0, expect.anything()]);
  }
});

test('finished rows disappear at once when the user changes the order', async () => {
  const kit = await openKit('mailboxes');
  await byColleague(kit, 'Finish the first');
  expect(await dimmed(kit)).toEqual(['invoice-1']);
  await kit.getByRole('combobox', { name: 'Sort' }).selectOption('Due first');
  // `count` doesn't wait, so the row must be gone as soon as the order has changed.
  expect(await row(kit, 'invoice-1').count()).toBe(0);
});

test('when the user returns to a list, its finished rows have disappeared', async () => {
  const kit = await openKit('mailboxes', { clockAt: '2026-11-08T06:30:00Z' });
  await row(kit, 'invoice-10').click();
  // Hides the mailbox by style alone, so its components keep their state. An empty string removes
  // the inline style again.
  const show = (display: string) =>
    kit.evaluate(display => {
      for (const { style } of document.querySelectorAll<HTMLElement>('[data-mailbox]')) style.display = display;
    }, display);
  await show('none');
  await kit.clock.runFor(500);
  await show('');
  await byColleague(kit, 'Finish the first');
  // The clock hasn't moved since the list came back, so the row has gone without the usual pause.
  expect(await row(kit, 'invoice-1').count()).toBe(0);
});
