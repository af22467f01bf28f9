/*
 * Drives the money page and the money column of an invoice in a real browser, through scenes with
 * made-up invoices. A test opens a scene, holds a request so that it stays unanswered, acts by
 * keyboard or mouse, then answers or refuses the request and checks both the screen and the
 * recorded calls. Holding must come before the action that sends the request. The amounts build on
 * one invoice of ₹350, of which the scene "Owing" has ₹100 paid. Requests carry paise, while the
 * fields show rupees.
 */
import { expect, test } from 'vitest';
import { cancellation, invoice, invoiceView, payment, refund } from '../../../page/made-up-invoice-view.ts';
import { drawn, lookUp, openScene, type SceneWindow } from '../../../test/scene.ts';

/**
 * The second argument goes to openScene as it is, for example to hold a request from the very
 * start or to set the clock.
 */
const open = (scene: string, held: Parameters<typeof openScene>[1] = {}) => openScene(`invoicing/money/${scene}`, held);
const dialog = (scene: SceneWindow, name: string) => scene.getByRole('dialog', { name });
/**
 * The text includes that of all elements inside the focused one, so a focused container is
 * recognised by the invoice number within it.
 */
const focused = (scene: SceneWindow) => scene.evaluate(() => document.activeElement?.textContent);
/**
 * The scenes and the expected calls share this id of the made-up invoice.
 */
const { id: ID } = invoice();

test('P and Enter take the whole balance once, even if they are held down', async () => {
  const scene = await open('Owing');
  await scene.hold('takePatientPayment');
  await scene.getByText('Balance due').waitFor();
  expect(await focused(scene)).toContain('R1-007');
  // Pressing down again without a release sends repeated keydown events, as a held key does. The
  // repeats must neither open a second dialog nor type the letter into the amount.
  for (let times = 0; times < 4; times++) await scene.keyboard.down('p');
  await scene.keyboard.up('p');
  // The dialog starts with the whole balance: 350 − 100 = 250.
  expect(await scene.getByLabel('Amount to take').inputValue()).toBe('250');
  for (let times = 0; times < 4; times++) await scene.keyboard.down('Enter');
  await scene.keyboard.up('Enter');
  // The payment is still unanswered here, so Esc must not close the dialog and hide its result.
  await scene.keyboard.press('Escape');
  expect(await dialog(scene, 'Take payment').count()).toBe(1);

  // The reload after the payment stays unanswered. What the page shows next can therefore come
  // only from the state in the payment's own answer.
  await scene.hold('getPatientInvoice');
  // 100 + 250 covers the total of 350, so this state has a balance of 0.
  const { state } = invoiceView(invoice(), [payment(1, 100), payment(2, 250)]);
  await scene.answer('takePatientPayment', { patientPaymentId: 'payment', state });
  // Four Enter events led to a single request, with ₹250 sent as 25,000 paise.
  expect(await scene.calls('takePatientPayment')).toEqual([[ID, 'cash', 25_000]]);
  expect(await dialog(scene, 'Take payment').count()).toBe(0);
  await scene.getByRole('status').getByText('Payment taken. Balance due ₹0.').waitFor();

  // The balance is already known to be 0, although the invoice hasn't been reloaded yet.
  await scene.keyboard.press('p');
  // With nothing left to pay, P opens no dialog, and the focus is back in the invoice.
  expect([await dialog(scene, 'Take payment').count(), await focused(scene)]).toEqual([0, expect.stringContaining('R1-007')]);
  expect(await scene.calls('statusChanged')).toHaveLength(1);
  // A failed reload shows its message, and Esc still leads back.
  await scene.refuse('getPatientInvoice', 'NOT_LOGGED_IN');
  await scene.getByText('That login has ended. Start again.').waitFor();
  await scene.keyboard.press('Escape');
  expect(await scene.calls('back')).toHaveLength(1);
});

test('a payment is announced once, and not again when another dialog opens and closes', async () => {
  const scene = await open('Owing');
  await scene.hold('takePatientPayment');
  await scene.getByRole('button', { name: 'Take payment (P)' }).click();
  await scene.getByLabel('Amount to take').fill('100');
  await scene.keyboard.press('Enter');
  // 350 − 100 − 100 leaves the ₹150 of the announcement.
  const { state } = invoiceView(invoice(), [payment(1, 100), payment(2, 100)]);
  await scene.answer('takePatientPayment', { patientPaymentId: 'payment', state });
  const said = scene.getByRole('status').getByText('Payment taken. Balance due ₹150.');
  await said.waitFor();
  await lookUp(scene);
  await scene.keyboard.press('p');
  await dialog(scene, 'Take payment').waitFor();
  await scene.keyboard.press('Escape');
  // The second dialog was closed without a payment. The earlier announcement must be gone by then,
  // or a screen reader could read it out again.
  expect([await dialog(scene, 'Take payment').count(), await said.count()]).toEqual([0, 0]);
});

test('holding Enter on the button opens the dialog, but takes no payment', async () => {
  const scene = await open('Owing');
  await scene.getByRole('button', { name: 'Take payment (P)' }).focus();
  // The first Enter presses the button and opens the dialog. The repeats then arrive in the
  // dialog, where they must not confirm the payment.
  for (let times = 0; times < 5; times++) await scene.keyboard.down('Enter');
  await scene.keyboard.up('Enter');
  expect([await dialog(scene, 'Take payment').count(), await scene.calls('takePatientPayment')]).toEqual([1, []]);
});

test('a missing or too high amount is not sent, and an amount stays typed after an error', async () => {
  const scene = await open('Owing');
  await scene.getByRole('button', { name: 'Take payment (P)' }).click();
  const [take, amount] = [dialog(scene, 'Take payment'), scene.getByLabel('Amount to take')];
  const confirm = take.getByRole('button', { name: 'Take payment' });
  // Empty, zero and three decimals all count as no valid amount, because a rupee has only 100
  // paise.
  for (const none of ['', '0', '1.234']) {
    await amount.fill(none);
    await scene.keyboard.press('Enter');
    await take.getByText('Enter the amount in rupees above zero, such as 350 or 420.50.').waitFor();
  }
  // One paisa above the balance of ₹250 is already too much. This message appears before Enter is
  // pressed.
  await amount.fill('250.01');
  await take.getByText('More than the balance due of ₹250. Lower the amount.').waitFor();
  await scene.keyboard.press('Enter');
  expect([await confirm.isDisabled(), await scene.calls('takePatientPayment')]).toEqual([true, []]);

  await scene.hold('takePatientPayment');
  // The symbol, the space and the comma are dropped when the amount is read, so this is ₹100.50,
  // or 10,050 paise.
  await amount.fill('₹ 1,00.50');
  await take.getByLabel('Pay by').selectOption('UPI');
  expect(await take.getByLabel('Pay by').locator('option').allInnerTexts()).toEqual(['UPI', 'Cash']);
  // The description of unsaved input reaches the caller after a render, so the test polls for it.
  await expect.poll(async () => (await scene.calls('typed')).at(-1)).toEqual(['The payment typed']);
  await scene.keyboard.press('Enter');
  // A second confirmation while the first request is unanswered must not send another one.
  await confirm.press('Enter');
  await scene.refuse('takePatientPayment', 'PATIENT_PAYMENT_EXCEEDS_BALANCE');
  await take.getByText('That is more than the balance due. Lower the amount.').waitFor();
  // After the refusal the text stays exactly as typed, and only one request was sent.
  expect([await amount.inputValue(), await scene.calls('takePatientPayment')]).toEqual(['₹ 1,00.50', [[ID, 'upi', 10_050]]]);
  await scene.keyboard.press('Escape');
  // Closing the dialog withdraws the description of unsaved input by reporting null.
  expect([await take.count(), (await scene.calls('typed')).at(-1)]).toEqual([0, [null]]);
  // A typed payment counts as unsaved input, but is never reported to the shell as a draft. Only
  // refunds and cancellations are.
  expect(await scene.calls('reportDraft')).not.toContainEqual([true]);
});

test('typing replaces an amount that is more than the balance due, once Enter was pressed', async () => {
  const scene = await open('Owing');
  await scene.getByRole('button', { name: 'Take payment (P)' }).click();
  const amount = scene.getByLabel('Amount to take');
  await lookUp(scene);
  await scene.keyboard.type('500');
  await scene.keyboard.press('Enter');
  // Pressing Enter on the refused amount selects it again. Without that, the new digits would be
  // added to the old ones and give 50090.
  await scene.keyboard.type('90');
  expect(await amount.inputValue()).toBe('90');
});

test('without a cash drawer, a warning is shown before cash is taken', async () => {
  const scene = await open('WithoutDrawer');
  await scene.getByRole('button', { name: 'Take payment (P)' }).click();
  const words = scene.getByText('This computer has no cash drawer. This cash will not be in any cash count.');
  await words.waitFor();
  await scene.getByLabel('Pay by').selectOption('UPI');
  // The warning concerns cash alone, so it disappears once another way to pay is chosen.
  expect(await words.count()).toBe(0);
});

test('a refund that is due needs a reason and may not exceed the limit of the user', async () => {
  const scene = await open('RefundDue');
  await scene.getByRole('button', { name: 'Refund ₹350' }).click();
  const [refund, amount] = [dialog(scene, 'Refund'), scene.getByLabel('Amount to refund')];
  expect(await amount.inputValue()).toBe('350');
  // This warning depends on the ₹350 that is due, and not on the user's limit. It is absent at
  // exactly 350.
  const forGood = refund.getByText('This is more than the refund due.');
  expect(await forGood.count()).toBe(0);
  // One paisa above the limit of ₹500 blocks the refund. It also exceeds the refund due, so both
  // messages appear.
  await amount.fill('500.01');
  await refund.getByText('An admin can refund this. Your limit is ₹500.').waitFor();
  await forGood.waitFor();
  expect(await refund.getByRole('button', { name: 'Refund' }).isDisabled()).toBe(true);
  // The limit itself is allowed, even though ₹500 is more than the ₹350 due.
  await amount.fill('500');
  expect(await refund.getByRole('button', { name: 'Refund' }).isDisabled()).toBe(false);

  await amount.fill('340');
  // A reason of spaces only is treated as missing.
  await refund.getByLabel('Reason').fill('  ');
  await scene.keyboard.press('Enter');
  await refund.getByText('Give the reason for the refund.').waitFor();
  // Changed amounts and a blank reason don't yet make a draft for the shell.
  expect(await scene.calls('reportDraft')).not.toContainEqual([true]);
  await refund.getByLabel('Refund by').selectOption('UPI');
  await refund.getByLabel('Reason').fill(' Paid twice ');
  await expect.poll(async () => (await scene.calls('typed')).at(-1)).toEqual(['The refund typed']);
  await expect.poll(async () => (await scene.calls('reportDraft')).at(-1)).toEqual([true]);
  await scene.keyboard.press('Enter');
  await refund.waitFor({ state: 'detached' });
  // ₹340 is sent as 34,000 paise, and the spaces around the reason are removed.
  expect(await scene.calls('givePatientRefund')).toEqual([[ID, 'upi', 34_000, 'Paid twice']]);
  await scene.getByText('Refund ₹340 · UPI · Paid twice').waitFor();
  // Saving closes the dialog, which also ends the draft.
  expect((await scene.calls('reportDraft')).at(-1)).toEqual([false]);
});

test('a payment or refund that was already recorded at another computer is not recorded twice', async () => {
  const paidTwice = [payment(1, 350), payment(2, 350, 'upi')];
  const scene = await open('RefundDue');
  await scene.getByRole('button', { name: 'Refund ₹350' }).click();
  await scene.getByLabel('Reason').fill('Paid twice');
  // Enter first reads the invoice again and saves only if its money is unchanged. Holding that
  // read lets the test change the invoice in between.
  await scene.hold('getPatientInvoice');
  await scene.keyboard.press('Enter');
  // 700 paid less 350 refunded equals the total of 350, so no refund is due any more.
  const refunded = invoiceView(invoice(), [...paidTwice, refund(3, 350, 'Paid twice')]);
  await scene.answer('getPatientInvoice', refunded);
  const said = 'The money on this invoice changed, so nothing was saved. Now: ';
  await scene.getByText(`${said}Paid.`).waitFor();
  // With nothing left to give back, the amount is emptied, and no refund was sent.
  expect([await scene.getByLabel('Amount to refund').inputValue(), await scene.calls('givePatientRefund')]).toEqual(['', []]);

  const owing = await open('Owing', { clockAt: '2026-11-08T06:30:00Z' });
  await owing.getByRole('button', { name: 'Take payment (P)' }).waitFor();
  await owing.keyboard.press('p');
  await owing.hold('getPatientInvoice');
  await owing.keyboard.press('Enter');
  // 350 − 100 − 150 leaves ₹100, which differs from the ₹250 the dialog was opened with.
  const paidInPart = invoiceView(invoice(), [payment(1, 100), payment(2, 150)]);
  await owing.answer('getPatientInvoice', paidInPart);
  // A second press right after the first was meant for the old amount, so it is ignored.
  const reads = (await owing.calls('getPatientInvoice')).length;
  await owing.keyboard.press('Enter');
  await owing.getByText(`${said}₹100 due.`).waitFor();
  expect((await owing.calls('getPatientInvoice')).length).toBe(reads);
  // The dialog now offers the new balance, and paying it needs a fresh confirmation.
  expect([await owing.getByLabel('Amount to take').inputValue(), await owing.calls('takePatientPayment')]).toEqual(['100', []]);
});

test('a voluntary refund that was already given at another computer is not given twice', async () => {
  const scene = await open('Paid');
  await scene.getByRole('button', { name: 'More actions' }).click();
  await scene.getByRole('menuitem', { name: 'Refund' }).click();
  await scene.getByLabel('Amount to refund').fill('100');
  await scene.getByLabel('Reason').fill('Kind to a neighbour');
  await scene.hold('getPatientInvoice');
  await scene.keyboard.press('Enter');
  // The fresh read already contains the same refund of ₹100, so sending this one would give the
  // money back twice.
  await scene.answer('getPatientInvoice', invoiceView(invoice(), [payment(1, 350), refund(2, 100, 'Kind to a neighbour')]));
  await scene.getByText('The money on this invoice changed, so nothing was saved.').waitFor();
  expect(await scene.calls('givePatientRefund')).toEqual([]);
});

test('a payment above the shown balance is accepted if the balance has risen in the meantime', async () => {
  const scene = await open('Owing');
  await scene.getByRole('button', { name: 'Take payment (P)' }).waitFor();
  await scene.keyboard.press('p');
  await scene.hold('getPatientInvoice');
  // The opened dialog has its amount selected, so typing replaces 250 with 350, which is above the
  // balance shown.
  await scene.keyboard.type('350');
  // Without any payment the whole ₹350 is due, so the typed amount is no longer too high.
  const risen = invoiceView(invoice());
  await scene.answer('getPatientInvoice', risen);
  const take = dialog(scene, 'Take payment');
  await take.getByText('The money on this invoice changed').waitFor();
  expect(await take.getByText('Lower the amount.').count()).toBe(0);
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  // The page behind the dialog has sent the same request.
  await scene.answer('getPatientInvoice', risen, 1);
  // The amount typed before the change is kept, and the payment goes out once as 35,000 paise.
  expect(await scene.calls('takePatientPayment')).toEqual([[ID, 'cash', 35_000]]);
});

test('a reload while a dialog is open does not change its amount or balance', async () => {
  const scene = await open('Owing');
  await scene.getByRole('button', { name: 'Take payment (P)' }).waitFor();
  // The order matters: the sync asks for a reload before the dialog opens, and the answer arrives
  // while it is open.
  await scene.hold('getPatientInvoice');
  await scene.finishSync();
  await scene.keyboard.press('p');
  const paidElsewhere = invoiceView(invoice(), [payment(1, 100), payment(2, 150)]);
  await scene.answer('getPatientInvoice', paidElsewhere);
  // The dialog copied the balance of ₹250 when it opened, so the late answer doesn't alter an
  // amount the user may be about to confirm.
  expect(await scene.getByLabel('Amount to take').inputValue()).toBe('250');
  await scene.keyboard.press('Enter');
  await scene.answer('getPatientInvoice', paidElsewhere);
  await scene.getByText('The money on this invoice changed, so nothing was saved.').waitFor();
  // Only the check after Enter brings in the new balance: 350 − 100 − 150 = 100.
  expect([await scene.getByLabel('Amount to take').inputValue(), await scene.calls('takePatientPayment')]).toEqual(['100', []]);
});

test('the invoice is reloaded after a sync and when it is shown again, but not while a dialog is open', async () => {
  const scene = await open('Owing');
  const reads = async () => (await scene.calls('getPatientInvoice')).length;
  await scene.getByRole('button', { name: 'Take payment (P)' }).waitFor();
  // Later counts are relative to this one, so the test doesn't depend on how many reads the
  // opening needs.
  const before = await reads();
  await scene.finishSync();
  await expect.poll(reads).toBe(before + 1);
  await scene.keyboard.press('p');
  await scene.finishSync();
  await dialog(scene, 'Take payment').waitFor();
  // The sync during the dialog adds no read. Closing the dialog then makes up for it with one.
  expect(await reads()).toBe(before + 1);
  await scene.keyboard.press('Escape');
  await expect.poll(reads).toBe(before + 2);
  const main = scene.locator('main');
  // Hiding the main element stands for leaving the screen, and showing it again must cause one
  // more read.
  await main.evaluate(async main => {
    main.style.display = 'none';
    // The browser reports the change two frames later.
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame);
  });
  await drawn(scene);
  await main.evaluate(main => {
    main.style.display = '';
  });
  await expect.poll(reads).toBe(before + 3);
});

// The note about the client's statement belongs only to the scene in which a client pays.
test.each([
  ['Paid', 0],
  ['ClientPays', 1],
])('whoever cancels an invoice learns if a client reads the reason: %s', async (name, count) => {
  const scene = await open(name);
  await scene.getByRole('button', { name: 'More actions' }).click();
  await scene.getByRole('menuitem', { name: 'Cancel invoice' }).click();
  expect(await scene.getByText('Printed on the client’s statement').count()).toBe(count);
});

test('cancelling asks for a reason, then for a PIN, and returns to the reason after an error', async () => {
  const scene = await open('Paid');
  await scene.getByRole('button', { name: 'More actions' }).click();
  await scene.getByRole('menuitem', { name: 'Cancel invoice' }).click();
  const reason = scene.getByLabel('Why is it cancelled?');
  await scene.keyboard.press('Enter');
  await scene.getByText('Give the reason for cancelling.').waitFor();
  await reason.fill(' The patient left ');
  await scene.keyboard.press('Enter');
  const proof = dialog(scene, 'Cancel invoice R1-081126-1000-007');
  await proof.getByText('Enter your password or PIN to cancel this invoice.').waitFor();
  // Esc at the PIN step goes back one step to the reason, which still has its outer spaces. It
  // doesn't leave the invoice.
  await scene.keyboard.press('Escape');
  expect(await reason.inputValue()).toBe(' The patient left ');

  // Both requests are held, so that the time during the cancellation can be examined.
  await scene.hold('cancelPatientInvoice', 'getPatientInvoice');
  await scene.keyboard.press('Enter');
  await scene.keyboard.type('1234');
  await scene.keyboard.press('Enter');
  await scene.getByText('Cancelling…').waitFor();
  // The dialog is hidden while the request runs, and the page shows the progress instead.
  expect(await scene.getByRole('dialog').count()).toBe(0);
  // Opening another dialog now would hide the result of the cancellation.
  await scene.getByRole('button', { name: 'More actions' }).click();
  await scene.getByRole('menuitem', { name: 'Refund' }).click();
  // The cancellation is still the current step, and begin ignores a new step until that one has
  // ended.
  expect(await scene.getByRole('dialog').count()).toBe(0);
  await scene.refuse('cancelPatientInvoice', 'ALREADY_CANCELLED');
  await scene.getByText('This invoice is already cancelled.').waitFor();
  // The refusal brings the form back with the reason as typed, and the progress text is gone.
  expect([await reason.inputValue(), await scene.getByText('Cancelling…').count()]).toEqual([' The patient left ', 0]);

  // A second try needs the PIN again.
  await scene.keyboard.press('Enter');
  await scene.keyboard.type('1234');
  await scene.keyboard.press('Enter');
  const { state } = invoiceView(invoice(), [payment(1, 350), cancellation(2, 'The patient left')]);
  await scene.answer('cancelPatientInvoice', { cancellationId: 'cancellation', state });
  // A cancelled invoice owes nothing, so the ₹350 already paid becomes a refund due.
  await scene.getByRole('button', { name: 'Refund ₹350' }).waitFor();
  // One call was refused and one succeeded, both with the reason trimmed.
  expect(await scene.calls('cancelPatientInvoice')).toEqual([
    [ID, 'The patient left'],
    [ID, 'The patient left'],
  ]);
  await scene.keyboard.press('Escape');
  // Only this last Esc left the invoice. The earlier one was used by the PIN step.
  expect(await scene.calls('back')).toHaveLength(1);
});

test.each([
  ['Paid', 0],
  ['PaidWithResults', 1],
])('%s: the question about a cancellation says if results would be lost', async (address, times) => {
  const scene = await open(address);
  await scene.getByRole('button', { name: 'More actions' }).click();
  await scene.getByRole('menuitem', { name: 'Cancel invoice' }).click();
  await scene.getByText('Nothing will be owed on it.').waitFor();
  // The warning about results must appear only if the invoice has some.
  expect(await scene.getByText('Its results don’t move to a new invoice.').count()).toBe(times);
});

test('the shortcut P does nothing in a checkbox, in an open menu or with Ctrl', async () => {
  const scene = await open('Owing');
  await scene.getByRole('checkbox', { name: 'Without letterhead' }).focus();
  // P is ignored here because the focused checkbox is an input element.
  await scene.keyboard.press('p');
  await scene.getByRole('button', { name: 'Invoice', exact: true }).click();
  await scene.keyboard.press('p');
  // This Esc closes the menu and must not also leave the invoice, so the next check expects no
  // call to go back.
  await scene.keyboard.press('Escape');
  expect([await scene.getByRole('dialog').count(), await scene.calls('back')]).toEqual([0, []]);
  await scene.keyboard.press('Control+p');
  expect(await scene.getByRole('dialog').count()).toBe(0);
  // Shift is allowed, so a capital P also opens the payment dialog.
  await scene.keyboard.press('Shift+P');
  await dialog(scene, 'Take payment').waitFor();
});

test('an invoice can not be printed if its patient is not on this computer', async () => {
  const scene = await open('Unheld');
  await scene.getByText('A patient not on this computer').waitFor();
  // The exact name is needed because Playwright otherwise also accepts names that merely contain
  // the word. The button is missing since documents require the patient's data.
  expect(await scene.getByRole('button', { name: 'Invoice', exact: true }).count()).toBe(0);
});

test('an invoice that is not on this computer shows a message, and Esc goes back', async () => {
  // The first read is held from the start, before the page can show an invoice.
  const scene = await open('Owing', { held: ['getPatientInvoice'] });
  await scene.refuse('getPatientInvoice', 'PATIENT_INVOICE_NOT_FOUND', 1);
  await scene.getByText('This invoice is not on this computer. If it is new, wait for it to sync, then try again.').waitFor();
  // The error view handles Esc itself, as there are no invoice controls to do it.
  await scene.keyboard.press('Escape');
  expect(await scene.calls('back')).toHaveLength(1);
});

test('the money column has the same actions and shortcuts as the money page', async () => {
  const scene = await open('ColumnOwing');
  const column = scene.getByRole('region', { name: 'Money on invoice R1-081126-1000-007' });
  // The column names the amount on its button, where the page says "Take payment".
  await column.getByRole('button', { name: 'Take ₹250' }).click();
  await scene.keyboard.press('Enter');
  // The new payment appears in the column's own history once it is saved.
  await column.getByText('Payment ₹250 · Cash').waitFor();
  expect(await scene.getByRole('list', { name: 'Invoice keys' }).count()).toBe(0);
  await scene.keyboard.press('Escape');
  expect(await scene.calls('back')).toHaveLength(1);
  await column.getByRole('button', { name: 'Send invoice' }).click();
  await scene.getByRole('menuitem', { name: 'As PDF' }).click();
  await scene.getByText('Saved the invoice.').waitFor();
});

test('the focus stays in the invoice after printing has ended', async () => {
  // This scene shows the invoice column beside the laboratory work, so it is opened without the
  // money prefix.
  const scene = await openScene('laboratory/work-item/Desk');
  await scene.hold('printPatientInvoice');
  await scene.getByRole('button', { name: 'Print invoice' }).press('Enter');
  // Printing disables the controls, including the button just pressed, which makes the browser
  // drop its focus.
  expect(await scene.getByLabel('Without letterhead').isDisabled()).toBe(true);
  await scene.refuse('printPatientInvoice', 'SERVER_ERROR');
  // The focus must land on the invoice region even though printing failed. It may move a moment
  // after the answer, so the test polls.
  await expect.poll(() => scene.evaluate(() => document.activeElement?.ariaLabel)).toMatch(/^Money on invoice/);
});
