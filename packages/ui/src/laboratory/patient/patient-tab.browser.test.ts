/*
 * Drives the patient's tab in a real browser, through prepared scenes whose calls can be held,
 * answered or refused by hand. Holding a call keeps a reading pending, so that the state in
 * between can be checked before the answer arrives.
 */
import { expect, test } from 'vitest';
import { idOf } from '../../../page/made-up-lab.ts';
import { historyPage } from '../../../page/made-up-visits.ts';
import { openScene } from '../../../test/scene.ts';

test('older visits load ten at a time, once for each press, and opened visits stay open', async () => {
  const scene = await openScene('laboratory/patient/Visits');
  await scene.getByRole('button', { name: 'Show R1-099 values' }).click();
  const values = scene.getByRole('row', { name: 'R1-099 visit details' });
  expect(await values.innerText()).toBe('CBC high 1 g/dL High · normal 1 g/dL\nHIST No released values');
  await scene.hold('patientRecord');
  const older = scene.getByRole('button', { name: 'Show older (15 more)' });
  await older.click();
  // While older visits are being read the button is disabled, so a second press can't ask for the
  // same page again.
  expect(await older.isDisabled()).toBe(true);
  await scene.answer('patientRecord', historyPage(25, 10));
  await scene.getByText('25 visits · 20 shown').waitFor();
  await scene.getByRole('button', { name: 'Show older (5 more)' }).click();
  // A new visit has moved the older ones down by one, so this page repeats a visit that is already shown.
  await scene.answer('patientRecord', historyPage(25, 19, { olderOnServer: true }));
  // The 20 shown and the 6 from offset 19 overlap by one, which leaves 25. The wording follows the
  // newest page's `olderOnServer`.
  await scene.getByText('25 visits on this computer · 25 shown').waitFor();
  expect([await values.count(), await scene.getByRole('button', { name: /^Show older/ }).count()]).toEqual([1, 0]);
  // The second request starts at 20, the number of visits shown, although its answer begins at 19.
  expect((await scene.calls('patientRecord')).slice(-2).map(([, offset]) => offset)).toEqual([10, 20]);
  expect((await scene.calls('history')).slice(-2)).toEqual([[20], [25]]);
  await scene.getByRole('button', { name: 'Open invoice R1-100' }).click();
  expect(await scene.calls('opened')).toEqual([[idOf(1100)]]);
});

test('the full date of a visit in an earlier year fits into the table in the smallest window', async () => {
  const scene = await openScene('front-desk/patients/Desk', { viewport: { width: 1024, height: 768 } });
  const day = scene.getByRole('cell', { name: '22 Nov 2025' }).first();
  await day.waitFor();
  // Content wider than its cell would make `scrollWidth` exceed `clientWidth`.
  expect(await day.evaluate(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)).toBe(false);
});

test('after an edit the patient is read again, and a refusal replaces everything shown', async () => {
  const scene = await openScene('laboratory/patient/EarlierReports');
  await scene.getByRole('button', { name: 'Show R1-099 values' }).click();
  await scene.getByRole('button', { name: 'Print or send report' }).click();
  expect(await scene.calls('report')).toEqual([[idOf(1099)]]);
  // Held before the edit, so that the reading which saving sets off waits for the refusal below.
  await scene.hold('patientHistory');
  await scene.getByRole('button', { name: 'Edit patient' }).click();
  await scene.getByLabel('Phone').fill('1');
  await scene.keyboard.press('Enter');
  await scene.refuse('patientHistory', 'PATIENT_INVOICE_NOT_FOUND');
  await scene.getByText('This invoice is no longer on this computer.').waitFor();
  // The problem notice is returned in place of the whole tab, so no table is left. The save is
  // still reported once, without arguments, because that doesn't wait for the new reading.
  expect([await scene.getByRole('table').count(), await scene.calls('saved')]).toEqual([0, [[]]]);
});
