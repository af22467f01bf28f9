// Prints with the browser's real dialog, on a display and a printer that only this test uses.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { beforeAll, describe, expect, inject, it, vi } from 'vitest';
import { temporaryFolderOf } from '../../src/shell/printed-files.ts';
import { driveWindow } from '../driven-window.ts';
import { DEMO_PASSWORD } from '../lab-server/src/demo/index.ts';
import { type AtWork, ask, lookUp, openAtWork } from './at-work.ts';
import { type Billed, type Desk, openDesk } from './desk.ts';
import { type DisplayWithPrinter, openDisplayWithPrinter } from './display-with-printer.ts';
import { filesHolding } from './files-holding.ts';

/** The address of the application's page. */
const OWN = 'https://orvane.invalid/';

// Runs only where the setup has found that printing is possible. The tests share one window and
// must keep their order: one needs the first print after the start, and the last one closes the
// application.
describe.runIf(inject('canPrint'))('the print dialog', () => {
  let display: DisplayWithPrinter;
  let work: AtWork;
  let desk: Desk;
  let celin: Billed;
  beforeAll(async () => {
    // The display must exist first, because the application is started with its environment.
    display = await openDisplayWithPrinter();
    work = await openAtWork('rekha', { env: display.env });
    desk = await openDesk(work);
    celin = await desk.bill('Celin Jose', { codes: ['FBS'], isPaid: true });
    const dinu = await desk.bill('Dinu Raj', { codes: ['FBS'], isPaid: true });
    const eby = await desk.bill('Eby Paul', { codes: ['FBS'], isPaid: true });
    for (const billed of [celin, dinu, eby]) await desk.release(billed, ['GLUF', '92']);
    await openReport();
    // Vitest calls a function returned from `beforeAll` once all tests of the block are done.
    return () => desk.close();
  });

  // Celin's report is the default because `handovers` reads her invoice. A test that opens another
  // report and goes on must return to hers.
  async function openReport(name = 'Celin Jose') {
    const { page } = work;
    await page.getByRole('button', { name: 'Front desk', exact: true }).click();
    await page.getByRole('button', { name: 'Reports', exact: true }).click();
    await page.getByRole('list', { name: 'Reports' }).getByRole('button', { name }).click();
    await page.getByRole('button', { name: 'P Print report' }).waitFor();
  }

  /** The addresses of the browser's pages and frames. The preview in a print dialog is a frame. */
  async function addresses(): Promise<string[]> {
    const session = await work.browser.newBrowserCDPSession();
    const { targetInfos } = await session.send('Target.getTargets', { filter: [{ type: 'page' }, { type: 'iframe' }] });
    await session.detach();
    // Puts the application's page first and leaves the others in their order, so that tests can
    // compare the whole list.
    return targetInfos.map(({ url }) => url).sort((a, b) => Number(b === OWN) - Number(a === OWN));
  }
  const hasPreview = async () => (await addresses()).some(url => url.startsWith('chrome-untrusted://print/'));
  async function openDialog() {
    // The key is pressed on the display and not sent to the page by Playwright, so the window must
    // be in front to receive it.
    await work.page.bringToFront();
    display.press('p');
    await expect.poll(hasPreview).toBe(true);
  }
  // Covers only Celin's invoice. Eby's printed report therefore does not disturb the later tests
  // that expect an empty list.
  const handovers = async () => (await ask(work.page, 'getPatientInvoice', celin.patientInvoiceId)).handovers;

  it('records nothing if it is cancelled', async () => {
    await openDialog();
    display.press('Escape');
    await work.page.getByText('Printing was cancelled. Nothing was recorded.').waitFor();
    expect([await handovers(), display.printedDocuments()]).toEqual([[], []]);
    expect(await addresses()).toEqual([OWN]);
  });

  it('prints the first document after the start, even if the browser has no complete list of printers yet', async () => {
    await openReport('Eby Paul');
    await openDialog();
    display.press('Return');
    await work.page.getByText(/^Printed the report of A-\d+\.$/).waitFor();
    // The page reports the print before the document has necessarily reached the printer, so this
    // is polled.
    await expect.poll(() => display.printedDocuments()).toHaveLength(1);
    await openReport();
  });

  it('is followed by a question if the document may have been printed in the system’s own dialog', async () => {
    const { page } = work;
    await openDialog();
    display.press('ctrl+shift+p');
    // The preview has closed, but the system's dialog still needs the PDF.
    await expect.poll(addresses).toEqual([OWN, expect.stringMatching(/^chrome-extension:/), `${OWN}printed.pdf`]);
    await lookUp(page);
    display.press('Escape');
    await page
      .getByText(
        /^The print dialog didn’t say whether the report of A-\d+ was printed\. Look at the printer, unless you saved a file\.$/,
      )
      .waitFor();
    expect(await addresses()).toEqual([OWN]);
    await page.getByRole('button', { name: /^Not printed/ }).click();
    expect(await handovers()).toEqual([]);
  });

  it('opens again after the page has crashed behind the system’s own dialog', async () => {
    await openDialog();
    display.press('ctrl+shift+p');
    await expect.poll(hasPreview).toBe(false);
    await lookUp(work.page);
    // The wait begins before the crash is caused, because an event that came earlier would be
    // missed.
    const crashed = work.page.waitForEvent('crash');
    const session = await work.page.context().newCDPSession(work.page);
    session.send('Page.crash').catch(() => {}); // gets no response from the crashed page
    await crashed;
    // The old page object is of no use after the crash. The window is driven anew, with retries
    // for up to 30 seconds, and the result replaces the old fields in `work`. The helpers read
    // `work` at each call and so use the new page.
    work = { ...work, ...(await vi.waitFor(() => driveWindow(join(work.userData, 'window')), { timeout: 30_000 })) };
    display.press('Escape');
    await openReport();
    await openDialog();
    display.press('Escape');
    await work.page.getByText('Printing was cancelled. Nothing was recorded.').waitFor();
  });

  it('does not open to print the page itself', async () => {
    display.press('ctrl+p', 'ctrl+shift+p');
    // That nothing opens can't be waited for, so the dialog gets two seconds in which it could
    // appear.
    await work.page.waitForTimeout(2000);
    expect(await addresses()).toEqual([OWN]);
  });

  it.each<[string, () => unknown]>([
    ['the application locks itself', () => ask(work.page, 'lock').catch(() => {})], // the page may reload before it gets the response
    ['the user locks it by Ctrl+L', () => display.press('ctrl+l')],
  ])('closes without printing when %s', async (_, lock) => {
    const { page } = work;
    // Earlier tests have printed already, so the list is compared with its state before the dialog
    // and not with an empty one.
    const before = display.printedDocuments();
    await openDialog();
    await lock();
    await page.getByRole('heading', { name: 'Locked' }).waitFor();
    expect(await addresses()).toEqual([OWN]);
    await ask(page, 'login', 'rekha', DEMO_PASSWORD);
    await page.reload();
    await openReport();
    expect([await handovers(), display.printedDocuments()]).toEqual([[], before]);
  });

  it('does not open if the user locks the application while the document is being made', async () => {
    const { page } = work;
    // Starts as true so that the loop runs at least once. A try without a preview ends the loop,
    // and if all four tries saw one, the check at the end fails.
    let hasOpened = true;
    // On a fast computer, the document is sometimes made before Ctrl+L arrives. The dialog then opens, and the test tries again.
    for (let tries = 0; hasOpened && tries < 4; tries++) {
      hasOpened = false;
      await page.bringToFront();
      // Both keys go into one call, so that Ctrl+L follows as closely as possible, while the
      // document is still being made.
      display.press('p', 'ctrl+l');
      const isLocked = page
        .getByRole('heading', { name: 'Locked' })
        .waitFor()
        .then(() => true);
      // Looks for a preview about every 50 ms until the lock screen appears. Once one has been
      // seen, `||=` skips further looks.
      while (!(await Promise.race([isLocked, wait(50, false)]))) hasOpened ||= await hasPreview();
      await ask(page, 'login', 'rekha', DEMO_PASSWORD);
      await page.reload();
      await openReport();
    }
    expect(hasOpened).toBe(false);
  });

  it('prints with Enter and records this at once, but ignores a space that was typed without looking', async () => {
    const { page } = work;
    // Counts the page's own event for ignored keys. Of the five keys pressed below, two must raise
    // it, and the preview must survive all five.
    await page.evaluate("ignored = 0; addEventListener('keysignored', () => ignored++)");
    await openDialog();
    // The keys for refreshing would refresh the dialog, which would close the window.
    display.press('n', 'space', 'F5', 'ctrl+r', 'XF86Reload');
    await page.waitForTimeout(2000);
    expect([await page.evaluate('ignored'), await hasPreview(), await handovers()]).toEqual([2, true, []]);
    const before = display.printedDocuments().length;
    display.press('Return');
    await work.page.getByText(/^Printed the report of A-\d+\.$/).waitFor();
    expect(await handovers()).toMatchObject([{ how: 'printed' }]);
    await expect.poll(() => display.printedDocuments()).toHaveLength(before + 1);
    expect(display.printedDocuments().at(-1)?.subarray(0, 5).toString()).toBe('%PDF-');
    // Matches a name such as "A-12 report 09.30". The pattern has no room for the patient's name,
    // which would otherwise appear in the printer's queue.
    await expect.poll(() => display.lastJobName()).toMatch(/^\w+-\d+ report \d\d\.\d\d$/);
    expect(await page.title()).toBe('Orvane');
    // The patient's name must not remain in the browser's profile after printing either.
    expect(filesHolding(join(work.userData, 'window'), 'Celin')).toEqual([]);
  });

  it('does not open any more after the user has closed the window', async () => {
    await openReport('Dinu Raj');
    const before = display.printedDocuments().length;
    await work.page.bringToFront();
    display.press('p');
    // The page loads the PDF just before the dialog opens.
    await work.page.locator('iframe').waitFor({ state: 'attached' });
    work.page.close({ runBeforeUnload: true }).catch(() => {}); // fails if the window has closed already
    // Waits for the application to end by itself with exit code 0. Only then is it certain that no
    // late print follows and that the folder for printed files should be gone.
    expect(await work.ended).toBe(0);
    expect(display.printedDocuments()).toHaveLength(before);
    expect(existsSync(temporaryFolderOf(join(work.userData, 'window')))).toBe(false);
  });
});
