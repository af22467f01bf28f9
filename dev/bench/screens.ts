// Measures how long the most used screens take to open in a busy lab with made-up data. For comparison, the requests that each
// screen needs are also measured by themselves. Home is measured in `home.ts`.
import { accounts } from './busy-lab/accounts.ts';
import { openWithWaitingTests } from './busy-lab/waiting.ts';
import { openBusyWindow } from './busy-lab/window.ts';
import type { Row } from './row.ts';

interface Screen {
  group: string;
  entry: string;
  /** The screen that is open before the measurement begins. It must belong to the same menu group as the measured screen. */
  from: string;
  /**
   * JavaScript code that runs in the page and sends the requests that this screen needs. Requests that don't depend on each other
   * are sent in parallel.
   */
  reads: string;
  open?: () => Promise<Pick<Awaited<ReturnType<typeof openBusyWindow>>, 'page' | 'close'>>;
}

const DAY = 'orvane.workInvoiceList(), orvane.openWorkInvoices()';
/**
 * JavaScript code that the page runs to measure the requests for an open invoice. The request `worklist` is left out, because the
 * screen shows the invoice without waiting for its response.
 */
const openInvoice = (rest = '') => `
  const [{ lines }, , ...others] = await Promise.all([${DAY}, orvane.listFlags(), orvane.flagRecords()]);
  const { patientInvoiceId: id, tests } = lines.find(({ tests }) => tests.some(({ stage }) => stage === 'collected'));
  await Promise.all([orvane.patientHistory(id), orvane.letterheadSpace(), ${rest}]);`;

const SCREENS: Screen[] = [
  { group: 'Front desk', entry: 'Invoices', from: 'Patients', reads: `await Promise.all([${DAY}, orvane.counterLimits()]);` },
  {
    ...{ group: 'Front desk', entry: 'Patients', from: 'Discounts' },
    reads: `
      const [[{ id }]] = await Promise.all([orvane.listPatients({ limit: 200 }), orvane.invoicingSetup(), orvane.counterLimits()]);
      await orvane.patientRecord(id);`,
  },
  {
    ...{ group: 'Front desk', entry: 'Reports', from: 'Discounts' },
    reads: `await Promise.all([${DAY}, orvane.listFlags(), orvane.flagRecords()]);`,
  },
  { group: 'Bench', entry: 'To collect', from: 'By run', reads: openInvoice('orvane.staff()') },
  {
    ...{ group: 'Bench', entry: 'Enter results', from: 'By run' },
    reads: openInvoice('...tests.map(({ labTestId }) => orvane.test(labTestId))'),
  },
  {
    ...{ group: 'Bench', entry: 'By run', from: 'To collect' },
    reads: 'const [{ test }] = await orvane.worklist({}); await orvane.run(test.testId);',
  },
  {
    ...{ group: 'Approve', entry: 'Waiting', from: 'Revised', open: openWithWaitingTests },
    reads: `
      const [{ lines }] = await Promise.all([${DAY}]);
      const waiting = lines.flatMap(({ tests }) => tests).find(({ stage }) => stage === 'submitted');
      await orvane.test(waiting.labTestId);`,
  },
  {
    ...{ group: 'Finance', entry: 'Day book', from: 'Vendors', open: () => openBusyWindow(accounts) },
    reads: `
      const days = Array.from({ length: new Date().getDate() }, (_, day) => new Date(Date.now() - day * 86400000).toISOString().slice(0, 10));
      await Promise.all([
        orvane.dayBook({ from: days.at(-1), to: days[0] }), orvane.moneyMonths(), orvane.isCounter(), orvane.invoicingSetup(),
        ...days.map(day => orvane.entriesForDay(day)),
      ]);`,
  },
  {
    ...{ group: 'Finance', entry: 'Clients', from: 'Vendors', open: () => openBusyWindow(accounts) },
    reads: `
      const day = new Date().toISOString().slice(0, 10);
      const [{ clients: [{ id }] }] = await Promise.all([orvane.getClientsSetup(), orvane.listClientBalances(day.slice(0, 7))]);
      await Promise.all([orvane.clientDayBook(id, day, day), orvane.clientStatements(id)]);`,
  },
];

/**
 * Returns the time from the click to the last visible change. A change is the last one if nothing else changes for half a second.
 */
const OPENED = `new Promise(resolve => addEventListener('click', async () => {
  const clickedAt = performance.now();
  let changedAt = clickedAt;
  const isInSight = node => {
    const { top, bottom, width } = (node.nodeType === 1 ? node : node.parentElement).getBoundingClientRect();
    return width > 0 && bottom > 0 && top < innerHeight;
  };
  const isSeen = ({ type, target, addedNodes, removedNodes }) =>
    type === 'childList'
      ? [...addedNodes].some(isInSight) || ([...removedNodes].some(({ textContent }) => textContent) && isInSight(target))
      : isInSight(target);
  const watch = new MutationObserver(changes => {
    if (changes.some(isSeen)) changedAt = performance.now();
  });
  watch.observe(document.querySelector('main'), { subtree: true, childList: true, characterData: true });
  while (performance.now() < changedAt + 500) await new Promise(requestAnimationFrame);
  watch.disconnect();
  resolve(changedAt - clickedAt);
}, { capture: true, once: true }))`;

export const rows: Row[] = SCREENS.map(({ group, entry, from, reads, open = openBusyWindow }) => ({
  name: `Opening ${group} › ${entry} against its reads alone`,
  aim: 2,
  async prepare() {
    const { page, close } = await open();
    const press = (name: string) =>
      page.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name, exact: true }).click();
    await page.getByRole('button', { name: new RegExp(`^${group}`) }).click();
    return {
      async ours() {
        await press(from);
        await page.waitForTimeout(700);
        const opened = page.evaluate<number>(OPENED);
        await press(entry);
        return opened;
      },
      floor: () =>
        page.evaluate<number>(`(async () => {
          const start = performance.now();
          ${reads}
          return performance.now() - start;
        })()`),
      close,
    };
  },
}));
