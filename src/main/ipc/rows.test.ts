// What single requests do beyond handing their payload on.
import { afterAll, beforeAll, expect, it } from 'vitest';
import { demoId } from '../../../dev/lab-server/src/demo/index.ts';
import type { Bridge } from '../../shared/index.ts';
import { openBackEnd, type TestBackEnd } from './test/back-end.ts';

let backEnd: TestBackEnd;
let api: Bridge;
beforeAll(async () => {
  backEnd = await openBackEnd();
  api = backEnd.api;
  await backEnd.activate();
});
afterAll(() => backEnd.close());

const clientId = demoId('client', 'Vembanad Nursing Home');

it('offers every payment mode to who enters the office’s money, and at the counter only those taken there', async () => {
  const codes = (modes: { code: string }[] | undefined) => modes?.map(({ code }) => code);
  await backEnd.login('meera');
  const atCounter = await api.invoicingSetup();
  expect([codes(atCounter?.paymentModes), atCounter?.officePaymentModes]).toEqual([['cash', 'upi', 'card'], undefined]);

  await backEnd.login('suresh');
  const inOffice = await api.invoicingSetup();
  expect(codes(inOffice?.paymentModes)).toEqual(['cash', 'upi', 'card']);
  expect(codes(inOffice?.officePaymentModes)).toEqual(['cash', 'upi', 'card', 'bank', 'cheque']);
});

it('says of a payment that the server has already that it has it', async () => {
  await backEnd.login('anjali');
  backEnd.server.traffic.refuseNext('POST /invoicing/clients/:clientId/payments', 409, 'PATIENT_PAYMENT_ID_TAKEN');
  const payment = { amountPaise: 500_000, modeCode: 'bank', paidOn: '2026-11-10', note: null };
  await expect(api.recordClientPayment(clientId, payment)).rejects.toThrow(/^PATIENT_PAYMENT_ID_TAKEN$/);
});
