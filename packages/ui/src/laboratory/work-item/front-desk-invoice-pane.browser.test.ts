/*
 * Tests the front desk's view of an invoice in a real page, mostly with the keyboard. Each test
 * opens a scene, acts on it, and then checks what is visible or which requests `scene.calls` has
 * recorded. With `hold`, `answer` and `refuse`, a test decides when a request ends, so it can act
 * while the request is still running. `lookUp` comes before keys that must count, because the
 * dialogs ignore some keys pressed too soon after a change.
 */
import { expect, test } from 'vitest';
import { COUNTER_SETUP } from '../../../page/made-up-counter.ts';
import { invoiceView } from '../../../page/made-up-invoice-view.ts';
import { at, dayPage, invoiceLine, lineTest } from '../../../page/made-up-invoices.ts';
import { lookUp, openScene } from '../../../test/scene.ts';

test('a user who may only view invoices collects samples in a dialog, and sees no error about payments', async () => {
  const scene = await openScene('laboratory/work-item/DeskToCollect');
  const open = scene.getByRole('button', { name: 'Mark CBC collected' });
  await open.click();
  const dialog = scene.getByRole('dialog', { name: 'Collect samples' });
  await dialog.getByText('1 test to collect').waitFor();
  await scene.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
  // Esc collected nothing, so the focus must not be sent to the list.
  expect(await scene.calls('to the list')).toEqual([]);
  await open.click();
  await dialog.getByText('1 test to collect').waitFor();
  await scene.keyboard.press('c');
  await dialog.waitFor({ state: 'detached' });
  expect(await scene.getByRole('status').innerText()).toBe('1 test collected.');
  // The pane must not even request the invoicing setup for this user, since a refused request
  // would show up as an alert.
  expect([await scene.calls('invoicingSetup'), await scene.getByRole('alert').count()]).toEqual([[], 0]);
  // After the next sync, the button that opened the dialog no longer exists. So the focus moves to the list.
  await scene.finishSync();
  await expect.poll(() => scene.calls('to the list')).toEqual([[]]);
});

test('after a sample was rejected in the dialog, Esc and Enter record none of the missing samples', async () => {
  const scene = await openScene('laboratory/work-item/DeskToCollect');
  await scene.getByRole('button', { name: 'Mark CBC collected' }).click();
  await scene.getByRole('button', { name: 'Reject LFT' }).click();
  // Esc closes the dialog. If the focus then returned to the button that opened it, the next Enter
  // would open the dialog again and the last one could record the samples. That is why two more
  // Enters follow.
  for (const key of ['Enter', 'Escape', 'Enter', 'Enter']) {
    // Without this pause, a key could be ignored for coming too early, and the test would pass
    // without proving anything.
    await lookUp(scene);
    await scene.keyboard.press(key);
  }
  await lookUp(scene);
  expect([await scene.calls('reject'), await scene.calls('collect')]).toEqual([[['7 LFT in-progress', 'Haemolysed']], []]);
});

test('the dialog for collecting samples stays open while its request runs, so that a refusal is seen', async () => {
  const scene = await openScene('laboratory/work-item/DeskToCollect');
  await scene.getByRole('button', { name: 'Mark CBC collected' }).click();
  const dialog = scene.getByRole('dialog', { name: 'Collect samples' });
  await dialog.getByText('1 test to collect').waitFor();
  await scene.hold('collect');
  await scene.keyboard.press('c');
  // Pressed while the request is still held. If this closed the dialog, the alert awaited inside
  // it below would never appear.
  await scene.keyboard.press('Escape');
  await scene.refuse('collect', 'FORBIDDEN');
  await dialog.getByRole('alert').waitFor();
  await lookUp(scene);
  // Once the request has ended, Esc closes the dialog again.
  await scene.keyboard.press('Escape');
  await dialog.waitFor({ state: 'detached' });
});

test('Enter does not record a sample that was added to the dialog only a moment ago', async () => {
  const scene = await openScene('front-desk/invoices/Day', { clockAt: at('12:30') });
  await scene.getByRole('list', { name: 'Invoices' }).getByRole('button', { name: 'R1-005 Devi' }).click();
  await scene.getByRole('button', { name: 'Mark URE collected' }).click();
  const dialog = scene.getByRole('dialog', { name: 'Collect samples' });
  await dialog.getByText('2 tests to collect').waitFor();
  // Held before the sync, so that the list with the third test arrives exactly when the test
  // answers it.
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  const tests = ['URE', 'CBC', 'FBS'].map(code => lineTest(code));
  await scene.answer('workInvoiceList', dayPage([invoiceLine(5, { tests })]));
  await dialog.getByText('3 tests to collect').waitFor();
  // There is no `lookUp` before this Enter, so it comes right after the dialog has changed from 2
  // tests to 3 and must be ignored.
  await scene.keyboard.press('Enter');
  expect(await scene.calls('collect')).toEqual([]);
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  await scene.keyboard.press('Enter');
  // One call in total: the early Enter wasn't kept and sent later.
  await expect.poll(() => scene.calls('collect')).toHaveLength(1);
});

test('“Mark URE collected” only records the urine', async () => {
  const scene = await openScene('front-desk/invoices/Day', { clockAt: at('12:30') });
  await scene.getByRole('list', { name: 'Invoices' }).getByRole('button', { name: 'R1-005 Devi' }).click();
  await scene.getByRole('button', { name: 'Mark URE collected' }).click();
  const dialog = scene.getByRole('dialog', { name: 'Collect samples' });
  await dialog.getByText('2 tests to collect').waitFor();
  await lookUp(scene);
  await scene.keyboard.press('Enter');
  // The dialog lists 2 tests, but the request contains just the one whose button was clicked.
  await expect.poll(() => scene.calls('collect')).toEqual([[['5 URE waiting'], expect.any(String), expect.any(String)]]);
});

test('the dialog for collecting samples closes when the invoice is cancelled on another computer', async () => {
  const scene = await openScene('front-desk/invoices/Day', { clockAt: at('12:30') });
  const row = scene.getByRole('list', { name: 'Invoices' }).getByRole('button', { name: 'R1-005 Devi' });
  await row.click();
  await scene.getByRole('button', { name: 'Mark URE collected' }).click();
  const dialog = scene.getByRole('dialog', { name: 'Collect samples' });
  await dialog.getByText('2 tests to collect').waitFor();
  await scene.hold('workInvoiceList');
  await scene.finishSync();
  // A second invoice that isn't cancelled, so the new list doesn't consist of the cancelled one
  // alone.
  const other = invoiceLine(4, { tests: [lineTest('CBC')] });
  await scene.answer('workInvoiceList', dayPage([invoiceLine(5, { tests: [lineTest('URE')], cancelled: true }), other]));
  await dialog.waitFor({ state: 'detached' });
  // The cancelled invoice stays open in the pane. Only the dialog goes away.
  await scene.getByRole('region', { name: 'Patient and invoice' }).getByText('Cancelled').waitFor();
  // The focus must land in the list, not get lost with the dialog. It may move a moment after the
  // dialog has gone, hence the polling.
  await expect.poll(() => scene.getByRole('list', { name: 'Invoices' }).locator(':focus').count()).toBe(1);
});

test('a payment requested while the invoice loads opens afterwards, and ignores an amount typed too early', async () => {
  const scene = await openScene('front-desk/invoices/Day', { held: ['invoicingSetup'], asShipped: true });
  const row = (name: string) => scene.getByRole('list', { name: 'Invoices' }).getByRole('button', { name });
  const payment = scene.getByRole('dialog', { name: 'Take payment' });
  // The setup is still held here, so the key can't open the dialog yet. The request has to be
  // remembered until the answer arrives.
  await row('R1-005 Devi').press('p');
  await scene.answer('invoicingSetup', COUNTER_SETUP);
  await payment.waitFor();
  await scene.keyboard.press('Escape');

  await scene.hold('getPatientInvoice');
  await row('R1-005 Devi').press('ArrowDown');
  // "p" asks for the payment, and "10" is typed before there is a field for it.
  await scene.keyboard.type('p10');
  await scene.answer('getPatientInvoice', invoiceView());
  await payment.waitFor();
  // This digit comes just after the dialog has opened, and is ignored too. The amount stays at the
  // 350 that the dialog offers, not 2, 10 or 102.
  await scene.keyboard.type('2');
  expect(await scene.getByLabel('Amount to take').inputValue()).toBe('350');
});

test('a payment requested at the very moment when the invoice has loaded opens', async () => {
  const scene = await openScene('front-desk/invoices/Day', { asShipped: true });
  const money = scene.getByRole('region', { name: /^Money on invoice/ });
  await money.waitFor();
  await scene.hold('getPatientInvoice');
  await scene.getByRole('list', { name: 'Invoices' }).getByRole('button', { name: 'R1-005 Devi' }).press('ArrowDown');
  // The payments of the previous invoice must be gone first. Otherwise the observer below could
  // find the old section and press the key too early.
  await money.waitFor({ state: 'detached' });
  await scene.evaluate(() => {
    // A mutation observer reacts to the change before the browser draws it.
    const watch = new MutationObserver(() => {
      // Other changes to the page also call the observer. It waits for the section, then
      // disconnects so that the key is pressed just once.
      if (!document.querySelector('section[aria-label^="Money on invoice"]')) return;
      watch.disconnect();
      // Sent from the focused element and bubbling, so that it reaches the handlers of outer
      // elements as a real key press would.
      document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key: 'p', bubbles: true, cancelable: true }));
    });
    watch.observe(document.body, { childList: true, subtree: true });
  });
  // Answered only after the observer is in place, or the moment would be missed.
  await scene.answer('getPatientInvoice', invoiceView());
  await scene.getByRole('dialog', { name: 'Take payment' }).waitFor();
});

test('a saved invoice says when its report is ready', async () => {
  const scene = await openScene('front-desk/invoices/Day');
  await scene.getByRole('list', { name: 'Invoices' }).getByRole('button', { name: 'R1-004 Muhammed' }).click();
  await scene.getByText('Report ready by today, 1:15 pm').waitFor();
});

test('the front desk sees that a paid test was not done, until the money is refunded', async () => {
  const scene = await openScene('laboratory/work-item/DeskNotDone');
  const notDone = scene.getByText('Not done, but billed: URE');
  await notDone.waitFor();
  // The refund is made through the bridge and not with the pane's buttons, so a sync has to follow
  // before the notice goes away.
  await scene.evaluate(() => window.madeUp?.bridge.api.givePatientRefund('', 'cash', 40_000, 'Not done'));
  await scene.finishSync();
  await notDone.waitFor({ state: 'detached' });
});

test('the report replaces the invoice at the front desk, and Esc returns to the invoice', async () => {
  const scene = await openScene('laboratory/work-item/Desk');
  await scene.getByRole('button', { name: 'Print report' }).click();
  await scene.getByRole('heading', { name: 'Report of R1-007 · Patient 7' }).waitFor();
  await scene.keyboard.press('Escape');
  await scene.getByRole('table', { name: 'Tests on this invoice' }).waitFor();
  await scene.getByRole('button', { name: /^Take ₹350/ }).waitFor();
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  // Exactly one call for two Escs: the first closed the report, and only the second left the
  // invoice.
  expect(await scene.calls('to the list')).toEqual([[]]);
});

test('without the invoicing setup, an invoice says why payments can’t be taken, and still shows its totals', async () => {
  const scene = await openScene('laboratory/work-item/Desk', { held: ['invoicingSetup'] });
  await scene.answer('invoicingSetup', null);
  await scene.answer('invoicingSetup', null);
  await scene.getByText('This computer has no invoicing setup yet. Wait for it to sync, then try again.').waitFor();
  await scene.getByRole('complementary', { name: 'Money on this invoice' }).getByText('Balance due').waitFor();
});

test('leaving a report that is being printed first asks whether it was printed', async () => {
  // `printReport` is held, so that Esc can be pressed before it is known whether the print has
  // opened.
  const scene = await openScene('laboratory/work-item/DeskReady', { held: ['printReport'] });
  await scene.getByRole('button', { name: 'Print report' }).click();
  await scene.getByRole('button', { name: 'P Print report' }).click();
  await scene.keyboard.press('Escape');
  // The question appears with this answer. The earlier Esc must not skip it, so the user is told
  // that going back again leaves without saving.
  await scene.answer('printReport', { outcome: 'opened', opened: { confirmId: 'print' } });
  await scene.getByText('The answer to “Did it print?” is not saved. Go back again to leave without it.').waitFor();
  const question = scene.getByRole('dialog', { name: 'Did it print?' });
  await question.waitFor();
  await lookUp(scene);
  // The second attempt to leave goes through, although the question wasn't answered.
  await scene.getByRole('button', { name: /^Back to/ }).click();
  await question.waitFor({ state: 'detached' });
});
