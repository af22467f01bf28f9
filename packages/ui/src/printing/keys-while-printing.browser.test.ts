/*
 * Checks on several screens that keys and clicks made around a print dialog don't reach the page
 * by mistake. The first test holds each print request and types before its response, then checks
 * that typing works again after a refusal. The second controls the clock to test the moment just
 * after the dialog has closed.
 */
import type { Bridge } from '@orvane/requests';
import { UNSEEN_MS } from '@orvane/ui-kit';
import { expect, test } from 'vitest';
import { focusElsewhere, lookUp, openScene } from '../../test/scene.ts';

/**
 * The clicks are made in order, and the last one starts the request. Names must match exactly,
 * including the "P" in "P Print report".
 */
const PRINTS: [request: keyof Bridge, scene: string, clicks: string[]][] = [
  ['printPatientInvoice', 'invoicing/money/Owing', ['Invoice', 'Print invoice']],
  ['printReport', 'laboratory/report-panel/Whole', ['P Print report']],
  ['printTable', 'finance/frame/InItsFrame', ['Print']],
  ['printSampleReport', 'laboratory/letterhead/Letterhead', ['Print a sample']],
];

test.each(PRINTS)('%s: keys pressed before its response are ignored, also in a text box', async (request, address, clicks) => {
  const scene = await openScene(address);
  await scene.hold(request);
  for (const name of clicks) {
    // A name can belong to a button or a menu item, so either role is accepted. Both locators
    // always exist; the check below only satisfies the types.
    const [button, item] = (['button', 'menuitem'] as const).map(role => scene.getByRole(role, { name, exact: true }));
    if (button && item) await button.or(item).first().click();
  }
  await focusElsewhere(scene);
  const box = scene.getByLabel('Elsewhere');
  const notice = scene.getByText('Your last keys or clicks may not have been used.');
  // The user expects that the print dialog is open already.
  await scene.keyboard.press('Enter');
  // An ignored Enter alone shows no notice. Only the lost text does.
  expect(await notice.count()).toBe(0);
  await scene.keyboard.type('98');
  expect([await box.inputValue(), await notice.count()]).toEqual(['', 1]);

  await scene.refuse(request, 'PRINT_FAILED');
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  await scene.keyboard.type('98');
  expect([await box.inputValue(), await notice.count()]).toEqual(['98', 0]);
});

test('after the print dialog has closed, a second click at the same place and a second Enter press nothing on the page', async () => {
  const scene = await openScene('finance/frame/InItsFrame', { clockAt: '2026-11-08T06:30:00Z' });
  const notice = scene.getByText('Your last keys or clicks may not have been used.');
  const button = scene.getByRole('button', { name: 'Print', exact: true }).first();
  const { x = 0, y = 0 } = (await button.boundingBox()) ?? {};
  const printAndCancel = async () => {
    await scene.hold('printTable');
    await scene.mouse.click(x + 9, y + 9);
    await scene.clock.runFor(2000);
    // Stands for the window getting the focus back when the print dialog closes.
    await scene.evaluate(() => window.dispatchEvent(new FocusEvent('focus')));
    await scene.answer('printTable', { outcome: 'cancelled' });
    // After 350 ms, a press is still early enough to be taken for a leftover of the dialog.
    await scene.clock.runFor(350);
  };
  await printAndCancel();
  await button.press('Enter');
  expect([(await scene.calls('printTable')).length, await notice.count()]).toEqual([1, 0]);
  await scene.mouse.click(x + 9, y + 9);
  expect([(await scene.calls('printTable')).length, await notice.count()]).toEqual([1, 1]);
  await scene.clock.runFor(UNSEEN_MS);
  await scene.keyboard.press('Escape');

  await printAndCancel();
  // The user has moved the mouse from the dialog's button to the next control.
  await scene.mouse.move(x + 99, y + 99);
  await scene.mouse.click(x + 9, y + 9);
  // Three calls: one from each `printAndCancel`, and one from this click, which counts because the
  // mouse was moved in between.
  expect([(await scene.calls('printTable')).length, await notice.count()]).toEqual([3, 0]);
});
