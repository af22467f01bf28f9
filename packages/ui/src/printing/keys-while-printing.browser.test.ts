import type { Bridge } from '@orvane/requests';
import { expect, test } from 'vitest';
import { lookUp, openScene, typeElsewhere } from '../../test/scene.ts';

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
    const [button, item] = (['button', 'menuitem'] as const).map(role => scene.getByRole(role, { name, exact: true }));
    if (button && item) await button.or(item).first().click();
  }
  await typeElsewhere(scene);
  const box = scene.getByLabel('Elsewhere');
  const notice = scene.getByText('Your last keys or clicks may not have been used.');
  // The user expects that the print dialog is open already.
  await scene.keyboard.press('Enter');
  expect(await notice.count()).toBe(0);
  await scene.keyboard.type('98');
  expect([await box.inputValue(), await notice.count()]).toEqual(['', 1]);

  await scene.refuse(request, 'PRINT_FAILED');
  await lookUp(scene);
  await scene.keyboard.press('Escape');
  await scene.keyboard.type('98');
  expect([await box.inputValue(), await notice.count()]).toEqual(['98', 0]);
});

test('an accidental second click or Enter, after the first one has closed the print dialog, presses nothing on the page', async () => {
  const scene = await openScene('finance/frame/InItsFrame', { clockAt: '2026-11-08T06:30:00Z' });
  await scene.hold('printTable');
  const button = scene.getByRole('button', { name: 'Print', exact: true }).first();
  await button.click();
  await scene.clock.runFor(2000);
  await scene.evaluate(() => window.dispatchEvent(new FocusEvent('focus')));
  await scene.answer('printTable', { outcome: 'cancelled' });
  await scene.clock.runFor(350);
  await button.click();
  await button.press('Enter');
  expect(await scene.calls('printTable')).toHaveLength(1);
  await scene.clock.runFor(150);
  await button.press('Enter');
  expect(await scene.calls('printTable')).toHaveLength(2);
});
