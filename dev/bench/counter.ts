// Whether the counter keeps up with the hands, on a lab of 400 tests and 100,000 patients.
import type { Page } from 'playwright-core';
import { draft, placingAtCounter, rowsOfPlacing } from './busy-lab/placing.ts';
import { COUNTER, LAB, staff } from './busy-lab/setup.ts';
import { openBusyWindow } from './busy-lab/window.ts';
import { patientOf } from './busy-lab/work.ts';
import { type Row, time } from './row.ts';

/** What is typed so far, and the code of the match that then stands first. */
const TYPED = { t: 'T0', t2: 'T2', t25: 'T25' };

/** From the press of each key until its matches stand on the screen; `first` finds the first one's code. */
async function typeCode(page: Page, box: string, first: string): Promise<number> {
  await page.locator(box).fill('');
  let sum = 0;
  for (const [typed, code] of Object.entries(TYPED)) {
    await page.evaluate(`matchesDrawn = new Promise(resolve => {
      let pressedAt;
      addEventListener('keydown', () => { pressedAt = performance.now(); }, { capture: true, once: true });
      const observer = new MutationObserver(() => {
        if (document.querySelector('${first}')?.textContent !== '${code}') return;
        observer.disconnect();
        // The message comes once the frame has been drawn.
        const { port1, port2 } = new MessageChannel();
        port1.onmessage = () => resolve(performance.now() - pressedAt);
        requestAnimationFrame(() => port2.postMessage(null));
      });
      observer.observe(document.body, { subtree: true, childList: true, characterData: true });
    }); 0`);
    await page.keyboard.press(typed.at(-1) ?? '');
    sum += (await page.evaluate('matchesDrawn')) as number;
  }
  return sum / Object.keys(TYPED).length;
}

/** A box that does the least: it reads the same answer, and writes its first codes under itself. */
const BARE = `
  const box = document.body.appendChild(document.createElement('input'));
  const list = document.body.appendChild(document.createElement('ul'));
  box.id = 'bare';
  list.id = 'bare-matches';
  box.style = 'position: fixed; top: 0; left: 0';
  list.style = 'position: fixed; top: 2em; left: 0';
  box.addEventListener('input', async () => {
    const items = box.value ? await orvane.findItems(box.value) : [];
    list.replaceChildren(...items.slice(0, 8).map(item => {
      const line = document.createElement('li');
      line.textContent = item.shortCode;
      return line;
    }));
  });
`;

async function openCounter() {
  const busy = await openBusyWindow();
  const { page } = busy;
  await page.keyboard.press('Control+K');
  await page.keyboard.type('invoices');
  await page.keyboard.press('Enter');
  await page.getByRole('searchbox', { name: 'Add a test or package' }).waitFor();
  return busy;
}

/** Makes an invoice of five tests, and answers the time from its save until it stands there with its number. */
async function saveInvoice(page: Page): Promise<number> {
  await page.keyboard.press('Control+N');
  await page.keyboard.type(patientOf(5).name);
  await page.keyboard.press('Enter');
  for (const { itemId } of draft.items) {
    await page.keyboard.type(`T${Number.parseInt(itemId.slice(-12), 16)}`);
    await page.keyboard.press('Enter');
  }
  // The person looks up and names the sum; all that was asked for has come by then.
  await page.getByRole('group', { name: 'Tests total' }).getByText('5 tests').waitFor();
  await page.waitForTimeout(500);
  await page.evaluate(`invoiceShown = new Promise(resolve => {
    let pressedAt;
    addEventListener('keydown', event => { if (event.key === 'Enter') pressedAt = performance.now(); }, { capture: true });
    const observer = new MutationObserver(() => {
      if (!/R1-\\d+/.test(document.querySelector('[aria-label="Detail"]')?.innerText)) return;
      observer.disconnect();
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve(performance.now() - pressedAt);
      requestAnimationFrame(() => port2.postMessage(null));
    });
    observer.observe(document.body, { subtree: true, childList: true, characterData: true });
  }); 0`);
  await page.keyboard.press('Control+Enter');
  return (await page.evaluate('invoiceShown')) as number;
}

export const rows: Row[] = [
  {
    name: 'From Ctrl+Enter to the numbered invoice on the screen against placing it in the back end',
    aim: 2,
    async prepare() {
      const { page, db, core, close } = await openCounter();
      const { undo } = await rowsOfPlacing(db, placingAtCounter(db));
      const ctx = await core.invoicing.context({ labId: LAB, labComputerId: COUNTER, actorId: staff(1) });
      return {
        ours: () => saveInvoice(page),
        floor: () => time(() => core.invoicing.place(ctx, draft)),
        async close() {
          undo();
          await close();
        },
      };
    },
  },
  {
    name: 'A key in the item box until its matches are drawn against reading them into a bare list',
    aim: 2,
    runs: 21,
    async prepare() {
      const { page, close } = await openCounter();
      await page.evaluate(`(() => {${BARE}})()`);
      return {
        ours: () => typeCode(page, '[aria-label="Add a test or package"]', '[aria-label="Suggestions"] button > span'),
        floor: () => typeCode(page, '#bare', '#bare-matches li'),
        close,
      };
    },
  },
];
