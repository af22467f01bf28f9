// Tests how results leave the lab, in the real window. After each step it checks what this computer's database holds.
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { beforeAll, expect, it } from 'vitest';
import { DEMO_PASSWORD } from '../lab-server/src/demo/index.ts';
import { type AtWork, ask, lookUp, openAtWork } from './at-work.ts';
import { type Billed, type Desk, openDesk, staff } from './desk.ts';
import { standInForOutside } from './outside.ts';

/**
 * Created before the window opens, because the application gets `outside.env` when it starts.
 * Afterwards `outside.opened()` lists the files and addresses that the application opened, oldest
 * first, across all tests here.
 */
const outside = standInForOutside();
let work: AtWork;
let desk: Desk;
// All tests share one window, one user and one database, and run in order. A later test therefore
// finds the invoices of the earlier ones, and its checks must not assume an empty lab. Vitest
// calls the returned function after the last test.
beforeAll(async () => {
  work = await openAtWork('rekha', { env: outside.env });
  desk = await openDesk(work);
  return () => desk.close();
});

/**
 * A stored result as it looks when nobody has overridden anything. A comparison with it also fails
 * if an override was saved along with the number.
 */
const value = (code: string, text: string) => ({ code, value: text, calculatedOverride: false, markOverride: null });

const held = (labTestId: string) => ask(work.page, 'test', labTestId);

/** Types the password in the open dialog. */
async function sign() {
  const { page } = work;
  // The keys go to whatever has the focus. Without this wait, the first letters of the password
  // could reach the page behind the dialog, where single letters are shortcuts.
  await page.getByRole('textbox', { name: 'Password or PIN' }).waitFor();
  await page.keyboard.type(DEMO_PASSWORD);
  await page.keyboard.press('Enter');
}

it('releases the tests that an approver signed for, and sends the others back to the bench', async () => {
  const { page } = work;
  const asha = await desk.bill('Asha Pillai', { codes: ['FBS', 'TSH'] });
  const baiju = await desk.bill('Baiju Varghese', { codes: ['FBS'] });
  // Asha has two tests and Baiju one, which makes the “3 tests waiting” below. The button for
  // approving all counts only the open invoice, so it says 2.
  await desk.submit(asha, ['GLUF', '92'], ['TSH', '11.4']);
  await desk.submit(baiju, ['GLUF', '940']);
  // The name may end in a count, as in “Approve, 3”. The pattern is closed at both ends, so that
  // it can't match “Approve all 2 tests”.
  await page.getByRole('button', { name: /^Approve(, \d+)?$/ }).click();
  await page.getByText('3 tests waiting').waitFor();

  const all = page.getByRole('button', { name: /^Approve all 2 tests/ });
  await all.waitFor();
  await lookUp(page);
  await all.click();
  // A wrong password must change nothing and leave the dialog open: `sign()` below types the right
  // one without a new click on the button.
  await page.keyboard.type('not-her-password');
  await page.keyboard.press('Enter');
  await page.getByText('That password or PIN is not right. Nothing was approved.').waitFor();
  expect(await held(asha.labTestIds[0] ?? '')).toMatchObject({ state: { stage: 'submitted' } });
  await sign();
  await page.getByText(/^2 tests of \S+ Asha Pillai approved and released\.$/).waitFor();

  // The next patient is already open, and the test has the focus.
  await page
    .getByRole('button', { name: /^Choose FBS of/ })
    .and(page.locator(':focus'))
    .waitFor();
  await lookUp(page);
  // The key acts on the test that has the focus, which is why the focus is awaited above. The text
  // typed next becomes the note for the bench.
  await page.keyboard.press('b');
  await page.keyboard.type('Ten times too high: look at the dilution');
  await page.keyboard.press('Enter');
  await page.getByText('Nothing waiting for approval').waitFor();

  const rekha = staff('rekha');
  for (const id of asha.labTestIds) {
    const { state, records } = await held(id);
    expect(state.stage).toBe('released');
    // The last record must be the release itself, with the person who signed for it, and not just
    // any record that led to the stage “released”.
    expect(records.at(-1)).toMatchObject({ type: 'LabTestReleased', mode: 'approved', staffId: rekha });
  }
  // Sending back keeps the value 940 next to the note, so the bench can see which number was
  // doubted.
  expect(await held(baiju.labTestIds[0] ?? '')).toMatchObject({
    state: { stage: 'in-progress', sentBackNote: 'Ten times too high: look at the dilution', results: [value('GLUF', '940')] },
  });
  // The release was made in the window, so it has to be shared before another member of staff can
  // find it through `desk.lab`.
  await desk.share();
  const faiz = await desk.as(staff('faiz'));
  expect((await desk.lab.test(faiz, asha.labTestIds[1] ?? '')).state).toMatchObject({ stage: 'released', version: 1 });
});

it('never saves a password that is being typed when another approver is faster', async () => {
  const { page } = work;
  // The two calls are awaited one after the other, so Fathima's invoice is made before Gopan's.
  // The test relies on hers being the one that is open.
  const [first, second] = [
    await desk.bill('Fathima Beevi', { codes: ['FBS'] }),
    await desk.bill('Gopan Nair', { codes: ['FBS'] }),
  ];
  await desk.submit(first, ['GLUF', '91']);
  await desk.submit(second, ['GLUF', '97']);
  // Both patients have an FBS waiting, but a locator that matches two elements would fail here. So
  // this also shows that only the tests of the open invoice can be chosen.
  await page.getByRole('button', { name: /^Choose FBS of/ }).focus();
  await lookUp(page);
  await page.keyboard.press('a');
  const dialog = page.getByRole('dialog', { name: 'Approve 1 test' });
  await dialog.getByText('Fathima Beevi').waitFor();
  // Only three characters are typed for now. The rest follows after the other approval has reached
  // this window, so the list changes in the middle of the password.
  await page.keyboard.type(DEMO_PASSWORD.slice(0, 3));

  const [labTestId = ''] = first.labTestIds;
  await desk.session.login('tobin', DEMO_PASSWORD);
  const tobin = await desk.as(staff('tobin'));
  const { state } = await desk.lab.test(tobin, labTestId);
  // An approval names the latest record it is based on. Tobin's state was read just before, so his
  // approval is accepted, while the dialog in the window still rests on the state before it.
  await desk.lab.approve(tobin, { tests: [{ labTestId, expectedLatestId: state.latestId }], secret: DEMO_PASSWORD });
  await desk.share();
  await page.getByText('1 test waiting').waitFor();

  // If the dialog had closed or lost the focus when the list changed, these letters would now act
  // as shortcuts or end up in a note.
  await page.keyboard.type(DEMO_PASSWORD.slice(3));
  await page.keyboard.press('Enter');
  await page.getByText('Someone else acted on a test first. The list now shows what is current.').waitFor();
  await page.keyboard.press('Escape');
  // The invoice stays open, so that no key or click reaches the next patient.
  await page.getByText('No test of this invoice is waiting for approval. FBS: Released').waitFor();
  await page.getByRole('heading', { name: 'Fathima Beevi' }).waitFor();
  // An array must match in length too, so a second release by the user of this window would fail
  // here.
  expect((await held(labTestId)).records.filter(({ type }) => type === 'LabTestReleased')).toMatchObject([
    { staffId: staff('tobin') },
  ]);
  // The next patient is where stray keys would do harm: the test must be neither released nor sent
  // back, and no note may hold a part of the password.
  expect(await held(second.labTestIds[0] ?? '')).toMatchObject({ state: { stage: 'submitted', sentBackNote: null } });
});

const handovers = async ({ patientInvoiceId }: Billed) => (await ask(work.page, 'getPatientInvoice', patientInvoiceId)).handovers;

/**
 * Refreshes the list first, so that it includes a report released a moment ago. The returned
 * locator is looked up anew at each use and fits the report of any patient, so it stays usable
 * after another report is opened.
 */
async function openReport(name: string) {
  const { page } = work;
  await page.getByRole('button', { name: 'Front desk', exact: true }).click();
  await page.getByRole('button', { name: 'Reports', exact: true }).click();
  await page.getByRole('button', { name: 'Refresh' }).click();
  await page.getByRole('list', { name: 'Reports' }).getByRole('button', { name }).click();
  await page.getByRole('heading', { name }).waitFor();
  return page.getByRole('region', { name: /^Report of/ });
}

/**
 * Set by the next test and used again by the one after it, so the second can't run without the
 * first.
 */
let celin: Billed;

it('records a report as printed only once a user confirms that it was printed', async () => {
  const { page } = work;
  // Paid at once, so that no question about a balance comes before printing. The country code,
  // space and hyphen in the phone number matter in the next test, which checks the number in the
  // WhatsApp address.
  celin = await desk.bill('Celin Jose', { codes: ['FBS', 'TSH'], phone: '+91 98470-12345', isPaid: true });
  await desk.release(celin, ['GLUF', '92'], ['TSH', '2.4']);
  const panel = await openReport('Celin Jose');
  const print = panel.getByRole('button', { name: 'P Print report' });
  await print.click();
  await page.getByText('Did it print?').waitFor();
  // No test before this one opens anything outside, so the first entry is this report. Its first
  // five bytes show that a PDF was really written, whatever the file is called.
  const [file = ''] = outside.opened();
  expect([basename(file), readFileSync(file).subarray(0, 5).toString()]).toEqual([
    expect.stringMatching(/^A-\d+ report /),
    '%PDF-',
  ]);
  await lookUp(page);
  // The file has been opened by now, but opening proves nothing about paper. Escape counts as “no”
  // and must leave the list of handovers empty.
  await page.keyboard.press('Escape');
  await page.getByText('Not printed. Nothing was recorded.').waitFor();
  expect(await handovers(celin)).toEqual([]);

  await page.keyboard.press('p');
  await page.getByText('Did it print?').waitFor();
  await page.keyboard.press('y');
  await page.getByText(/^Printed the report of A-\d+\.$/).waitFor();
  expect(await handovers(celin)).toMatchObject([{ how: 'printed', tests: 2, staffId: staff('rekha'), goAheadReason: null }]);
  await page.getByRole('region', { name: 'Detail' }).getByText('Handed over', { exact: true }).waitFor();
});

it('says after a revision that the report handed over is outdated, and sends the new one on WhatsApp', async () => {
  const { page } = work;
  await page.getByRole('button', { name: 'Bench', exact: true }).click();
  await page.getByRole('button', { name: 'Enter results' }).click();
  await page.getByRole('button', { name: /^In the lab \d/ }).click();
  await page.getByLabel('Search invoices').fill('Celin');
  await page.getByRole('list', { name: 'Invoices' }).getByRole('button', { name: 'Celin Jose' }).waitFor();
  // Enter opens the invoice that was found. Pressed before the search has narrowed the list, it
  // could open another one.
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Revise TSH' }).click();
  // The released value was 2.4, so 24 is a plausible slip of the point. The report already printed
  // shows the old value, which leads to the message awaited below.
  await page.getByRole('textbox', { name: /^Thyroid/ }).fill('24');
  await page.getByLabel('Reason for the revision').fill('The point was lost');
  await page.getByRole('textbox', { name: 'Password or PIN' }).fill(DEMO_PASSWORD);
  await page.keyboard.press('Enter');
  await page.getByText('Revised and released as a new version.').waitFor();

  const panel = await openReport('Celin Jose');
  await page.getByText('Revised since it was given').waitFor();
  await panel.getByRole('button', { name: 'Send report' }).click();
  await page.keyboard.press('w');
  await page.keyboard.press('Enter');
  await page.getByText('Sent?').waitFor();
  await lookUp(page);
  // Sending opens two things, the PDF and then the chat. Entries from the printing test come
  // before them, so only the last two count.
  const [pdf = '', chat] = outside.opened().slice(-2);
  expect([basename(pdf), readFileSync(pdf).subarray(0, 5).toString()]).toEqual([
    expect.stringMatching(/^A-\S+ version 2 Celin Jose\.pdf$/),
    '%PDF-',
  ]);
  // “+91 98470-12345” has become 919847012345: digits only, with the country code and without the
  // plus sign.
  expect(chat).toMatch(/^https:\/\/wa\.me\/919847012345\?text=/);
  // As with printing, opening the chat records nothing. The count stays at 1 until the user
  // confirms, and is 2 afterwards.
  expect(await handovers(celin)).toHaveLength(1);
  await page.keyboard.press('Enter');
  await page.getByText(/^Recorded the report of A-\d+ as sent on WhatsApp\.$/).waitFor();
  // The empty object matches the printed handover, which the test before has checked. It is there
  // because the array must have the right length.
  expect(await handovers(celin)).toMatchObject([{}, { how: 'digital', phone: '919847012345', tests: 2 }]);
  await desk.share();
  const [line] = (await ask(page, 'workInvoiceList')).lines.filter(one => one.patientInvoiceId === celin.patientInvoiceId);
  // The newer handover covers version 2, so the invoice no longer counts as revised since it was
  // given.
  expect(line).toMatchObject({ stage: 'handed-over', revisedSincePatientInvoiceHandover: false });
});

it('holds back a report while money is due, until it is paid or a user gives a reason', async () => {
  const { page } = work;
  const [dinu, elsy] = [await desk.bill('Dinu Raj', { codes: ['FBS'] }), await desk.bill('Elsy Paul', { codes: ['FBS'] })];
  await desk.release(dinu, ['GLUF', '88']);
  await desk.release(elsy, ['GLUF', '95']);
  const panel = await openReport('Dinu Raj');
  await panel.getByRole('button', { name: 'P Print report' }).click();
  const warning = page.getByRole('dialog', { name: 'Balance due' });
  // This user may not take payments, so the dialog has no button for one.
  expect(await warning.getByRole('button').allInnerTexts()).toEqual([expect.stringContaining('Go ahead'), 'Cancel (Esc)']);
  await page.keyboard.press('Escape');
  // The list still holds what earlier tests opened, so the check below compares with this count
  // instead of a fixed number.
  const files = outside.opened().length;

  // The other counter takes the payment. The panel updates itself, and no longer asks for a reason.
  const meera = await desk.as(staff('meera'));
  // The amount is read from the invoice, so that the payment leaves nothing due. With a rest of
  // even one paisa there would still be a balance.
  const { state } = await ask(page, 'getPatientInvoice', dinu.patientInvoiceId);
  await desk.invoicing.takePatientPayment(meera, {
    patientInvoiceId: dinu.patientInvoiceId,
    modeCode: 'cash',
    amountPaise: state.balanceDuePaise,
  });
  await desk.share();
  // Printing before the payment has reached the panel would bring up the warning again.
  await page.getByText(/^Paid · /).waitFor();
  await panel.getByRole('button', { name: 'P Print report' }).click();
  await page.getByText('Did it print?').waitFor();
  expect(outside.opened()).toHaveLength(files + 1);
  await page.keyboard.press('y');
  // Polled, because the key press returns before the handover is stored and the test waits for no
  // message in between.
  await expect.poll(() => handovers(dinu)).toMatchObject([{ how: 'printed', goAheadReason: null }]);

  await openReport('Elsy Paul');
  await panel.getByRole('button', { name: 'P Print report' }).click();
  // Going ahead asks for a reason first, and the reason is kept with the handover. For Dinu, who
  // paid, it stays null.
  await page.keyboard.press('g');
  await page.keyboard.type('Her son pays this evening');
  await page.keyboard.press('Enter');
  await page.getByText('Did it print?').waitFor();
  await page.keyboard.press('y');
  await expect.poll(() => handovers(elsy)).toMatchObject([{ how: 'printed', goAheadReason: 'Her son pays this evening' }]);
});

it('sends the report of one test early, and releases the other at once after approval is no longer required', async () => {
  const { page } = work;
  const haritha = await desk.bill('Haritha Das', { codes: ['FBS', 'TSH'], phone: '98470 54321' });
  const [fbs = '', tsh = ''] = haritha.labTestIds;
  // The copy of the bill names only one test, so the FBS is released while the TSH is merely
  // submitted. That makes the report partial.
  await desk.release({ ...haritha, labTestIds: [fbs] }, ['GLUF', '88']);
  await desk.submit({ ...haritha, labTestIds: [tsh] }, ['TSH', '2.4']);
  const panel = await openReport('Haritha Das');
  await panel.getByText('The report says it is partial.').waitFor();
  await panel.getByRole('button', { name: 'Send report' }).click();
  await page.keyboard.press('w');
  await page.getByRole('dialog', { name: 'Balance due' }).waitFor();
  await page.keyboard.press('g');
  await page.keyboard.type('The surgeon waits for it');
  await page.keyboard.press('Enter');
  await page.getByLabel('WhatsApp number').waitFor();
  await lookUp(page);
  // Accepts the number that the dialog shows, which comes after the question about the balance and
  // before the chat.
  await page.keyboard.press('Enter');
  await page.getByText('Sent?').waitFor();
  await lookUp(page);
  await page.keyboard.press('Enter');
  await expect
    .poll(() => handovers(haritha))
    .toMatchObject([{ how: 'digital', tests: 1, goAheadReason: 'The surgeon waits for it' }]);

  // Changed on the server only after the TSH was submitted, so that test still waits for an
  // approver. The window learns of the new mode through `share()`.
  work.server.lab.set('approvalMode', 'automatic');
  await desk.share();
  await page.getByRole('button', { name: 'Bench', exact: true }).click();
  await page.getByRole('button', { name: 'Enter results' }).click();
  await page.getByRole('button', { name: /^In the lab \d/ }).click();
  await page.getByLabel('Search invoices').fill('Haritha');
  await page.getByRole('list', { name: 'Invoices' }).getByRole('button', { name: 'Haritha Das' }).waitFor();
  await page.keyboard.press('Enter');
  await page.getByRole('row', { name: 'TSH test' }).getByRole('button', { name: 'Continue' }).click();
  // Submits the value 2.4 again without changing it, now under the new mode.
  await page.getByRole('textbox', { name: /^Thyroid/ }).press('Control+Enter');
  await page.getByText('Submitted TSH.').waitFor();
  // The message speaks only of submitting, yet the last record is already a release. Its mode
  // “auto” tells it apart from one that a person signed for, which has “approved”.
  expect((await held(tsh)).records.at(-1)).toMatchObject({ type: 'LabTestReleased', mode: 'auto' });
});
