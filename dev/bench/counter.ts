// Measures how fast the front desk's screens respond to keys, compared with a plain text input that sends the same requests.
import type { Page } from 'playwright-core';
import { draft, makePlaceInvoice, placeAndCopyRows } from './busy-lab/placing.ts';
import { openBusyWindow } from './busy-lab/window.ts';
import { patientOf } from './busy-lab/work.ts';
import type { Row } from './row.ts';

const BARE = `
  const box = document.body.appendChild(document.createElement('input'));
  const list = document.body.appendChild(document.createElement('ul'));
  box.id = 'bare';
  list.id = 'bare-answer';
  box.style = 'position: fixed; top: 0; left: 0';
  list.style = 'position: fixed; top: 2em; left: 0';
  const write = texts => list.replaceChildren(...texts.map(text => {
    const line = document.createElement('li');
    line.textContent = text;
    return line;
  }));
  box.addEventListener('input', async () => {
    const items = box.value ? await orvane.findItems(box.value) : [];
    write(items.slice(0, 8).map(item => item.shortCode));
  });
  box.addEventListener('keydown', async ({ key }) => {
    if (key === 'Enter') write([(await orvane.placePatientInvoice(${JSON.stringify(draft)})).number]);
  });
`;

/** Returns the time from pressing a key until the page meets a condition and the next frame is drawn. */
async function timeKey(page: Page, key: string, condition: string): Promise<number> {
  await page.evaluate(`drawn = new Promise(resolve => {
    let pressedAt;
    const note = () => { pressedAt ??= performance.now(); };
    addEventListener('keydown', note, true);
    const observer = new MutationObserver(() => {
      if (pressedAt === undefined || !(${condition})) return;
      observer.disconnect();
      removeEventListener('keydown', note, true);
      // Ends the measurement right after the frame is drawn, so that later work of the page isn't counted.
      const end = () => resolve(performance.now() - pressedAt);
      requestAnimationFrame(() => scheduler.postTask(end, { priority: 'user-blocking' }));
    });
    observer.observe(document.body, { subtree: true, childList: true, characterData: true });
  }); 0`);
  await page.keyboard.press(key);
  return (await page.evaluate('drawn')) as number;
}

/** The keys to type, each with the code that the first search result must have afterwards. */
const TYPED = { t: 'T0', 2: 'T2', 5: 'T25' };

async function typeCode(page: Page, box: string, first: string): Promise<number> {
  await page.locator(box).fill('');
  let sum = 0;
  for (const key of ['t', '2', '5'] as const) {
    sum += await timeKey(page, key, `document.querySelector('${first}')?.textContent === '${TYPED[key]}'`);
  }
  return sum / 3;
}

/** Makes an invoice with the five tests of `draft`. Returns the time from saving it until it is shown with its number. */
async function saveInvoice(page: Page): Promise<number> {
  await page.keyboard.press('Control+N');
  await page.keyboard.type(patientOf(97).name);
  await page.keyboard.press('Enter');
  for (const { itemId } of draft.items) {
    await page.keyboard.type(`T${Number.parseInt(itemId.slice(-12), 16)}`);
    await page.keyboard.press('Enter');
  }
  await page.getByRole('group', { name: 'Tests total' }).getByText('5 tests').waitFor();
  await page.waitForTimeout(500); // a user would now tell the patient the total and take the money
  return timeKey(page, 'Control+Enter', `/R1-\\d/.test(document.querySelector('[aria-label="Detail"]').textContent)`);
}

async function placeBare(page: Page): Promise<number> {
  await page.locator('#bare').focus();
  // Gives the list of invoices time to reload after the last save. Without this pause, Enter could also be ignored as an
  // accidental double press.
  await page.waitForTimeout(600);
  await page.evaluate(`document.querySelector('#bare-answer').replaceChildren()`);
  return timeKey(page, 'Enter', `/R1-\\d/.test(document.querySelector('#bare-answer').textContent)`);
}

async function openCounter() {
  const busy = await openBusyWindow();
  const { page } = busy;
  await page.keyboard.press('Control+K');
  await page.keyboard.type('invoices');
  await page.keyboard.press('Enter');
  await page.getByRole('searchbox', { name: 'Add a test or package' }).waitFor();
  await page.evaluate(`(() => {${BARE}})()`);
  return busy;
}

export const rows: Row[] = [
  {
    name: 'From Ctrl+Enter to the numbered invoice on the screen against placing it from a bare box',
    aim: 3,
    runs: 15,
    async prepare() {
      const { page, db, close } = await openCounter();
      const { undo } = await placeAndCopyRows(db, makePlaceInvoice(db));
      return {
        ours: () => saveInvoice(page),
        floor: () => placeBare(page),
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
      return {
        ours: () => typeCode(page, '[aria-label="Add a test or package"]', '[aria-label="Suggestions"] button > span'),
        floor: () => typeCode(page, '#bare', '#bare-answer li'),
        close,
      };
    },
  },
];
