// Measures how fast the laboratory's list of invoices opens, searches and responds to arrow keys in a busy lab.
import type { Page } from 'playwright-core';
import { openBusyWindow } from './busy-lab/window.ts';
import { patientOf } from './busy-lab/work.ts';
import type { Row } from './row.ts';

/**
 * Measures the time from an event, such as a click, until the list shows the expected rows. `drawn` is the code that checks the
 * rows.
 */
const measure = (event: string, drawn: string) => `listDrawn = new Promise(resolve => {
  let from;
  addEventListener(${JSON.stringify(event)}, () => { from = performance.now(); }, { capture: true, once: true });
  const observer = new MutationObserver(() => {
    const rows = [...document.querySelectorAll('[aria-label="Invoices"] [data-row]')];
    if (from === undefined || !(${drawn})) return;
    observer.disconnect();
    // A message that is sent in an animation frame arrives only after that frame has been drawn.
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => resolve(performance.now() - from);
    requestAnimationFrame(() => port2.postMessage(null));
  });
  observer.observe(document.body, { subtree: true, childList: true, attributeFilter: ['aria-current'] });
}); 0`;
/**
 * Waits for the promise that the script from `measure` left in the page. The order is fixed: run
 * that script, cause the event, then call this. The script ends in `0` so that running it doesn't
 * already wait for the rows. It has no time limit of its own.
 */
const measured = (page: Page) => page.evaluate<number>('listDrawn');

/**
 * The simplest possible list, to compare the speed of the application's list with it. It reads the same invoices, but shows only
 * the patients' names.
 */
const bare = (read: string) => `(async () => {
  const from = performance.now();
  const lines = await (${read})();
  const list = document.body.appendChild(document.createElement('ul'));
  list.style = 'position: fixed; top: 0; left: 0; height: 100px; overflow: auto';
  list.replaceChildren(...lines.map(line => {
    const row = document.createElement('li');
    row.textContent = line.patient.name;
    return row;
  }));
  document.body.offsetHeight;
  list.remove();
  return performance.now() - from;
})()`;

async function openBench() {
  const busy = await openBusyWindow();
  await busy.page.getByRole('button', { name: 'Bench', exact: true }).click();
  // Looks only inside the navigation and for the exact name, so a button elsewhere with the same
  // text isn't clicked.
  const open = (name: string) =>
    busy.page.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name, exact: true }).click();
  return { ...busy, open };
}

export const rows: Row[] = [
  {
    name: 'From the click to the rows of the worklist against reading them into a bare list',
    aim: 2,
    async prepare() {
      const { page, open, close } = await openBench();
      return {
        async ours() {
          // Leaves the worklist first, so that the measured click has to open it again.
          await open('By run');
          await page.getByRole('list', { name: 'Runs' }).waitFor();
          await page.waitForTimeout(300);
          // Installed after the first click, since the listener takes only one event and would
          // otherwise start the clock too early.
          await page.evaluate(measure('click', 'rows.length > 0'));
          await open('Enter results');
          return measured(page);
        },
        // Reads the two parts one after the other, and its time includes building the bare list.
        floor: () =>
          page.evaluate<number>(
            bare('async () => [...(await orvane.workInvoiceList()).lines, ...(await orvane.openWorkInvoices())]'),
          ),
        close,
      };
    },
  },
  {
    name: 'Finding invoices of two years by a phone until their rows are drawn against the search alone',
    aim: 2,
    async prepare() {
      const { page, open, close } = await openBench();
      await open('Enter results');
      await page.getByRole('button', { name: /^All/ }).click();
      const box = page.getByRole('searchbox', { name: 'Search invoices' });
      // Removes the country prefix, so "+91 98470 00000" would be searched as "98470 00000".
      const phone = patientOf(5).phone?.replace('+91 ', '') ?? '';
      return {
        async ours() {
          // Clears the last search first. Otherwise the rows of this phone would already be there,
          // and without a change in the list the observer would never fire.
          await box.fill('');
          await page.waitForTimeout(300);
          // The list without a search has rows too, so their presence alone proves nothing. The
          // condition also requires that no element with `aria-expanded` is left in the list. The
          // script is installed after the pause, so clearing the box doesn't start its clock.
          await page.evaluate(
            measure('input', "!document.querySelector('[aria-label=Invoices] [aria-expanded]') && rows.length > 0"),
          );
          await box.fill(phone);
          return measured(page);
        },
        // Ends when the answer arrives and draws nothing, so the difference from `ours` includes
        // the work of showing the rows.
        floor: () =>
          page.evaluate<number>(`(async () => {
          const from = performance.now();
          await orvane.findPatientInvoice(${JSON.stringify(phone)});
          return performance.now() - from;
        })()`),
        close,
      };
    },
  },
  {
    name: 'An arrow key in a busy day’s list until the next invoice is chosen against one in a list of 20',
    aim: 2,
    runs: 15,
    async prepare() {
      const { page, open, close } = await openBench();
      await open('Enter results');
      await page.getByRole('button', { name: /^All/ }).click();
      const box = page.getByRole('searchbox', { name: 'Search invoices' });
      /** Moves between the first two rows with the arrow keys. Returns the average time until the next row is selected. */
      async function press(search: string): Promise<number> {
        await box.fill(search);
        await page.waitForTimeout(500);
        // The keys go to the focused element, so the focus must move from the search box to the
        // first row.
        await page.locator('[aria-label=Invoices] [data-row]').first().focus();
        let sum = 0;
        // Two steps down and two up alternate, so the selection ends where it began and each run
        // starts from the same row.
        for (const key of ['ArrowDown', 'ArrowUp', 'ArrowDown', 'ArrowUp']) {
          const chosen = await page.evaluate(`document.querySelector('[aria-label=Invoices] [aria-current]')?.dataset.row`);
          // Compares with the row that was chosen before the key. If none was chosen, the empty
          // string stands in, and any row with another id counts. `rows` is the variable inside
          // the script from `measure`, whose observer also watches `aria-current`.
          const isNext = `rows.some(row => row.ariaCurrent && row.dataset.row !== ${JSON.stringify(chosen ?? '')})`;
          await page.evaluate(measure('keydown', isNext));
          await page.keyboard.press(key);
          sum += await measured(page);
          // Lets the work that follows a selection finish, so that it doesn't slow down the next
          // key.
          await page.waitForTimeout(200);
        }
        return sum / 4;
      }
      // Both sides use the same steps and differ only in the search text: the empty one keeps the
      // whole day's list, and "a" gives the short one.
      return { ours: () => press(''), floor: () => press('a'), close };
    },
  },
];
