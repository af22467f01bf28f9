/*
 * Opens prepared scenes of the report view in a browser and checks what its side column says about
 * given reports, owed money and corrections. Where a test holds `getPatientInvoice`, the call
 * stays open until the test answers or refuses it. That lets the test compare the column before
 * and after the invoice's records arrive.
 */
import { expect, test } from 'vitest';
import { invoiceView } from '../../../page/made-up-invoice-view.ts';
import { openScene } from '../../../test/scene.ts';

test('the report view lists when and how the report was given, and why it was revised', async () => {
  const scene = await openScene('laboratory/work-item/Report');
  const given = scene.getByRole('region', { name: 'Given' }).getByRole('listitem');
  // `allInnerTexts` doesn't wait. Without this line it could read an empty list while the records
  // are still loading.
  await given.first().waitFor();
  expect((await given.allInnerTexts()).map(text => text.replaceAll('\n', ' | '))).toEqual([
    'Printed · 8 Nov 2026, 11:01 am · 2 tests | Meera Nair',
    'WhatsApp to •••• 2345 · 8 Nov 2026, 11:03 am · 1 test | Meera Nair | Given with money owed: Pays tomorrow',
    'Saved as PDF · 8 Nov 2026, 11:04 am · 2 tests | Meera Nair',
  ]);
  expect(await scene.getByRole('region', { name: 'Revised' }).innerText()).toContain('Typed under the wrong patient');
  const table = scene.getByRole('table', { name: 'Tests' });
  expect(await table.getByRole('button').count()).toBe(0);
});

test('whoever gives reports sees which printed copies are out of date, also if other tests were given since', async () => {
  const scene = await openScene('laboratory/work-item/RevisedUngiven');
  const given = scene.getByRole('region', { name: 'Given' });
  await given.getByText('WhatsApp to •••• 2345').waitFor();
  // The warning depends on the line's `copiesOutdatedSince` and not on the list, so a later
  // WhatsApp report doesn't remove it.
  await given.getByText('Any copy printed before 11:10 am shows the old values.').waitFor();
});

test('the button for a payment doesn’t move when a billed test turns out not to be done', async () => {
  const scene = await openScene('laboratory/work-item/ReportWithNotDone', { held: ['getPatientInvoice'] });
  const pay = scene.getByRole('region', { name: 'Still owed' }).getByRole('button');
  const before = await pay.boundingBox();
  await scene.answer('getPatientInvoice', invoiceView(), 1);
  // The warning can appear only once the records are read. Measuring before that would compare two
  // equal layouts and prove nothing.
  await scene.getByText('Not done, but billed: URIC').waitFor();
  expect(await pay.boundingBox()).toEqual(before);
});

test('the list of given reports is read again after a sync', async () => {
  const scene = await openScene('laboratory/work-item/Report', { held: ['getPatientInvoice'] });
  await scene.answer('getPatientInvoice', invoiceView(), 1);
  await scene.getByRole('region', { name: 'Given' }).getByText('Not given yet.').waitFor();
  // Counts the calls so far, so that the check below is about the one extra read and not about how
  // many the scene needed to open.
  const asked = (await scene.calls('getPatientInvoice')).length;
  await scene.finishSync();
  expect(await scene.calls('getPatientInvoice')).toHaveLength(asked + 1);
});

test('if the hand-overs can’t be read, a report that was given is not shown as “Not given yet”', async () => {
  const scene = await openScene('laboratory/work-item/Report', { held: ['getPatientInvoice'] });
  const given = scene.getByRole('region', { name: 'Given' });
  await given.getByText('Reading…').waitFor();
  // The scene's invoice was already given, so a failed read must show the problem instead of
  // claiming that nothing was given.
  await scene.refuse('getPatientInvoice', 'FORBIDDEN', 1);
  expect(await given.getByRole('alert').innerText()).toBe('That did not work. Try again.');
  expect(await given.getByText('Not given yet.').count()).toBe(0);
  await scene.answer('getPatientInvoice', invoiceView());
  expect(await given.getByText('Not given yet.').count()).toBe(0);
});
