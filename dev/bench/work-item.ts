// Measures how long an invoice with twelve tests takes to open on the screen for lab work, in a made-up busy lab.
import { LIST_READING_CONTEXT } from './busy-lab/index.ts';
import { draft, placeAndCopyRows } from './busy-lab/placing.ts';
import { COUNTER, catalog, LAB, staff } from './busy-lab/setup.ts';
import { openBusyWindow } from './busy-lab/window.ts';
import { patientId, patientOf } from './busy-lab/work.ts';
import type { Row, Sides } from './row.ts';

/**
 * Two invoices with the same tests are placed in the busy lab, and two times are then taken in one
 * page. One runs from the click on an invoice's row until the opened screen stops changing. The
 * other, the floor, covers the bare reads and a plain list of test names drawn from them.
 * `prepare` sets up the data and the page once, and the functions it returns can then run
 * repeatedly.
 */
const items = catalog.tests
  .slice(0, 12)
  .map(test => ({ kind: 'test' as const, itemId: test.id, priority: 'routine' as const, tags: [] }));

export const rows: Row[] = [
  { name: 'Opening an invoice of 12 tests against reading it into a bare list', aim: 2, runs: 15, prepare },
];

/** Returns the time from the click on an invoice's row until the opened invoice no longer changes. */
const OPENED = `new Promise(resolve => addEventListener('click', async () => {
  const clickedAt = performance.now();
  let changedAt = clickedAt;
  const watch = new MutationObserver(() => {
    document.body.offsetHeight; // forces the layout; the time until the next frame isn't counted, since it depends on the display
    changedAt = performance.now();
  });
  watch.observe(document.querySelector('[aria-label="Detail"]'), { subtree: true, childList: true, characterData: true });
  while (performance.now() < changedAt + 500) await new Promise(requestAnimationFrame);
  watch.disconnect();
  resolve(changedAt - clickedAt);
}, { capture: true, once: true }))`;

async function prepare(): Promise<Sides> {
  const { page, db, core, close } = await openBusyWindow();
  const ctx = await core.lab.context({ labId: LAB, labComputerId: COUNTER, actorId: staff(1) });
  const placed: string[] = [];
  const { undo } = await placeAndCopyRows(db, async () => {
    // Two patients are needed because each run opens the invoice that the run before it didn't
    // open.
    for (const patient of [5, 6]) {
      const { patientInvoiceId } = await core.invoicing.place(ctx, { ...draft, patientId: patientId(patient), items });
      const { tests } = await core.documents.report(ctx, patientInvoiceId);
      const labTestIds = tests.map(({ test }) => test.id);
      await core.lab.collect(ctx, { labTestIds, collectedBy: staff(1), collectedAt: LIST_READING_CONTEXT.now.toISOString() });
      placed.push(patientInvoiceId);
    }
  });
  await page.getByRole('button', { name: 'Bench', exact: true }).click();
  await page.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name: 'Enter results' }).click();
  const names = [5, 6].map(number => patientOf(number).name);
  const rowOf = (name = '') => page.getByRole('list', { name: 'Invoices' }).getByRole('button', { name }).first();
  await rowOf(names[0]).waitFor();

  // `ours` raises this before using it, so the first run opens `names[1]`, the second `names[0]`,
  // and so on in turn.
  let opened = 0;
  await page.evaluate(`(() => {
    const list = document.body.appendChild(document.createElement('ul'));
    list.style = 'position: fixed; top: 0; left: 0';
    window.list = list;
  })()`);
  // Only the first placed id is taken, so each floor run reads the invoice of patient 5. The work
  // list is read before the clock starts, since it only supplies the ids of the tests.
  const reads = `(async ([id]) => {
    const { lines } = await orvane.workInvoiceList();
    const { tests } = lines.find(line => line.patientInvoiceId === id);
    const start = performance.now();
    const views = await Promise.all([
      ...tests.map(({ labTestId }) => orvane.test(labTestId)),
      orvane.patientHistory(id),
      orvane.listFlags(),
      orvane.letterheadSpace(),
    ]);
    list.replaceChildren(...views.slice(0, tests.length).map(({ test }) => {
      const line = document.createElement('li');
      line.textContent = test.name;
      return line;
    }));
    document.body.offsetHeight;
    return performance.now() - start;
  })(${JSON.stringify(placed)})`;
  return {
    async ours() {
      // This isn't awaited before the click. The page resolves it only after a click, so waiting
      // here would never end.
      const drawn = page.evaluate<number>(OPENED);
      await rowOf(names[++opened % 2]).click();
      return drawn;
    },
    floor: () => page.evaluate<number>(reads),
    async close() {
      // The placed rows are undone first, while the window and its database are still open.
      undo();
      await close();
    },
  };
}
