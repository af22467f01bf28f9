/*
 * Checks the tables in a real browser, by keyboard, mouse and scrolling. Each test opens a
 * specimen page with `openKit`, acts on it as a user would, and then reads the result from roles,
 * accessible names and visible text. Callbacks such as opening or saving a row show up as a
 * "Reported: …" status text that grows with each call, so one comparison at the end also proves
 * that nothing else was called.
 */
import type { Locator } from 'playwright-core';
import { describe, expect, test } from 'vitest';
import { compose, type Kit, openKit } from '../../test/kit.ts';
import { lookUp } from '../../test/pages.ts';

/**
 * The label prefix leaves out rows with group names. Only rows that are drawn at this moment are
 * read, without waiting for more.
 */
const numbers = (table: Locator) => table.locator('tbody tr[aria-label^="Invoice"] td:first-child').allInnerTexts();
const invoices = (kit: Kit) => kit.getByRole('table', { name: 'Invoices' });
/**
 * The specimen has another status element for its reports, so the text tells the two apart.
 */
const pager = (kit: Kit) => kit.specimen('Invoices').getByRole('status').filter({ hasText: 'Page' });
const reported = (kit: Kit, name: string) => kit.specimen(name).getByRole('status').filter({ hasText: 'Reported' }).innerText();
const heading = (kit: Kit, name: string) => invoices(kit).getByRole('columnheader', { name }).getByRole('button').first();

describe('sorting and paging by keyboard', () => {
  test('a column heading sorts ascending, then descending, then not at all, and returns to the first page each time', async () => {
    const kit = await openKit('tables');
    // 120 rows at 50 per page make pages of 50, 50 and 20 rows. So the second page starts with
    // invoice 51.
    expect(await pager(kit).innerText()).toBe('Page 1 of 3 · 120 rows');
    await kit.getByRole('button', { name: 'Next page' }).click();
    expect((await numbers(invoices(kit)))[0]).toBe('51');
    const billed = kit.getByRole('columnheader', { name: 'Billed' });
    await heading(kit, 'Billed').focus();
    // Invoice 1 comes first both in ascending order and unsorted. Only `aria-sort` tells these two
    // steps apart.
    for (const [order, first] of [
      ['ascending', '1'],
      ['descending', '85'],
      ['none', '1'],
    ]) {
      await kit.keyboard.press('Enter');
      expect([await billed.getAttribute('aria-sort'), (await numbers(invoices(kit)))[0]]).toEqual([order, first]);
      expect(await pager(kit).innerText()).toContain('Page 1 of 3');
    }
  });

  test('the next page starts at its first row, not at the old scroll position', async () => {
    const kit = await openKit('tables');
    // The box must be scrolled down first. Otherwise its `scrollTop` would be 0 even if changing
    // the page didn't reset it.
    await invoices(kit).getByRole('row').last().scrollIntoViewIfNeeded();
    await kit.getByRole('button', { name: 'Next page' }).click();
    expect(
      await invoices(kit)
        .locator('..')
        .evaluate(box => box.scrollTop),
    ).toBe(0);
  });

  test('typing and clearing a search returns to the first page', async () => {
    const kit = await openKit('tables');
    await kit.getByRole('button', { name: 'Next page' }).click();
    await kit.getByLabel('Search invoices').fill('a');
    // With the search cleared, there are three pages again and page 2 would be valid. So the first
    // page appears only if the table was reset.
    await kit.getByLabel('Search invoices').fill('');
    expect(await pager(kit).innerText()).toContain('Page 1 of 3');
  });

  test('the table shows the page of a newly selected row, until the user changes the page', async () => {
    const kit = await openKit('tables');
    await kit.getByRole('button', { name: 'Open invoice 70' }).click();
    // Invoice 70 has index 69, and 69 / 50 rounded down is page index 1, which the pager shows as
    // page 2.
    expect(await pager(kit).innerText()).toContain('Page 2 of 3');
    expect(await invoices(kit).locator('tr[aria-selected=true]').getAttribute('aria-label')).toBe('Invoice 70');
    await kit.getByRole('button', { name: 'Next page' }).click();
    expect(await pager(kit).innerText()).toContain('Page 3 of 3');
    // Sorting ends the user's own choice of page, so the selected row decides again. In ascending
    // order, invoice 70 is still the 70th row.
    await heading(kit, 'No.').click();
    expect(await pager(kit).innerText()).toContain('Page 2 of 3');
  });

  test('groups keep their order and their full counts when the rows are sorted or paged', async () => {
    const kit = await openKit('tables');
    await kit.getByRole('button', { name: 'Group by client' }).click();
    await heading(kit, 'Patient').click();
    // `WholeRowCell` draws a cell for each possible span, and CSS hides all but one. Without
    // `:visible`, a group name could be read several times.
    const bands = () => invoices(kit).locator('td[colspan]:visible').allInnerTexts();
    const first = await bands();
    await kit.getByRole('button', { name: 'Next page' }).click();
    // A group that is split between two pages has its name on both. The texts are equal only if
    // the count is that of the whole group, not of its part on the page.
    expect((await bands())[0]).toBe(first.at(-1));
  });
});

describe('opening a row', () => {
  test('works by a click or Enter on the row, but not by the controls in it or in a dialog that they opened', async () => {
    const kit = await openKit('tables');
    const row = invoices(kit).getByRole('row', { name: 'Invoice 2', exact: true });
    // The button reports "action 2" and opens a dialog. The click and the keys that follow must
    // not reach the row as a request to open it.
    await row.getByRole('button', { name: 'Note on invoice 2' }).click();
    await kit.getByText('Some words to click on.').click();
    await kit.keyboard.press('Enter');
    await kit.keyboard.press('Escape');
    expect(await reported(kit, 'Invoices')).toBe('Reported: "action 2"');
    await row.focus();
    await kit.keyboard.press('Enter');
    await invoices(kit).getByText('Zara Kurian').first().click();
    expect(await reported(kit, 'Invoices')).toBe('Reported: "action 2" "2" "3"');
  });

  test('does not happen by the second click of a double click that closed a dialog', async () => {
    const kit = await openKit('tables');
    await kit.getByRole('button', { name: 'Choose an invoice' }).click();
    // The position is read beforehand, because the first click closes the dialog. The second click
    // then lands on whatever is beneath that point.
    const row = await kit.getByRole('dialog').getByText('Anil Thomas').boundingBox();
    // The title counts the clicks that arrive at `window`. If both clicks of the double click
    // arrived, it would end in "once once".
    await kit.evaluate(() => {
      document.title = 'Pressed:';
      window.addEventListener('click', () => {
        document.title += ' once';
      });
    });
    await kit.mouse.dblclick((row?.x ?? 0) + 9, (row?.y ?? 0) + 9);
    expect(await reported(kit, 'Chooser')).toBe('Reported: "Anil Thomas"');
    expect(await kit.title()).toBe('Pressed: once');
  });

  test('does not happen when the user selects text by dragging', async () => {
    const kit = await openKit('tables');
    const name = await invoices(kit).getByText('Anil Thomas').first().boundingBox();
    if (!name) throw new Error('The row does not show.');
    // Pressing and releasing the button within one row also causes a click on that row.
    // `isClickOnRow` ignores it because the selection isn't collapsed.
    await kit.mouse.move(name.x + 9, name.y + 16);
    await kit.mouse.down();
    await kit.mouse.move(name.x + 60, name.y + 16, { steps: 4 });
    await kit.mouse.up();
    expect(await kit.evaluate(() => window.getSelection()?.toString())).not.toBe('');
    expect(await reported(kit, 'Invoices')).toBe('Reported: nothing');
  });
});

describe('the edit row', () => {
  test('saves on Enter, shows why it could not be saved, and closes on Esc', async () => {
    const kit = await openKit('tables');
    await kit.specimen('Channels').getByRole('button', { name: 'Add' }).click();
    const row = kit.getByRole('row', { name: 'New channel' });
    // No field is focused here, so this works only if opening the row has already put the focus
    // inside it.
    await kit.keyboard.press('Enter');
    expect(await row.getByRole('alert').innerText()).toBe('Give the channel a name.');
    // Enter pressed while text is being composed belongs to the input method. `handleKey` ignores
    // it, so the row must still be open afterwards.
    await compose(kit, 'Web');
    await kit.keyboard.press('Enter');
    expect(await row.count()).toBe(1);
    await row.getByLabel('Name').fill('Web');
    await row.getByLabel('Note').focus();
    await kit.keyboard.type('one');
    // In a textarea, Enter starts a new line instead of saving. The line break counts as a space
    // in the cell's name, hence "one two" below.
    await kit.keyboard.press('Enter');
    await kit.keyboard.type('two');
    await row.getByRole('button', { name: 'Save' }).focus();
    // `handleKey` leaves Enter on a button to the browser, which clicks the button. Handling it as
    // well would save the row twice.
    await kit.keyboard.press('Enter');
    expect(await kit.getByRole('cell', { name: 'one two' }).count()).toBe(1);
    await kit.getByRole('button', { name: 'Edit Web' }).focus();
    await lookUp(kit);
    // While a key is held, the browser sends `keydown` repeatedly. The second one must not save the row.
    for (const _ of ['opens the row', 'saves nothing']) await kit.keyboard.down('Enter');
    await kit.keyboard.up('Enter');
    await kit.keyboard.press('Escape');
    // The first entry is the attempt with an empty name. Neither the Enter during composition nor
    // the repeated one adds an entry.
    expect(await reported(kit, 'Channels')).toBe('Reported: "saved " "saved Web" "cancelled"');
  });
});

test('columns are hidden in narrow tables, and the rows with group names always span all visible columns', async () => {
  const kit = await openKit('table-states', { viewport: { width: 1700, height: 800 } });
  const table = kit.getByRole('table', { name: 'Banded rows' });
  const shown = async () => {
    const headings = await table.locator('th:visible').count();
    const spans = await table
      .locator('td[colspan]:visible')
      .evaluateAll(cells => cells.map(cell => (cell as HTMLTableCellElement).colSpan));
    // All visible group rows should have the same span, so the set shrinks to a single number.
    return { headings, spans: [...new Set(spans)] };
  };
  // The table is 284 px narrower than the window: the sidebar takes 220 px, the margins 64 px.
  await kit.locator('main > div').evaluate(holder => holder.classList.remove('max-w-6xl'));
  // 1700 − 284 = 1416 px, or 88.5rem at 16 px per rem. That is above 80rem, so no column is
  // hidden.
  expect(await shown()).toEqual({ headings: 7, spans: [7] });
  // 1216 px is 76rem, which hides only the column with priority 3.
  await kit.setViewportSize({ width: 1500, height: 800 });
  expect(await shown()).toEqual({ headings: 6, spans: [6] });
  // 916 px is 57.25rem. The column with priority 2 is now hidden too, but one with priority 1.5
  // would stay until 50rem.
  await kit.setViewportSize({ width: 1200, height: 800 });
  expect(await shown()).toEqual({ headings: 5, spans: [5] });
});

test('a list asks for more rows only when its end is near', async () => {
  const kit = await openKit('table-states');
  const list = kit.specimen('List that loads more');
  const count = () => list.getByRole('status').innerText();
  expect(await count()).toBe('Reported: 30');
  await list.getByRole('row').last().scrollIntoViewIfNeeded();
  await list.getByText('Reported: 60').waitFor();
  // A request that should not happen can't be awaited, so the test allows some time for it. The
  // new rows have moved the end out of reach.
  await kit.waitForTimeout(100);
  expect(await count()).toBe('Reported: 60');
});

test('a long list keeps its drawn rows when the selected row far down is closed', async () => {
  const kit = await openKit('table-states');
  const row = kit.getByRole('row', { name: 'Invoice 140', exact: true });
  await row.scrollIntoViewIfNeeded();
  // Without a selection, `needed` drops to 0. The rows already drawn must stay, or the row would
  // vanish from under the user.
  await kit.getByRole('button', { name: 'Close invoice 140' }).click();
  expect(await row.isVisible()).toBe(true);
});

describe('a list of 1200 invoices draws the first 1000 by itself', () => {
  async function openYear() {
    const kit = await openKit('table-states');
    await kit.getByRole('button', { name: 'Show a year' }).click();
    const year = kit.getByRole('table', { name: 'Year' });
    const invoices = year.locator('tr[aria-label]');
    // Invoice 1000 is selected, so all rows up to it are drawn at once.
    await expect.poll(() => invoices.count()).toBe(1000);
    return { kit, year, invoices };
  }

  test('but counts all for screen readers, and draws the rest when the search of the browser is opened', async () => {
    const { kit, year, invoices } = await openYear();
    // Gives the table time to draw further rows by itself, which it must not do.
    await kit.waitForTimeout(300);
    // 1321 is 1200 invoices plus 121 other rows, such as the heading and the group names. Once
    // everything is drawn, the real number of `tr` elements must match it.
    expect([await invoices.count(), await year.getAttribute('aria-rowcount')]).toEqual([1000, '1321']);
    // The browser can only find text that is in the page, so this key must make the table draw the
    // remaining 200 rows.
    await kit.keyboard.press('Control+f');
    await expect.poll(() => invoices.count()).toBe(1200);
    expect(await year.locator('tr').count()).toBe(1321);
  });

  test('and draws the last ones when the user scrolls to the end', async () => {
    const { kit, year, invoices } = await openYear();
    // The undrawn rows are replaced by a blank of 200 × 33 = 6600 px, so scrolling to the end
    // brings it into view.
    await year.evaluate(({ parentElement: box }) => box?.scrollTo(0, box.scrollHeight));
    await expect.poll(() => invoices.count()).toBe(1200);
    await kit.evaluate(() => new Promise(requestAnimationFrame));
    const ends = [year.locator('..'), invoices.last()].map(async one => {
      const { y = 0, height = 0 } = (await one.boundingBox()) ?? {};
      return y + height;
    });
    const [box = 0, last = 0] = await Promise.all(ends);
    // The real rows needn't be as high as the blank was. The view must still be at the end, give
    // or take a few pixels.
    expect(Math.abs(box - last)).toBeLessThan(5);
  });
});

test('the heading of a table stays visible while the page around the table scrolls', async () => {
  const kit = await openKit('table-states');
  const table = kit.getByRole('table', { name: 'Folding groups' });
  await table.getByText('Suresh Pillai').scrollIntoViewIfNeeded();
  await kit.getByRole('main').evaluate(
    (main, row) => {
      // Moves the row to 60 px below the window's top. A row at 400 px, for example, scrolls the
      // page by 340 px.
      main.scrollTop += (row as HTMLElement).getBoundingClientRect().top - 60;
    },
    await table.getByText('Suresh Pillai').elementHandle(),
  );
  const tops = [await kit.getByRole('main').boundingBox(), await table.locator('thead').boundingBox()].map(box => box?.y);
  // The heading must touch the upper edge of `main` itself, not the lower edge of its padding.
  expect(tops[1]).toBe(tops[0]);
});
