import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { draftOf, expectRefusal, openTestLab, type TestLab } from '../../test/lab.ts';
import { BINU, CHANNELS, CHITRA, CLIENTS, id, OTHER_LAB, TESTS } from '../../test/small-lab.ts';
import type { DiscountDecisionRecord } from '../store/index.ts';
import type { PatientInvoiceDraft } from './draft.ts';
import { GetPatientInvoice, ListPatientInvoices } from './reads.ts';

let lab: TestLab;
let patientId: string;

beforeEach(async () => {
  lab = openTestLab();
  patientId = await lab.register();
});
afterEach(() => lab.close());

const place = async (fields: Partial<PatientInvoiceDraft> = {}, items = [TESTS.lipids]) =>
  (await lab.place(draftOf(patientId, items, fields))).patientInvoiceId;

const paid = (amountPaise: number) => ({ patientPayments: [{ modeCode: 'cash', amountPaise }] });
const pay = (patientInvoiceId: string, amountPaise: number, modeCode = 'upi') =>
  lab.takePayment.execute(lab.as(), { patientInvoiceId, modeCode, amountPaise });
const refund = (
  patientInvoiceId: string,
  amountPaise: number,
  { modeCode = 'cash', reason = 'Test not done', by = lab.as() } = {},
) => lab.giveRefund.execute(by, { patientInvoiceId, modeCode, amountPaise, reason });
const cancel = (patientInvoiceId: string, reason = ' Placed twice ') =>
  lab.cancel.execute(lab.as(), { patientInvoiceId, reason });

/** Stores an approver's decision as if it came from the lab's server. */
function decide(patientInvoiceId: string, decision: DiscountDecisionRecord['decision'], occurredAt: string): void {
  lab.store.tx.patientInvoices.addPatientInvoiceEvent({
    id: lab.ids.next(),
    type: 'PatientInvoiceDiscountDecided',
    patientInvoiceId,
    decision,
    staffId: CHITRA,
    labComputerId: null,
    occurredAt,
    labBusinessDay: '2025-03-10',
  });
}

describe('a payment', () => {
  test('may pay the whole balance, and is stored with the lab’s date', async () => {
    const invoice = await place(paid(10_000));
    lab.clock.set('2025-03-11T00:30:00+05:30');
    const { patientPaymentId, state } = await pay(invoice, 50_000);
    expect(state).toMatchObject({ paidPaise: 60_000, balanceDuePaise: 0 });
    const payload = { patientInvoiceId: invoice, amountPaise: 50_000, modeCode: 'upi', labBusinessDay: '2025-03-11' };
    expect(lab.store.outbox.pending().at(-1)).toMatchObject({
      aggregateType: 'patient-payment',
      aggregateId: patientPaymentId,
      type: 'PatientPaymentTaken',
      payload,
    });
    expect(lab.store.tx.patientInvoices.events(invoice).at(-1)).toMatchObject({ id: patientPaymentId, ...payload });
    await expectRefusal(lab, 'PATIENT_PAYMENT_EXCEEDS_BALANCE', () => pay(invoice, 1));
  });

  test('is possible before a discount is decided, and the balance grows if the discount is refused', async () => {
    const discount = { kind: 'amount', amountPaise: 20_000, reasonCode: null, note: null } as const;
    const invoice = await place({ discount, serviceChargePaise: 5000 });
    const { state } = await pay(invoice, 45_000);
    expect(state).toMatchObject({ discountStatus: 'pending', balanceDuePaise: 0, balanceForReleasePaise: 20_000 });

    // Refused at 15:00 in the lab and approved at 16:30. As texts, the two times would sort the wrong way round.
    decide(invoice, 'refused', '2025-03-10T15:00:00.000+05:30');
    decide(invoice, 'approved', '2025-03-10T11:00:00.000Z');
    const held = () => new GetPatientInvoice(lab.store.unitOfWork).execute(lab.as(), invoice);
    expect((await held()).state).toMatchObject({ discountStatus: 'approved', balanceDuePaise: 0 });
    decide(invoice, 'refused', '2025-03-10T17:00:00.000+05:30');
    expect((await held()).state).toMatchObject({ discountStatus: 'refused', totalPaise: 65_000, balanceDuePaise: 20_000 });
  });
});

describe('a refund', () => {
  test('is limited by the amount paid, and each refund by the user’s refund limit', async () => {
    const invoice = await place(paid(60_000), [TESTS.lipids]);
    await expectRefusal(lab, 'PATIENT_REFUND_OVER_LIMIT', () => refund(invoice, 50_001));
    await refund(invoice, 30_000, { reason: '  Half done ' });
    const { state } = await refund(invoice, 30_000);
    expect(state).toMatchObject({ refundedPaise: 60_000, balanceDuePaise: 0, refundDuePaise: 0 });
    await expectRefusal(lab, 'PATIENT_REFUND_EXCEEDS_PAID', () => refund(invoice, 1));
    expect(lab.store.outbox.pending().at(-2)).toMatchObject({
      aggregateType: 'patient-refund',
      payload: { reason: 'Half done' },
    });
  });

  test('has no limit for users without one, and is refused for users who are not on the staff list', async () => {
    const invoice = await place(paid(60_000));
    for (const staffId of [BINU, id(9)]) {
      await expectRefusal(lab, 'PATIENT_REFUND_OVER_LIMIT', () => refund(invoice, 1, { by: lab.as(staffId) }));
    }
    await refund(invoice, 60_000, { by: lab.as(CHITRA) });
  });

  test('pays back a cancelled invoice, which accepts no further payment', async () => {
    const invoice = await place(paid(50_000));
    await refund(invoice, 10_000);
    lab.clock.set('2025-03-11T00:10:00+05:30');
    const { state } = await cancel(invoice);
    expect(state).toMatchObject({ cancelled: true, balanceDuePaise: 0, balanceForReleasePaise: 0, refundDuePaise: 40_000 });
    expect(lab.store.outbox.pending().at(-1)).toMatchObject({
      aggregateType: 'patient-invoice-cancellation',
      payload: { patientInvoiceId: invoice, reason: 'Placed twice', labBusinessDay: '2025-03-11' },
    });
    await expectRefusal(lab, 'PATIENT_INVOICE_CANCELLED', () => pay(invoice, 1));
    expect((await refund(invoice, 40_000)).state.refundDuePaise).toBe(0);
  });
});

describe('a refused command writes nothing', () => {
  const unreadable = 'Pasted\tfrom a sheet';

  test.each<[string, (invoice: string) => Promise<unknown>]>([
    ['PATIENT_INVOICE_NOT_FOUND', () => pay(id(9), 1)],
    ['PAYMENT_MODE_NOT_FOUND', invoice => pay(invoice, 0, 'cheque')],
    ['PAYMENT_MODE_NOT_FOUND', invoice => pay(invoice, 1, 'bank')],
    ['INVALID_AMOUNT', invoice => pay(invoice, 0)],
    ['INVALID_AMOUNT', invoice => pay(invoice, Number.NaN)],
    ['REASON_REQUIRED', () => refund(id(9), 1, { reason: ' \n' })],
    ['PAYMENT_MODE_NOT_FOUND', invoice => refund(invoice, 1, { modeCode: 'cheque' })],
    ['INVALID_AMOUNT', invoice => refund(invoice, -1)],
    ['INVALID_INPUT', invoice => refund(invoice, 1, { reason: unreadable })],
    ['INVALID_INPUT', invoice => refund(invoice, 1, { reason: 'x'.repeat(501) })],
    ['PATIENT_INVOICE_NOT_FOUND', () => cancel(id(9), '')],
    ['REASON_REQUIRED', invoice => cancel(invoice, ' ')],
    ['INVALID_INPUT', invoice => cancel(invoice, unreadable)],
  ])('%s', async (code, command) => {
    const invoice = await place(paid(100));
    await expectRefusal(lab, code, () => command(invoice));
  });

  test('on an invoice that a client pays, which can still be cancelled once', async () => {
    const client = { patientInvoiceChannelId: CHANNELS.hospitals, clientId: CLIENTS.hospital };
    const invoice = await place(client);
    await expectRefusal(lab, 'CLIENT_PAYS', () => pay(invoice, 1));
    await expectRefusal(lab, 'CLIENT_PAYS', () => refund(invoice, 1));
    await cancel(invoice);
    await expectRefusal(lab, 'ALREADY_CANCELLED', () => cancel(invoice, ''));
  });

  test('on an invoice of another lab', async () => {
    const invoice = await place();
    const elsewhere = { ...lab.as(), labId: OTHER_LAB };
    const input = { patientInvoiceId: invoice, modeCode: 'cash', amountPaise: 1 };
    await expectRefusal(lab, 'PATIENT_INVOICE_NOT_FOUND', () => lab.takePayment.execute(elsewhere, input));
  });
});

test('the list shows what each invoice owes, and can be filtered to those with a balance', async () => {
  const [owing, settled] = [await place(paid(1)), await place(paid(60_000))];
  const list = (dueOnly: boolean) => new ListPatientInvoices(lab.store.unitOfWork).execute({ dueOnly, limit: 10 });
  expect((await list(false)).map(({ patientInvoice, state }) => [patientInvoice.id, state.balanceDuePaise])).toEqual([
    [settled, 0],
    [owing, 59_999],
  ]);
  expect((await list(true)).map(({ patientInvoice }) => patientInvoice.id)).toEqual([owing]);
});
