// Measures how long an approver waits from one test to the next when many invoices need approval, on a busy lab's day.
import type { Page } from 'playwright-core';
import { TODAY } from './busy-lab/index.ts';
import { openWithWaitingTests, type Waiting } from './busy-lab/waiting.ts';
import type { Row } from './row.ts';

const FOCUSED = 'document.activeElement.getAttribute("aria-label")';

/** Sends a test back with a note. Returns the time from pressing Enter until the next patient's test has the focus. */
async function decide(page: Page): Promise<number> {
  // The program ignores keys that are pressed before the user could have seen the lab test, so this function waits a moment.
  await page.waitForTimeout(600);
  await page.keyboard.press('b');
  await page.keyboard.type('Again');
  await page.evaluate(`nextFocused = new Promise(resolve => {
    let pressedAt;
    addEventListener('keydown', () => { pressedAt = performance.now(); }, { capture: true, once: true });
    const before = document.querySelector('[data-chooser]').getAttribute('aria-label');
    const look = () => {
      const name = ${FOCUSED};
      if (name?.startsWith('Choose ') && name !== before) resolve(performance.now() - pressedAt);
      else requestAnimationFrame(look);
    };
    look();
  }); 0`);
  await page.keyboard.press('Enter');
  return (await page.evaluate('nextFocused')) as number;
}

/**
 * Does the same as `decide`, but with the simplest possible code: sends a lab test's results back for correction and shows the
 * next test. The benchmark compares the two times.
 */
const decideAlone = (page: Page, { patientInvoiceId, labTestId }: Waiting, next: Waiting) =>
  page.evaluate<number>(`(async () => {
    const start = performance.now();
    await orvane.sendBack('${labTestId}', 'Again');
    await orvane.workInvoiceList('${TODAY}', ['${patientInvoiceId}']);
    const { test, state } = await orvane.test('${next.labTestId}');
    const button = document.body.appendChild(document.createElement('button'));
    button.style = 'position: fixed; top: 0; left: 0';
    button.textContent = test.name + state.results.map(({ value }) => value);
    const before = document.activeElement;
    button.focus();
    await new Promise(requestAnimationFrame);
    const taken = performance.now() - start;
    before.focus();
    button.remove();
    return taken;
  })()`);

export const rows: Row[] = [
  {
    name: 'From a decision to the keyboard on the next waiting test against a bare button for it',
    aim: 2,
    async prepare() {
      const { page, waiting, close } = await openWithWaitingTests();
      await page.getByRole('button', { name: /^Approve(, \d+)?$/ }).click();
      await page.locator('[data-chooser]').first().focus();
      return {
        ours: () => decide(page),
        // For comparison, `floor` measures the simplest code that does the same as `decide`. Each run needs another lab test that
        // waits for approval. `decide` takes them from the start of the list, so `floor` takes them from the end.
        floor() {
          const [next, last] = waiting.slice(-2);
          waiting.pop();
          if (!next || !last) throw new Error('Nothing waits any more');
          return decideAlone(page, last, next);
        },
        close,
      };
    },
  },
];
