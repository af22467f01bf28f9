/*
 * Starts one lab server with demo data, acts as a single administrator and saves billing settings,
 * checking what the server answers. All tests share that server and administrator, so a row saved
 * by one test is still there for the next. This works because each test edits lists or values that
 * the others leave alone.
 */
import { randomUUID } from 'node:crypto';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type Administrator, openDesk } from '../../test/administrator.ts';
import { demoId, demoSetup } from '../demo/index.ts';
import { type LabServer, startLabServer } from '../index.ts';
import { listsForComputers } from '../snapshots.ts';

let server: LabServer;
let anjali: Administrator;
beforeAll(async () => {
  server = await startLabServer({ file: null, setup: demoSetup });
  anjali = await (await openDesk(server, 'Counter', 'R1')).as('anjali');
});
afterAll(() => server.close());

test('a saved row replaces its earlier version, and a new row is added at the end', async () => {
  const walkIn = demoId('channel', 'walk-in');
  const channel = { name: 'At the counter', serviceChargePaise: 500, hidden: false };
  const { patientInvoiceChannels } = await anjali.savePatientInvoiceChannel(walkIn, channel);
  expect(patientInvoiceChannels[0]).toEqual({ id: walkIn, ...channel, builtIn: true });

  const doctor = demoId('doctor', 'Dr Biju Aruvikkara');
  await anjali.savePatientInvoiceDoctor(doctor, { name: 'Dr Biju', hidden: false, phone: '0477 555 0101', note: 'Evenings' });
  // The second save leaves out `phone` and sends `note: null`. The server spreads the sent fields
  // over the stored row, so the missing phone survives while the null replaces 'Evenings'.
  const { patientInvoiceDoctors } = await anjali.savePatientInvoiceDoctor(doctor, { name: 'Dr Biju', hidden: true, note: null });
  expect(patientInvoiceDoctors.find(({ id }) => id === doctor)).toMatchObject({
    phone: '0477 555 0101',
    note: null,
    qualification: 'MBBS',
  });
  // The form says that the lab's computers don't store doctors' contact details.
  expect(listsForComputers(server.lab.setup).patientInvoiceDoctors).toContainEqual({ id: doctor, name: 'Dr Biju', hidden: true });

  // A new random id matches no stored row, so the server appends instead of replacing.
  const tagId = randomUUID();
  expect((await anjali.saveTag(tagId, { name: 'Camp 2', hidden: false })).tags.at(-1)).toEqual({
    id: tagId,
    name: 'Camp 2',
    hidden: false,
  });
});

test('codes are case-sensitive, and a setting that was not sent stays unchanged', async () => {
  const { paymentModes } = await anjali.savePaymentMode({ code: 'bank', name: 'Bank', hidden: true });
  // `toEqual` also fails on an extra `builtIn: false`, so this checks that payment modes carry no
  // such field.
  expect(paymentModes.find(({ code }) => code === 'bank')).toEqual({
    code: 'bank',
    name: 'Bank',
    hidden: true,
    atCounter: false,
  });
  // Codes are compared strictly, so 'Camp' doesn't match the stored 'camp' and becomes a fifth
  // reason after the existing four.
  const { patientInvoiceDiscountReasons } = await anjali.savePatientInvoiceDiscountReason({
    code: 'Camp',
    name: 'Big camp',
    hidden: false,
  });
  expect(patientInvoiceDiscountReasons.map(({ code }) => code)).toEqual(['senior', 'staff', 'doctor', 'camp', 'Camp']);
});

test('the tax rate can be set, and each computer gets its own invoice code', async () => {
  expect(await anjali.setTaxRate(1800)).toMatchObject({ taxRateBp: 1800, invoiceCode: 'R1' });
  const { revision } = await anjali.getInvoicingSetup();
  expect(revision).toBe(server.lab.log.revisionOf('invoicing'));
});

test('the kind of a category cannot be changed, and nothing of a built-in one', async () => {
  // The stored category is an expense, and its stored kind wins over the 'income' sent here.
  const tea = { id: demoId('expense', 'tea'), kind: 'income', name: 'Tea', retired: false } as const;
  expect(await anjali.saveCategory(tea)).toEqual({ ...tea, kind: 'expense', key: null });
  // This category has a stored `key`, so the save is refused before anything is written.
  const vendors = { ...tea, id: demoId('expense', 'vendors') };
  await expect(anjali.saveCategory(vendors)).rejects.toMatchObject({ code: 'BUILT_IN' });
});
