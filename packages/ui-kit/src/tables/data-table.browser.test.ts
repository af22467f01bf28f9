import type { Locator } from 'playwright-core';
import { describe, expect, test } from 'vitest';
import { compose, type Kit, openKit } from '../../test/kit.ts';
import { lookUp } from '../../test/pages.ts';

const numbers = (table: Locator) => table.locator('tbody tr[aria-label^="Invoice"] td:first-child').allInnerTexts();
const invoices = (kit: Kit) => kit.getByRole('table', { name: 'Invoices' });
const pager = (kit: Kit) => kit.specimen('Invoices').getByRole('status').filter({ hasText: 'Page' });
const reported = (kit: Kit, name: string) => kit.specimen(name).getByRole('status').filter({ hasText: 'Reported' }).innerText();
const heading = (kit: Kit, name: string) => invoices(kit).getByRole('columnheader', { name }).getByRole('button').first();

describe('sorting and paging by keyboard', () => {
  test('a heading rises, falls and gives back the order given, each time on the first page', async () => {
    const kit = await openKit('tables');
    expect(await pager(kit).innerText()).toBe('Page 1 of 3 · 120 rows');
    await kit.getByRole('button', { name: 'Next page' }).click();
    expect((await numbers(invoices(kit)))[0]).toBe('51');
    const billed = kit.getByRole('columnheader', { name: 'Billed' });
    await heading(kit, 'Billed').focus();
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

  test('the next page begins at its first row', async () => {
    const kit = await openKit('tables');
    await invoices(kit).getByRole('row').last().scrollIntoViewIfNeeded();
    await kit.getByRole('button', { name: 'Next page' }).click();
    expect(
      await invoices(kit)
        .locator('..')
        .evaluate(box => box.scrollTop),
    ).toBe(0);
  });

  test('a search typed and cleared begins at the first page', async () => {
    const kit = await openKit('tables');
    await kit.getByRole('button', { name: 'Next page' }).click();
    await kit.getByLabel('Search invoices').fill('a');
    await kit.getByLabel('Search invoices').fill('');
    expect(await pager(kit).innerText()).toContain('Page 1 of 3');
  });

  test('the page follows a newly selected row, and then the person', async () => {
    const kit = await openKit('tables');
    await kit.getByRole('button', { name: 'Open invoice 70' }).click();
    expect(await pager(kit).innerText()).toContain('Page 2 of 3');
    expect(await invoices(kit).locator('tr[aria-selected=true]').getAttribute('aria-label')).toBe('Invoice 70');
    await kit.getByRole('button', { name: 'Next page' }).click();
    expect(await pager(kit).innerText()).toContain('Page 3 of 3');
    await heading(kit, 'No.').click();
    expect(await pager(kit).innerText()).toContain('Page 2 of 3');
  });

  test('groups keep their order and their whole counts', async () => {
    const kit = await openKit('tables');
    await kit.getByRole('button', { name: 'Group by client' }).click();
    await heading(kit, 'Patient').click();
    const bands = () => invoices(kit).locator('td[colspan]:visible').allInnerTexts();
    const first = await bands();
    await kit.getByRole('button', { name: 'Next page' }).click();
    expect((await bands())[0]).toBe(first.at(-1));
  });
});

describe('opening a row', () => {
  test('works by click and by Enter, not by the controls in it or by what it opens', async () => {
    const kit = await openKit('tables');
    const row = invoices(kit).getByRole('row', { name: 'Invoice 2', exact: true });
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

  test('keeps the second click from what lies behind a dialog that the first one closed', async () => {
    const kit = await openKit('tables');
    await kit.getByRole('button', { name: 'Choose an invoice' }).click();
    const row = await kit.getByRole('dialog').getByText('Anil Thomas').boundingBox();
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

  test('is not meant by a drag that selects text to copy', async () => {
    const kit = await openKit('tables');
    const name = await invoices(kit).getByText('Anil Thomas').first().boundingBox();
    if (!name) throw new Error('The row does not show.');
    await kit.mouse.move(name.x + 9, name.y + 16);
    await kit.mouse.down();
    await kit.mouse.move(name.x + 60, name.y + 16, { steps: 4 });
    await kit.mouse.up();
    expect(await kit.evaluate(() => window.getSelection()?.toString())).not.toBe('');
    expect(await reported(kit, 'Invoices')).toBe('Reported: nothing');
  });
});

describe('the edit row', () => {
  test('saves on Enter, shows why not, and gives Esc to nobody else', async () => {
    const kit = await openKit('tables');
    await kit.specimen('Channels').getByRole('button', { name: 'Add' }).click();
    const row = kit.getByRole('row', { name: 'New channel' });
    await kit.keyboard.press('Enter');
    expect(await row.getByRole('alert').innerText()).toBe('Give the channel a name.');
    await compose(kit, 'Web');
    await kit.keyboard.press('Enter');
    expect(await row.count()).toBe(1);
    await row.getByLabel('Name').fill('Web');
    await row.getByLabel('Note').focus();
    await kit.keyboard.type('one');
    await kit.keyboard.press('Enter');
    await kit.keyboard.type('two');
    await row.getByRole('button', { name: 'Save' }).focus();
    await kit.keyboard.press('Enter');
    expect(await kit.getByRole('cell', { name: 'one two' }).count()).toBe(1);
    await kit.getByRole('button', { name: 'Edit Web' }).focus();
    await lookUp(kit);
    // Held: a second press without a release in between is a repeated one.
    for (const _ of ['opens the row', 'saves nothing']) await kit.keyboard.down('Enter');
    await kit.keyboard.up('Enter');
    await kit.keyboard.press('Escape');
    expect(await reported(kit, 'Channels')).toBe('Reported: "saved " "saved Web" "cancelled"');
  });
});

test('columns hide by the width of the table, and bands reach to its end at every width', async () => {
  const kit = await openKit('table-states', { viewport: { width: 1700, height: 800 } });
  const table = kit.getByRole('table', { name: 'Banded rows' });
  const shown = async () => {
    const headings = await table.locator('th:visible').count();
    const spans = await table
      .locator('td[colspan]:visible')
      .evaluateAll(cells => cells.map(cell => (cell as HTMLTableCellElement).colSpan));
    return { headings, spans: [...new Set(spans)] };
  };
  // The page's own column takes 220 px and its margins 64.
  await kit.locator('main > div').evaluate(holder => holder.classList.remove('max-w-6xl'));
  expect(await shown()).toEqual({ headings: 7, spans: [7] });
  await kit.setViewportSize({ width: 1500, height: 800 });
  expect(await shown()).toEqual({ headings: 6, spans: [6] });
  await kit.setViewportSize({ width: 1200, height: 800 });
  expect(await shown()).toEqual({ headings: 5, spans: [5] });
});

test('the end of the list asks for more only as it comes near', async () => {
  const kit = await openKit('table-states');
  const list = kit.specimen('List that loads more');
  const count = () => list.getByRole('status').innerText();
  expect(await count()).toBe('Reported: 30');
  await list.getByRole('row').last().scrollIntoViewIfNeeded();
  await list.getByText('Reported: 60').waitFor();
  await kit.waitForTimeout(100);
  expect(await count()).toBe('Reported: 60');
});

test('a long list keeps its rows when the one open far down is closed', async () => {
  const kit = await openKit('table-states');
  const row = kit.getByRole('row', { name: 'Invoice 140', exact: true });
  await row.scrollIntoViewIfNeeded();
  await kit.getByRole('button', { name: 'Close invoice 140' }).click();
  expect(await row.isVisible()).toBe(true);
});

describe('of a year’s rows a thousand come by themselves', () => {
  async function openYear() {
    const kit = await openKit('table-states');
    await kit.getByRole('button', { name: 'Show a year' }).click();
    const year = kit.getByRole('table', { name: 'Year' });
    const invoices = year.locator('tr[aria-label]');
    // The open one is the thousandth, so that these are there at once.
    await expect.poll(() => invoices.count()).toBe(1000);
    return { kit, year, invoices };
  }

  test('all are counted, and the browser’s search brings the others', async () => {
    const { kit, year, invoices } = await openYear();
    await kit.waitForTimeout(300);
    expect([await invoices.count(), await year.getAttribute('aria-rowcount')]).toEqual([1000, '1321']);
    await kit.keyboard.press('Control+f');
    await expect.poll(() => invoices.count()).toBe(1200);
    expect(await year.locator('tr').count()).toBe(1321);
  });

  test('whoever goes to the end finds the last', async () => {
    const { kit, year, invoices } = await openYear();
    await year.evaluate(({ parentElement: box }) => box?.scrollTo(0, box.scrollHeight));
    await expect.poll(() => invoices.count()).toBe(1200);
    await kit.evaluate(() => new Promise(requestAnimationFrame));
    const ends = [year.locator('..'), invoices.last()].map(async one => {
      const { y = 0, height = 0 } = (await one.boundingBox()) ?? {};
      return y + height;
    });
    const [box = 0, last = 0] = await Promise.all(ends);
    expect(Math.abs(box - last)).toBeLessThan(5);
  });
});

test('a heading stays in view at the top of what scrolls a table without a height of its own', async () => {
  const kit = await openKit('table-states');
  const table = kit.getByRole('table', { name: 'Folding groups' });
  await table.getByText('Suresh Pillai').scrollIntoViewIfNeeded();
  await kit.getByRole('main').evaluate(
    (main, row) => {
      main.scrollTop += (row as HTMLElement).getBoundingClientRect().top - 60;
    },
    await table.getByText('Suresh Pillai').elementHandle(),
  );
  const tops = [await kit.getByRole('main').boundingBox(), await table.locator('thead').boundingBox()].map(box => box?.y);
  expect(tops[1]).toBe(tops[0]);
});
