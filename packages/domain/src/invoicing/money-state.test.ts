import * as fc from 'fast-check';
import { describe, expect, it } from 'vitest';
import { checkCancel, checkPatientPayment, checkPatientRefund } from './money-checks.ts';
import { type InvoiceForMoneyState, type MoneyEvent, patientInvoiceState } from './money-state.ts';

const paid = (amountPaise: number): MoneyEvent => ({ type: 'PatientPaymentTaken', amountPaise });
const refunded = (amountPaise: number): MoneyEvent => ({ type: 'PatientRefundGiven', amountPaise });
const cancelled: MoneyEvent = { type: 'PatientInvoiceCancelled' };
const decided = (decision: 'approved' | 'refused'): MoneyEvent => ({ type: 'PatientInvoiceDiscountDecided', decision });

const plain: InvoiceForMoneyState = {
  totals: { grossPaise: 1000, discountPaise: 0, taxPaise: 0, totalPaise: 1000 },
  withoutDiscountTotalPaise: 1000,
  discountStatus: 'none',
  clientPays: false,
};
/** An invoice of 1000 with a discount of 100 that awaits approval, at 5 per cent tax. */
const waiting: InvoiceForMoneyState = {
  totals: { grossPaise: 1000, discountPaise: 100, taxPaise: 45, totalPaise: 945 },
  withoutDiscountTotalPaise: 1050,
  discountStatus: 'pending',
  clientPays: false,
};

describe('the money state of an invoice', () => {
  it.each<[string, InvoiceForMoneyState, MoneyEvent[], object]>([
    [
      'a discount that awaits approval is added only to the balance for release',
      waiting,
      [],
      { balanceDuePaise: 945, balanceForReleasePaise: 1045 },
    ],
    [
      'an approved discount is in neither balance',
      waiting,
      [decided('approved')],
      { balanceDuePaise: 945, balanceForReleasePaise: 945 },
    ],
    [
      'a refused discount is due',
      waiting,
      [paid(945), decided('refused')],
      { discountStatus: 'refused', totalPaise: 1050, balanceDuePaise: 105, balanceForReleasePaise: 105, refundDuePaise: 0 },
    ],
    [
      'the last decision on a discount counts',
      waiting,
      [decided('refused'), decided('approved')],
      { discountStatus: 'approved', totalPaise: 945 },
    ],
    [
      'a cancelled invoice has no balance due',
      waiting,
      [cancelled],
      { balanceDuePaise: 0, balanceForReleasePaise: 0, refundDuePaise: 0 },
    ],
    [
      'a refund does not raise the balance due',
      plain,
      [paid(1000), refunded(200)],
      { balanceDuePaise: 0, balanceForReleasePaise: 0, refundDuePaise: 0 },
    ],
    [
      'cancelling makes all money due back that was not refunded yet',
      plain,
      [paid(1000), refunded(200), cancelled],
      { refundDuePaise: 800 },
    ],
    [
      'money above the total is due back, less earlier refunds',
      { ...waiting, withoutDiscountTotalPaise: 1050 },
      [decided('refused'), paid(1050), decided('approved'), refunded(5)],
      { balanceDuePaise: 0, refundDuePaise: 100 },
    ],
    [
      'a client-pays invoice keeps its saved total and ignores payments',
      { ...waiting, clientPays: true },
      [paid(10), decided('refused'), cancelled],
      {
        discountStatus: 'refused',
        totalPaise: 945,
        paidPaise: 0,
        refundedPaise: 0,
        balanceDuePaise: 0,
        balanceForReleasePaise: 0,
        refundDuePaise: 0,
        cancelled: true,
        clientPays: true,
      },
    ],
  ])('%s', (_, invoice, events, state) => expect(patientInvoiceState(invoice, events)).toMatchObject(state));
});

describe('payments, refunds and cancellations that are refused', () => {
  const state = (events: MoneyEvent[], clientPays = false) => patientInvoiceState({ ...plain, clientPays }, events);

  it.each<[string, () => void, string]>([
    ['a payment of nothing', () => checkPatientPayment(state([cancelled]), 0), 'INVALID_AMOUNT'],
    ['half a paisa', () => checkPatientPayment(state([]), 2.5), 'INVALID_AMOUNT'],
    ['a payment when cancelled', () => checkPatientPayment(state([cancelled], true), 1), 'PATIENT_INVOICE_CANCELLED'],
    ['a payment when the client pays', () => checkPatientPayment(state([], true), 1), 'CLIENT_PAYS'],
    ['a payment over the balance', () => checkPatientPayment(state([paid(400)]), 601), 'PATIENT_PAYMENT_EXCEEDS_BALANCE'],
    ['a refund when the client pays', () => checkPatientRefund(state([], true), 1, null), 'CLIENT_PAYS'],
    [
      'a refund of more than was kept',
      () => checkPatientRefund(state([paid(1000), refunded(200), cancelled]), 801, null),
      'PATIENT_REFUND_EXCEEDS_PAID',
    ],
    ['a refund over the limit', () => checkPatientRefund(state([paid(1000)]), 501, 500), 'PATIENT_REFUND_OVER_LIMIT'],
    ['any refund at a limit of 0', () => checkPatientRefund(state([paid(1000)]), 1, 0), 'PATIENT_REFUND_OVER_LIMIT'],
    ['cancelling twice', () => checkCancel(state([cancelled]), ' '), 'ALREADY_CANCELLED'],
    ['cancelling for no reason', () => checkCancel(state([]), '   '), 'REASON_REQUIRED'],
  ])('%s', (_, attempt, code) => expect(attempt).toThrow(expect.objectContaining({ code })));

  it('payments and refunds exactly at their limits are accepted', () => {
    checkPatientPayment(state([paid(400)]), 600);
    checkPatientRefund(state([paid(1000)]), 500, 500);
    checkPatientRefund(state([paid(1000), refunded(200), cancelled]), 800, null);
  });
});

it('no series of events takes more money than was owed, or refunds more than was paid', async () => {
  const amount = fc.integer({ min: 1, max: 1200 });
  const attempts = fc.array(
    fc.oneof(
      amount.map(paid),
      amount.map(refunded),
      fc.constant(cancelled),
      fc.constantFrom(decided('approved'), decided('refused')),
    ),
    { maxLength: 30 },
  );
  await fc.assert(
    fc.property(attempts, tried => {
      const kept: MoneyEvent[] = [];
      for (const event of tried) {
        const before = patientInvoiceState(waiting, kept);
        try {
          if (event.type === 'PatientPaymentTaken') checkPatientPayment(before, event.amountPaise);
          if (event.type === 'PatientRefundGiven') checkPatientRefund(before, event.amountPaise, null);
          if (event.type === 'PatientInvoiceCancelled') checkCancel(before, 'Placed twice');
        } catch {
          continue; // The check refused this event, so it isn't recorded.
        }
        kept.push(event);
      }
      const state = patientInvoiceState(waiting, kept);
      expect(state.paidPaise).toBeLessThanOrEqual(waiting.withoutDiscountTotalPaise);
      expect(state.refundedPaise).toBeLessThanOrEqual(state.paidPaise);

      // Once the invoice is cancelled and fully refunded, the lab keeps none of the patient's money.
      const end = state.cancelled ? kept : [...kept, cancelled];
      const { refundDuePaise } = patientInvoiceState(waiting, end);
      expect(refundDuePaise).toBe(state.paidPaise - state.refundedPaise);
      if (refundDuePaise > 0) checkPatientRefund(patientInvoiceState(waiting, end), refundDuePaise, null);
    }),
  );
});
