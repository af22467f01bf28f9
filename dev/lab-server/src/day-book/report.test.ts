/*
 * Checks that what is owed at the end of a month depends on the records that count by then, not on
 * when the report is read. The test fills March, closes it, records changes in April and asks for
 * both months: March must give the same figures as before, and April must include the changes.
 */
import { expect, test } from 'vitest';
import { draftOf } from '../../../../packages/application/test/lab.ts';
import { CATEGORIES, CHANNELS, CHITRA, CLIENTS, TESTS, VENDORS } from '../../../../packages/application/test/small-lab.ts';
import { openBookLab } from '../../test/book-lab.ts';
import { daysOf } from './months.ts';
import { dayBook } from './report.ts';

test('a month shows what clients owed and vendors were owed at its end, whatever happened since', async () => {
  const lab = openBookLab();
  const ctx = lab.as(CHITRA);
  const patientId = await lab.register();
  const forHospital = { clientId: CLIENTS.hospital, patientInvoiceChannelId: CHANNELS.hospitals };
  // Syncs at each call, so the same month can be asked for again after more has been recorded.
  const owed = (month: string) => {
    lab.sync();
    const { clientsOwedPaise, vendorsOwedPaise } = dayBook(lab.books(), daysOf(month)).apart;
    return [clientsOwedPaise, vendorsOwedPaise];
  };
  const bill = async () => (await lab.place(draftOf(patientId, [TESTS.urine], forHospital))).patientInvoiceId;
  const clientPays = (amountPaise: number, paidOn: string) => {
    const id = lab.ids.next();
    const payment = { id, clientId: CLIENTS.hospital, amountPaise, modeCode: 'bank', paidOn, note: null };
    lab.write('ClientPaymentRecorded', payment, id);
  };
  const wrongOpening = lab.ids.next();
  const opening = { id: wrongOpening, clientId: CLIENTS.hospital, amountPaise: 700, asOf: '2025-03-01', note: null };
  const charge = { vendorId: VENDORS.plumber, labBusinessDay: '2025-03-10', amountPaise: 9000, note: null };

  await bill();
  const cancelledLater = await bill();
  clientPays(2000, '2025-03-10');
  lab.write('ClientOpeningBalanceSet', opening, wrongOpening);
  await lab.office.recordVendorInvoice(ctx, charge);
  expect(owed('2025-03')).toEqual([2 * 16_340 - 2000 + 700, 9000]);

  lab.clock.set('2025-04-02T10:00:00+05:30');
  lab.closeMonth('2025-03');
  // March is closed by now, so this cancellation lowers the client's debt from April on and leaves
  // March's 16,340 in place.
  await lab.cancel.execute(ctx, { patientInvoiceId: cancelledLater, reason: 'Never collected' });
  clientPays(1500, '2025-04-02');
  lab.write('ClientOpeningBalanceVoided', { openingId: wrongOpening, reason: 'Paid long ago', labBusinessDay: '2025-04-02' });
  const paid = { kind: 'expense', labBusinessDay: '2025-04-02', amountPaise: 4000, payee: 'Plumber', modeCode: 'bank' } as const;
  const toVendor = { ...paid, categoryId: CATEGORIES.vendors, vendorId: VENDORS.plumber, drawer: false, note: null };
  await lab.office.recordEntry(ctx, toVendor);
  expect(owed('2025-03')).toEqual([2 * 16_340 - 2000 + 700, 9000]);
  // One bill of 16,340 is left, less the payments of 2000 and 1500, and the voided 700 is gone.
  // The plumber is still owed 9000 - 4000.
  expect(owed('2025-04')).toEqual([16_340 - 3500, 5000]);
  lab.close();
});
