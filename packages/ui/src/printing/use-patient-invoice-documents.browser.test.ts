/*
 * Takes an invoice through the three ways in its menu: printing, saving as PDF and sending on
 * WhatsApp. The tests choose an item, settle the requests they hold with a chosen outcome, and
 * check the message on the page and the calls made. Printing in the PDF viewer and sending by chat
 * need a second request, which must go out only after the user has confirmed.
 */
import { expect, test } from 'vitest';
import { invoice, invoiceView } from '../../page/made-up-invoice-view.ts';
import { lookUp, openScene, type SceneWindow } from '../../test/scene.ts';

const { id: ID } = invoice();
const WAYS = ['Print invoice', 'Save invoice as PDF', 'Send invoice on WhatsApp'] as const;

const open = () => openScene('invoicing/money/Owing');
/**
 * Without `exact`, the name would also match any button that merely contains the word "invoice".
 */
const menu = (scene: SceneWindow) => scene.getByRole('button', { name: 'Invoice', exact: true });

async function choose(scene: SceneWindow, way: (typeof WAYS)[number]) {
  await menu(scene).click();
  await scene.getByRole('menuitem', { name: way }).click();
}

test('an invoice opened in the PDF viewer counts as printed only once the user confirms it', async () => {
  const scene = await open();
  await scene.hold('printPatientInvoice', 'confirmPrinted');
  await choose(scene, 'Print invoice');
  await menu(scene).click();
  expect(await scene.getByRole('menuitem').evaluateAll(items => items.every(item => item.matches(':disabled')))).toBe(true);
  await scene.keyboard.press('Escape');
  await scene.answer('printPatientInvoice', { outcome: 'opened', opened: { confirmId: 'first' } });
  const question = scene.getByRole('dialog', { name: 'Did it print?' });
  await question.getByText('Invoice R1-081126-1000-007 opened in the computer’s PDF viewer.').waitFor();
  // While the question is open, the menu and the letterhead checkbox are gone, so no other print
  // can be started from here.
  expect([await menu(scene).count(), await scene.getByLabel('Without letterhead').count()]).toEqual([0, 0]);
  // "P" is a shortcut of the page, but here it only answers the question with "No".
  await lookUp(scene);
  await scene.keyboard.press('p');
  await scene.getByText('Not printed. The invoice itself is saved.').waitFor();
  // The key closed the question without recording a print, and didn't open "Take payment", which P
  // does at the end of this test.
  expect([await scene.calls('confirmPrinted'), await scene.getByRole('dialog').count()]).toEqual([[], 0]);

  await choose(scene, 'Print invoice');
  expect(await scene.getByText('Not printed. The invoice itself is saved.').count()).toBe(0);
  await scene.answer('printPatientInvoice', { outcome: 'opened', opened: { confirmId: 'second' } });
  // Y counts without `lookUp`, since users who expect the question may press it at once. The
  // second Y is dropped because the first is still being recorded.
  await scene.keyboard.press('y');
  await scene.keyboard.press('y');
  await scene.refuse('confirmPrinted', 'NOTHING_TO_CONFIRM');
  await question.getByText('That can no longer be confirmed, so nothing was recorded. Print it again.').waitFor();
  await lookUp(scene);
  await scene.keyboard.press('y');
  await scene.answer('confirmPrinted', undefined);
  await scene.getByText('Printed the invoice.').waitFor();
  // Three presses of Y make two calls: the refused one and the retry, both with the id of the
  // second print. The first print was answered with "No" and is never confirmed.
  expect(await scene.calls('confirmPrinted')).toEqual([[{ confirmId: 'second' }], [{ confirmId: 'second' }]]);

  // The question has disappeared, and the page's shortcut keys work again.
  await scene.keyboard.press('p');
  await scene.getByRole('dialog', { name: 'Take payment' }).waitFor();
});

test('after printing or saving an invoice, a message says whether it worked', async () => {
  const scene = await open();
  // One `hold` also covers later calls: printing is first answered and then refused below.
  await scene.hold('printPatientInvoice', 'savePatientInvoice');
  await choose(scene, 'Print invoice');
  await scene.answer('printPatientInvoice', { outcome: 'cancelled' });
  await scene.getByText('Printing was cancelled. The invoice itself is saved.').waitFor();
  await choose(scene, 'Save invoice as PDF');
  await scene.answer('savePatientInvoice', { saved: false });
  await scene.getByText('No PDF was saved. The invoice itself is saved.').waitFor();
  await choose(scene, 'Print invoice');
  await scene.refuse('printPatientInvoice', 'PRINT_FAILED');
  await scene
    .getByText(
      'The invoice could not be printed or opened. Choose Invoice › Save invoice as PDF and print the file. The invoice itself is saved.',
    )
    .waitFor();
  await choose(scene, 'Save invoice as PDF');
  await scene.answer('savePatientInvoice', { saved: true });
  await scene.getByText('Saved the invoice.').waitFor();
  // The successful save has also removed the message about the failed print.
  expect(await scene.getByRole('alert').count()).toBe(0);
});

test('an invoice sent by chat is recorded only once the user confirms that it was sent', async () => {
  const scene = await open();
  await choose(scene, 'Send invoice on WhatsApp');
  await scene.keyboard.press('Escape');
  // Esc closes only the dialog. It must not reach the page as well, where it would leave the
  // invoice.
  expect([await scene.calls('back'), await scene.getByRole('dialog').count()]).toEqual([[], 0]);
  await choose(scene, 'Send invoice on WhatsApp');
  await scene.keyboard.press('Enter');
  // A click needs no `lookUp`, because only an early Enter is filtered. `exact` keeps "Not sent"
  // from matching.
  await scene.getByRole('button', { name: 'Sent', exact: true }).click();
  await scene.getByText('Recorded the invoice as sent on WhatsApp.').waitFor();
  expect(await scene.log()).toEqual(
    expect.arrayContaining([
      `sendPatientInvoice("${ID}", "919847012345")`,
      'confirmSent({"confirmId":"chat","phone":"919847012345"})',
    ]),
  );
});

test('if the patient’s number is corrected while the question is open, the invoice goes to the new one', async () => {
  const scene = await open();
  await choose(scene, 'Send invoice on WhatsApp');
  await scene.hold('getPatientInvoice');
  // After a sync the page reads the invoice again, and the held request returns the corrected
  // number. Nothing was typed in the box, so it follows: "98470 99999" becomes 919847099999.
  await scene.finishSync();
  await scene.answer('getPatientInvoice', invoiceView(invoice(), [], { patient: { name: 'Asha Pillai', phone: '98470 99999' } }));
  const number = scene.getByRole('textbox', { name: 'WhatsApp number' });
  await expect.poll(() => number.inputValue()).toBe('919847099999');
  await number.press('Enter');
  expect(await scene.calls('sendPatientInvoice')).toEqual([[ID, '919847099999']]);
});
