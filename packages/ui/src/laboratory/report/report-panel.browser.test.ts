/*
 * Drives the report panel in a real browser, mostly by keyboard, and checks which requests leave
 * it and what it tells the user. Each test opens a prepared scene whose requests are recorded. A
 * test can hold a request, act while it is pending, and then answer or refuse it, which makes the
 * order of events certain. The tests cover printing, saving, sending and handing over, the
 * questions that come before or after these, and new readings of the invoice that arrive while the
 * panel is in use.
 */
import { expect, test } from 'vitest';
import { CREATININE, HAEMOGLOBIN, preparedReport } from '../../../page/made-up-report.ts';
import {
  focusElsewhere,
  letPass,
  lookUp,
  openScene,
  openWithOwnClock,
  type SceneWindow,
  typeElsewhere,
} from '../../../test/scene.ts';

const open = (scene: string) => openScene(`laboratory/report-panel/${scene}`);
/**
 * The accessible name starts with the key cap, so the P belongs to the name of the button.
 */
const main = (scene: SceneWindow) => scene.getByRole('button', { name: 'P Print report' });
const tick = (scene: SceneWindow, name: string) => scene.getByRole('checkbox', { name, exact: true });
const finished = (scene: SceneWindow) => tick(scene, 'Mark as finished & handed over');
/**
 * Reads the text at once, without waiting for it to change, so the outcome must already be shown.
 */
const said = (scene: SceneWindow) => scene.getByRole('status').innerText();
/**
 * The expected calls below name the invoice by this id, so it comes from the same made-up report
 * that answers the readings.
 */
const INVOICE = preparedReport().patientInvoiceId;

// Follows one print through a refusal and a second one through a confirmation. Nothing may be
// recorded when the print dialog merely opens: only Y sends confirmPrinted, with the id that
// belongs to that print.
test('P prints the whole report, and the handover is recorded once the user confirms the print', async () => {
  const scene = await open('Whole');
  await main(scene).waitFor();
  await scene.hold('printReport');
  // P stays down until after the answer. S is pressed while the print is pending and must not
  // save.
  await scene.keyboard.down('p');
  await scene.keyboard.press('s');
  // Closes the notice that S was ignored.
  await scene.keyboard.press('Escape');
  await scene.answer('printReport', { outcome: 'opened', opened: { confirmId: 'print' } });
  // A second down without an up is a key repeat, as from a key that is held. It must not start
  // another print, so printReport is expected once. Its arguments are the invoice, the tests, the
  // reason to go ahead, and whether the print counts as the handover.
  await scene.keyboard.down('p');
  await scene.keyboard.up('p');
  await scene.getByRole('dialog', { name: 'Did it print?' }).waitFor();
  expect([await scene.calls('printReport'), await scene.calls('saveReport')]).toEqual([
    [[INVOICE, ['HB', 'CREAT'], null, true]],
    [],
  ]);
  // The question ignores keys until the user has had time to see it, so this has to come before N.
  await lookUp(scene);
  await scene.keyboard.press('n');
  expect([await said(scene), await scene.calls('confirmPrinted')]).toEqual(['Not printed. Nothing was recorded.', []]);

  await scene.keyboard.press('p');
  await scene.answer('printReport', { outcome: 'opened', opened: { confirmId: 'again' } });
  await scene.keyboard.press('y');
  // The whole list of confirmations holds only the second id. The print that was answered with N
  // is never confirmed later.
  expect([await scene.calls('confirmPrinted'), await scene.calls('done')]).toEqual([
    [[{ confirmId: 'again' }]],
    [['Printed the report of R1-007.']],
  ]);
});

test('after P was pressed twice, Y confirms the print once the question has been visible for a moment', async () => {
  const scene = await open('Whole');
  await main(scene).waitFor();
  await scene.hold('printReport');
  // The second P comes while the first print is pending. It must neither print again nor keep the
  // question from taking Y afterwards.
  for (const _ of ['meant', 'habit']) await scene.keyboard.press('p');
  await scene.answer('printReport', { outcome: 'opened', opened: { confirmId: 'print' } });
  await scene.getByRole('dialog', { name: 'Did it print?' }).waitFor();
  // Lets the question stay visible for a moment, because an answer that comes too early isn't
  // taken.
  await scene.waitForTimeout(300);
  await scene.keyboard.press('y');
  expect(await scene.calls('confirmPrinted')).toEqual([[{ confirmId: 'print' }]]);
});

test('P pressed while the report is still loading prints nothing, and the notice says so', async () => {
  // The reading is held from the start, so the panel has no report yet when P is pressed.
  const scene = await openScene('laboratory/report-panel/Whole', { held: ['prepareReport'] });
  await scene.getByRole('region', { name: 'Report' }).press('p');
  await scene.getByText('Your last keys or clicks may not have been used.').waitFor();
  // Answers as many readings as were requested, so the test doesn't depend on their number.
  for (const _ of await scene.calls('prepareReport')) await scene.answer('prepareReport', preparedReport());
  await main(scene).waitFor();
  // The early P isn't kept and carried out once the report has loaded. The user closes the notice
  // and presses P again, which prints once.
  expect(await scene.calls('printReport')).toEqual([]);
  for (const key of ['Escape', 'p']) await scene.keyboard.press(key);
  expect(await scene.calls('printReport')).toHaveLength(1);
});

// Both letters typed first are shortcuts of the panel: S saves and P prints. If the panel took the
// focus when its report arrives, ordinary typing would give out the report.
test('neither the report nor its question takes the focus from a user who is typing elsewhere', async () => {
  const scene = await openScene('laboratory/report-panel/Whole', { held: ['prepareReport'] });
  await typeElsewhere(scene);
  for (const _ of await scene.calls('prepareReport')) await scene.answer('prepareReport', preparedReport());
  await main(scene).waitFor();
  await scene.keyboard.type('sp');
  expect([await scene.calls('saveReport'), await scene.calls('printReport')]).toEqual([[], []]);

  await scene.hold('printReport');
  await main(scene).click();
  // The focus leaves the panel between the click and the answer, so the question opens while the
  // user is elsewhere. The Y typed next must not confirm the print.
  await scene.getByLabel('Elsewhere').focus();
  await scene.answer('printReport', { outcome: 'opened', opened: { confirmId: 'print' } });
  await scene.getByRole('dialog', { name: 'Did it print?' }).waitFor();
  await scene.keyboard.type('y');
  expect(await scene.calls('confirmPrinted')).toEqual([]);
});

// A field that is read-only for the moment still belongs to the user. The panel must not treat it
// as free to lose the focus just because nothing can be typed into it.
test('the question whether a report printed doesn’t take the focus from a search that is still running', async () => {
  const scene = await openScene('laboratory/report-panel/Whole');
  await scene.hold('printReport');
  await main(scene).click();
  await focusElsewhere(scene);
  // The search at the top of the window can't be changed between Enter and its result.
  await scene.getByLabel('Elsewhere').evaluate(box => box.setAttribute('readonly', ''));
  await scene.answer('printReport', { outcome: 'opened', opened: { confirmId: 'print' } });
  await scene.getByRole('dialog', { name: 'Did it print?' }).waitFor();
  expect(await scene.evaluate(() => document.activeElement?.ariaLabel)).toBe('Elsewhere');
});

// Goes through the two ways to a copy, then leaves out every test. The last argument of
// printReport must be false for both copies.
test('a print counts only as a copy if it lacks a test or is not marked as finished', async () => {
  const scene = await open('Whole');
  await finished(scene).uncheck();
  await scene.keyboard.press('p');
  expect(await said(scene)).toBe('Opened a copy of the report of R1-007. It is not recorded as handed over.');
  await tick(scene, 'CREAT · Creatinine, serum').uncheck();
  // With a test left out, the report can't count as finished, so the box is both cleared and
  // locked.
  expect([await finished(scene).isEnabled(), await finished(scene).isChecked()]).toEqual([false, false]);
  await scene.getByText('Some tests are left out, so a print is a copy only.').waitFor();
  await main(scene).click();
  await tick(scene, 'CREAT · Creatinine, serum').check();
  // Ticking the test again also ticks this box, although the user had cleared it at the start. The
  // check is polled because the box may follow a little later.
  await expect.poll(() => finished(scene).isChecked()).toBe(true);
  expect((await scene.calls('printReport')).map(([, tests, , handOver]) => [tests, handOver])).toEqual([
    [['HB', 'CREAT'], false],
    [['HB'], false],
  ]);

  for (const name of ['HB · Haemoglobin', 'CREAT · Creatinine, serum']) await tick(scene, name).uncheck();
  // With no test chosen, the shortcuts must be as dead as the disabled button: the number of
  // prints stays at 2 and nothing is saved.
  for (const key of ['p', 's', 'w']) await scene.keyboard.press(key);
  expect([await main(scene).isDisabled(), (await scene.calls('printReport')).length, await scene.calls('saveReport')]).toEqual([
    true,
    2,
    [],
  ]);
});

test.each([
  ['printReport', 'p', { outcome: 'cancelled' }, 'Printing was cancelled. Nothing was recorded.'],
  ['saveReport', 's', { saved: false }, 'Not saved. Nothing was recorded.'],
] as const)('after a cancelled %s the panel says so and stays open', async (name, key, answer, words) => {
  const scene = await open('Whole');
  await main(scene).waitFor();
  await scene.hold(name);
  await scene.keyboard.press(key);
  // The type of an answer depends on the name of the request, which varies by row here, so the
  // cast lets both kinds through.
  await scene.answer(name, answer as never);
  expect([await said(scene), await scene.calls('done')]).toEqual([words, []]);
  // The focus is back on the print button, so the user can try again from the keyboard.
  expect(await main(scene).evaluate(button => button === document.activeElement)).toBe(true);
});

// Cancels a print at the question, then saves with a reason, then prints with another reason. The
// question comes back each time, and a reason given for one action isn't reused for the next.
test('while money is owed, each way to give out the report asks first, and the reason is sent with it', async () => {
  const scene = await open('Owing');
  await main(scene).waitFor();
  // P is held down too long. Its repeats must not press the button for the payment.
  await scene.keyboard.down('p');
  // In the warning, P takes the payment. Without a guard against repeats, holding P to print would
  // open the payment as well.
  await scene.keyboard.down('p');
  await scene.keyboard.up('p');
  const warning = scene.getByRole('dialog', { name: 'Balance due' });
  expect(await warning.innerText()).toContain('or give a reason to print the report anyway.');
  expect(await scene.calls('take payment')).toEqual([]);
  await scene.keyboard.press('g');
  // The text contains g and p, which are shortcuts in the warning. Inside the field they must
  // remain plain letters.
  await scene.keyboard.type('  Pays at the gp  ');
  expect((await scene.calls('typed')).at(-1)).toEqual(['The reason typed']);
  await scene.keyboard.press('Escape');
  await main(scene).waitFor();
  // Escape cancels only the question. The draft is reported as gone, and the panel itself doesn't
  // close.
  expect([(await scene.calls('typed')).at(-1), await scene.calls('close')]).toEqual([[null], []]);

  await scene.getByRole('button', { name: 'Send report' }).click();
  await scene.keyboard.press('s');
  await scene.keyboard.press('g');
  // Spaces alone are no reason, because the text is trimmed before it is checked. The spaces stay
  // in the field, and the reason sent later is still "Pays tomorrow".
  await scene.keyboard.type('   ');
  expect(await scene.getByRole('button', { name: 'Go ahead' }).isDisabled()).toBe(true);
  await scene.keyboard.type('Pays tomorrow ');
  await scene.keyboard.press('Enter');
  await expect.poll(() => scene.calls('done')).toEqual([['Saved the report of R1-007.']]);
  expect(await scene.calls('saveReport')).toEqual([[INVOICE, ['HB', 'CREAT'], 'Pays tomorrow']]);

  await main(scene).click();
  await scene.keyboard.press('g');
  await scene.keyboard.type('Doctor waits');
  await scene.keyboard.press('Enter');
  await expect.poll(() => scene.calls('printReport')).toEqual([[INVOICE, ['HB', 'CREAT'], 'Doctor waits', true]]);
});

// Uses a clock that the test moves on. Enter comes 600 ms after the question opened, too early to
// count, and opens the notice. The arrow key and the P, 100 and 200 ms later, fall under the
// notice, so that P doesn't take the payment either.
test('Enter that was meant for the print dialog doesn’t take a payment', async () => {
  const scene = await openWithOwnClock('laboratory/report-panel/Owing');
  const notice = scene.getByText('Your last keys or clicks may not have been used.');
  await main(scene).waitFor();
  for (const [key, pauseMs] of [
    ['p', 600],
    ['Enter', 100],
    ['ArrowDown', 100],
    ['p', 600],
  ] as const) {
    await scene.keyboard.press(key);
    await letPass(scene, pauseMs);
  }
  expect([await notice.count(), await scene.calls('take payment')]).toEqual([1, []]);
  // The user has now seen the question, so Enter answers it.
  for (const key of ['Escape', 'Enter']) await scene.keyboard.press(key);
  // Escape closes the notice, and from then on the question counts as seen. Enter therefore
  // presses the focused payment button without a further wait.
  expect([await notice.count(), (await scene.calls('take payment')).length]).toEqual([0, 1]);
});

test('Enter takes the payment once the question about the balance has been visible for a second', async () => {
  const scene = await openWithOwnClock('laboratory/report-panel/Owing');
  await main(scene).waitFor();
  await scene.keyboard.press('p');
  // Passes the time in which Enter is ignored. The test above shows that 600 ms is still too
  // short.
  await letPass(scene, 1100);
  await scene.keyboard.press('Enter');
  expect(await scene.calls('take payment')).toHaveLength(1);
});

// This scene starts at the warning, and the reason given there must survive the step where the
// number is typed. The ten digits are sent with the country code 91 in front, and the confirmation
// carries the same number.
test('a report for WhatsApp passes the balance warning, goes to the typed number and is recorded as sent', async () => {
  const scene = await open('OwingSent');
  await scene.getByRole('dialog', { name: 'Balance due' }).waitFor();
  await scene.keyboard.press('g');
  await scene.keyboard.type('Old patient');
  await scene.keyboard.press('Enter');
  await scene.getByRole('textbox', { name: 'WhatsApp number' }).fill('98470 99999');
  expect((await scene.calls('typed')).at(-1)).toEqual(['The WhatsApp number typed']);
  await scene.keyboard.press('Enter');
  await scene.getByText('Sent?').waitFor();
  // The question whether the message was sent also needs to be seen before Enter answers it.
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  await expect.poll(() => scene.calls('done')).toEqual([['Recorded the report of R1-007 as sent on WhatsApp.']]);
  expect([await scene.calls('sendReport'), await scene.calls('confirmSent')]).toEqual([
    [[INVOICE, ['HB', 'CREAT'], '919847099999', 'Old patient']],
    [[{ confirmId: 'chat', phone: '919847099999' }]],
  ]);
});

// The user is handing over the report personally, so no question follows the warning. The request
// for the handover is itself the record.
test('a report handed over in person is recorded at once, with a reason if money is owed', async () => {
  const scene = await open('OwingInPerson');
  await scene.getByText('or give a reason to hand the report over anyway.').waitFor();
  await scene.keyboard.press('g');
  await scene.keyboard.type('Old patient');
  // Tab moves from the reason to the button beside it, so this also checks that the form can be
  // finished without the mouse.
  for (const key of ['Tab', 'Enter']) await scene.keyboard.press(key);
  await expect.poll(() => scene.calls('done')).toEqual([['Recorded the report of R1-007 as handed over.']]);
  expect(await scene.calls('handOverReport')).toEqual([[INVOICE, ['HB', 'CREAT'], 'Old patient']]);
});

/**
 * Opens the scene in which only HB is released at first. Readings are held only after the first
 * one has arrived, so each test starts with a filled panel and decides when the next reading ends.
 */
const column = async () => {
  const scene = await open('InColumn');
  await scene.getByText('On the report: HB').waitFor();
  await scene.hold('prepareReport');
  return scene;
};

test('a change of the invoice waits until the open question is answered', async () => {
  const scene = await open('InColumn');
  await scene.getByRole('button', { name: 'Send report' }).click();
  await scene.keyboard.press('w');
  await scene.keyboard.press('Enter');
  await scene.getByText('Sent?').waitFor();
  await scene.hold('prepareReport');
  // Changes the invoice while the question is open. The question must stay, because its answer
  // still concerns the report that was sent with HB alone.
  await scene.getByRole('button', { name: 'All released' }).click();
  // The exact name is needed because a plain name also matches buttons that merely contain the
  // word.
  await scene.getByRole('button', { name: 'Sent', exact: true }).click();
  await expect.poll(() => scene.calls('done')).toHaveLength(1);
  expect(await scene.calls('confirmSent')).toHaveLength(1);
  await scene.answer('prepareReport', preparedReport());
  await scene.getByText('On the report: HB, CREAT').waitFor();
});

// Each row gives what the user typed, the new stored number and what the box shows then. Null
// means that the user typed nothing or that the stored number was removed. The old number counts
// as unchanged even when written as "98470 12345" instead of "919847012345". Another number stays
// just as it was typed.
test.each([
  ['nothing', null, '0 98470 99999', '919847099999'],
  ['nothing, but the number was removed', null, null, ''],
  ['an empty text', '', '98470 99999', '919847099999'],
  ['the old number', '98470 12345', '98470 99999', '919847099999'],
  ['another number', '98470 11111', '98470 99999', '98470 11111'],
])(
  'if the box contains %s, and the stored number changes, the new number appears only if the user hasn’t typed another one',
  async (_, typed, phone, shown) => {
    const scene = await open('InColumn');
    await scene.getByRole('button', { name: 'Send report' }).click();
    await scene.keyboard.press('w');
    const number = scene.getByRole('textbox', { name: 'WhatsApp number' });
    expect(await number.inputValue()).toBe('919847012345');
    if (typed !== null) await number.fill(typed);
    await scene.getByLabel('Stored phone').fill(phone ?? '');
    // Polled, because the box changes only after the new stored number has reached the panel. For
    // a number that is kept, the first look already passes.
    await expect.poll(() => number.inputValue()).toBe(shown);
  },
);

// The panel has to remember what was left out, not what was chosen. CREAT is new in the second
// reading and gets ticked, while HB stays unticked.
test('a test that was left out stays out when another one is released and when the report is sent', async () => {
  const scene = await column();
  await scene.getByRole('button', { name: 'Choose tests' }).click();
  await tick(scene, 'HB · Haemoglobin').uncheck();
  await scene.getByRole('button', { name: 'All released' }).click();
  await scene.answer('prepareReport', preparedReport());
  expect([await tick(scene, 'HB · Haemoglobin').isChecked(), await tick(scene, 'CREAT · Creatinine, serum').isChecked()]).toEqual(
    [false, true],
  );
  await scene.getByRole('button', { name: 'Send report' }).click();
  await scene.keyboard.press('s');
  await expect.poll(() => scene.calls('saveReport')).toEqual([[INVOICE, ['CREAT'], null]]);
  await scene.getByRole('button', { name: 'Send report' }).click();
  await scene.keyboard.press('w');
  await scene.keyboard.press('Enter');
  await scene.getByText('Sent?').waitFor();
  // The choice still holds after the report was saved once. The number comes from the box and
  // isn't the point here, so any text passes.
  expect(await scene.calls('sendReport')).toEqual([[INVOICE, ['CREAT'], expect.any(String), null]]);
});

test('only the newest reading counts, and after a failed one the panel keeps what it offered', async () => {
  const scene = await column();
  await scene.getByRole('button', { name: 'More to pay' }).click();
  await scene.getByRole('button', { name: 'More to pay' }).click();
  // Answers the second reading first. The older one, which offers CREAT, arrives last and must not
  // replace HB.
  await scene.answer('prepareReport', preparedReport({ tests: [HAEMOGLOBIN], balanceDuePaise: 200 }), 1);
  await scene.answer('prepareReport', preparedReport({ tests: [CREATININE] }));
  expect(await scene.getByText('On the report: HB').count()).toBe(1);
  await scene.getByRole('button', { name: 'More to pay' }).click();
  await scene.refuse('prepareReport', 'TEST_SPLIT');
  expect(await scene.getByRole('alert').innerText()).toContain('Ask an approver to choose which work to keep');
  // A failed reading shows its problem, but the report that was read before can still be printed.
  expect(await main(scene).isEnabled()).toBe(true);
});

// The panel knew of no balance, so it prints with no reason and the request is refused. After the
// refusal it reads the invoice again, and 35,000 paise appear as ₹350 in the question.
test('if money has become due meanwhile, the panel says so and asks about it on the next attempt', async () => {
  const scene = await column();
  await scene.hold('printReport');
  await main(scene).click();
  // All released tests are on the report, but one test is still pending. So this print is only a copy.
  expect(await scene.calls('printReport')).toEqual([[INVOICE, ['HB'], null, false]]);
  await scene.refuse('printReport', 'GO_AHEAD_REASON_REQUIRED');
  expect(await scene.getByRole('alert').innerText()).toBe(
    'A balance is due on this invoice, or its discount still waits for approval. Give a reason first.',
  );
  await scene.answer('prepareReport', preparedReport({ balanceDuePaise: 35_000 }));
  await main(scene).click();
  await scene.getByText('₹350 is due on this invoice.').waitFor();
});

// The whole balance is the waiting discount, so the payable part is 0. The warning then has
// neither a line about money due nor a button for a payment, but a reason still lets the print go
// ahead.
test('a discount that waits for approval is named, and can’t be paid', async () => {
  const scene = await open('DiscountWaits');
  await main(scene).click();
  await scene.getByText('A discount of ₹625 on this invoice still waits for approval.').waitFor();
  expect([await scene.getByText('is due on').count(), await scene.getByRole('button', { name: 'Take payment' }).count()]).toEqual(
    [0, 0],
  );
  await lookUp(scene);
  await scene.keyboard.press('g');
  await scene.keyboard.type('The manager agreed');
  await scene.keyboard.press('Enter');
  expect(await scene.calls('printReport')).toEqual([[INVOICE, ['HB', 'CREAT'], 'The manager agreed', true]]);
});

// The payable part is the balance less the waiting discount. With ₹125 waiting and ₹500 payable,
// the full balance is ₹625.
test('beside a waiting discount, only the rest of the balance is due', async () => {
  const scene = await open('OwingAndDiscountWaits');
  await scene.getByText('₹500 is due on this invoice.').waitFor();
  await scene.getByText('A discount of ₹125 on this invoice still waits for approval.').waitFor();
  await scene.getByRole('button', { name: 'Take payment' }).click();
  expect(await scene.calls('take payment')).toHaveLength(1);
});

test('once the discount is approved, the report is given without a question', async () => {
  const scene = await column();
  const waiting = preparedReport({ balanceDuePaise: 62_500, waitingDiscountPaise: 62_500 });
  await scene.getByRole('button', { name: 'More to pay' }).click();
  await scene.answer('prepareReport', waiting);
  await main(scene).click();
  await scene.getByText('still waits for approval').waitFor();
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  // After the question is cancelled, another reading is answered with the discount still waiting.
  // Only the reading after the reload brings the approval.
  await scene.answer('prepareReport', waiting);
  await scene.getByRole('button', { name: 'Reload the list' }).click();
  await scene.answer('prepareReport', preparedReport());
  await main(scene).click();
  // The single print comes from the last click. The earlier click led only to the question.
  expect(await scene.calls('printReport')).toHaveLength(1);
});
