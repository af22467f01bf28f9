// Follows one invoice through the lab in the real window: made, collected, tested, approved and handed over. After each step it
// checks what the lists of the front desk and the bench show.
import { beforeAll, expect, it } from 'vitest';
import { aPatient } from '../../packages/application/test/a-patient.ts';
import { DEMO_PASSWORD } from '../lab-server/src/demo/index.ts';
import { type AtWork, ask, lookUp, openAtWork } from './at-work.ts';
import { standInForOutside } from './outside.ts';

/**
 * Takes one patient's invoice through a single long test, in which each step needs the state that
 * the step before left behind. `open` moves between screens, and `readGroupAndStatus` reads where
 * the invoice is listed and what its row says. The lists change some time after an action, so
 * these readings are polled until they match.
 */
const NAME = 'Asha Nambiar';

let work: AtWork;
beforeAll(async () => {
  work = await openAtWork('anjali', { env: standInForOutside().env });
  // Registers the patient by a request and not through the forms, so the test itself begins with
  // the invoice. The lab has no past days, which is why the groups below count exactly 1.
  await ask(work.page, 'registerPatient', aPatient({ name: NAME, phone: '98470 55555' }));
});

async function open(area: string, screen: string) {
  const { page } = work;
  await page.getByRole('navigation', { name: 'Areas' }).getByRole('button', { name: area }).click();
  await page.getByRole('navigation', { name: 'Screens' }).getByRole('button', { name: screen }).click();
}
const row = () => work.page.getByRole('main').getByRole('list').getByRole('button', { name: NAME });

/** Returns the heading under which the invoice is listed, and the last words of its row. */
async function readGroupAndStatus(): Promise<string[]> {
  // Reads the first open group, so a closed group must be opened before its invoice can be found.
  // `slice(2)` drops the two characters that stand before the heading's words, which leaves text
  // such as 'In the lab · 1'. The status is the last line of the row.
  const band = work.page.getByRole('list', { name: 'Invoices' }).getByRole('button', { expanded: true });
  await row().waitFor();
  const lines = (await row().innerText()).split('\n');
  return [(await band.first().innerText()).slice(2), lines.at(-1) ?? ''];
}

it('shows the state of an invoice in the lists until its report is handed over', async () => {
  const { page } = work;
  await open('Front desk', 'Invoices');
  await page.getByPlaceholder('Phone number or name, then Enter').fill('98470 55555');
  await page.keyboard.press('Enter');
  await page.getByPlaceholder('Code or name, then Enter').waitFor();
  await page.keyboard.type('FBS');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Control+Enter');
  await expect.poll(readGroupAndStatus).toEqual(['Awaiting collection · 1', 'Not collected']);

  await open('Bench', 'To collect');
  // The front desk and the bench must show the same state for an invoice that nobody has worked on
  // yet.
  await expect.poll(readGroupAndStatus).toEqual(['Awaiting collection · 1', 'Not collected']);
  await row().click();
  await page.keyboard.press('Enter');
  await page.getByText('1 test collected.').waitFor();
  // Waits until the list is empty, so the collection is complete before the front desk's list is
  // read.
  await page.getByText('No sample is waiting to be collected.').waitFor();
  await open('Front desk', 'Invoices');
  await expect.poll(readGroupAndStatus).toEqual(['In the lab · 1', '0 of 1']);

  await open('Bench', 'Enter results');
  // The due time depends on when the test runs, so either form is accepted: a clock time such as
  // 'Due 14:30', or a number and a word such as 'Due 2 days'.
  await expect.poll(readGroupAndStatus).toEqual(['In the lab · 1', expect.stringMatching(/^Due \d\d:\d\d$|^Due \d+ \w+$/)]);
  await row().click();
  // The navigation has a button with this name too, the one `open` has just pressed, so the last
  // match is taken.
  await page.getByRole('button', { name: 'Enter results' }).last().click();
  await page.getByRole('textbox', { name: /Glucose/ }).fill('92');
  await page.keyboard.press('Control+Enter');
  await page.getByText('Submitted FBS.').waitFor();

  await open('Approve', 'Waiting');
  const approve = page.getByRole('button', { name: 'Approve FBS' });
  await approve.waitFor();
  await lookUp(page);
  await approve.click();
  // Approving asks for the user's password. It is typed without choosing a field, so the question
  // must take the focus by itself.
  await page.keyboard.type(DEMO_PASSWORD);
  await page.keyboard.press('Enter');
  await page.getByText('No test is waiting for approval.').waitFor();
  await open('Front desk', 'Invoices');
  await expect.poll(readGroupAndStatus).toEqual(['Ready to hand over · 1', 'Ready']);

  await open('Front desk', 'Reports');
  await row().click();
  // Waits until the button has the focus and not merely until it is visible, because the next step
  // is a bare key press that depends on where the focus is.
  await page.getByRole('button', { name: 'Print report' }).and(page.locator(':focus')).waitFor();
  await page.keyboard.press('p');
  await page.getByRole('dialog', { name: 'Did it print?' }).waitFor();
  // Answering yes to the question is what hands the report over; the lists are checked for that
  // state next.
  await page.keyboard.press('y');
  await page.getByText('Every ready report has been handed over.').waitFor();

  await open('Front desk', 'Invoices');
  const handedOver = page.getByRole('button', { name: 'Handed over · 1' });
  await handedOver.waitFor();
  // The invoice has only just moved there, and the program ignores clicks on what could not be seen yet.
  await lookUp(page);
  await handedOver.click();
  await expect.poll(readGroupAndStatus).toEqual(['Handed over · 1', 'Handed over']);
  await open('Bench', 'Enter results');
  // The list is widened to all invoices first, and then the group is opened, since
  // `readGroupAndStatus` can read no closed group.
  await page.getByRole('button', { name: /^All/ }).click();
  await page.getByRole('button', { name: 'Handed over · 1' }).click();
  await expect.poll(readGroupAndStatus).toEqual(['Handed over · 1', 'Handed over']);
});
