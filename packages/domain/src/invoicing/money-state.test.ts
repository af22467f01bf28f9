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
/** 1000 less 100 that waits for an approver, at 5 per cent tax. */
const waiting: InvoiceForMoneyState = {
  totals: { grossPaise: 1000, discountPaise: 100, taxPaise: 45, totalPaise: 945 },
  withoutDiscountTotalPaise: 1050,
  discountStatus: 'pending',
  clientPays: false,
};

describe('the money state of an invoice', () => {
  it.each<[string, InvoiceForMoneyState, MoneyEvent[], object]>([
    ['a waiting discount counts as due for release only', waiting, [], { balanceDuePaise: 945, balanceForReleasePaise: 1045 }],
    ['an approved one counts in neither', waiting, [decided('approved')], { balanceDuePaise: 945, balanceForReleasePaise: 945 }],
    [
      'a refused one leaves the difference due',
      waiting,
      [paid(945), decided('refused')],
      { discountStatus: 'refused', totalPaise: 1050, balanceDuePaise: 105, balanceForReleasePaise: 105, refundDuePaise: 0 },
    ],
    [
      'the last decision stands',
      waiting,
      [decided('refused'), decided('approved')],
      { discountStatus: 'approved', totalPaise: 945 },
    ],
    ['nothing is due once cancelled', waiting, [cancelled], { balanceDuePaise: 0, balanceForReleasePaise: 0, refundDuePaise: 0 }],
    [
      'a refund never adds to the balance',
      plain,
      [paid(1000), refunded(200)],
      { balanceDuePaise: 0, balanceForReleasePaise: 0, refundDuePaise: 0 },
    ],
    ['cancelling gives back what was kept', plain, [paid(1000), refunded(200), cancelled], { refundDuePaise: 800 }],
    [
      'money over the total goes back, less what of it has gone back',
      { ...waiting, withoutDiscountTotalPaise: 1050 },
      [decided('refused'), paid(1050), decided('approved'), refunded(5)],
      { balanceDuePaise: 0, refundDuePaise: 100 },
    ],
    [
      'a client-pays invoice keeps its saved total and takes no money',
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

describe('what is refused', () => {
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

  it('is nothing at the limits themselves', () => {
    checkPatientPayment(state([paid(400)]), 600);
    checkPatientRefund(state([paid(1000)]), 500, 500);
    checkPatientRefund(state([paid(1000), refunded(200), cancelled]), 800, null);
  });
});

it('never takes more than was owed nor gives back more than was paid, whatever is tried', async () => {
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
          continue; // refused, so not recorded
        }
        kept.push(event);
      }
      const state = patientInvoiceState(waiting, kept);
      expect(state.paidPaise).toBeLessThanOrEqual(waiting.withoutDiscountTotalPaise);
      expect(state.refundedPaise).toBeLessThanOrEqual(state.paidPaise);

      // Cancelled and paid back in full, the lab holds nothing of the patient's.
      const end = state.cancelled ? kept : [...kept, cancelled];
      const { refundDuePaise } = patientInvoiceState(waiting, end);
      expect(refundDuePaise).toBe(state.paidPaise - state.refundedPaise);
      if (refundDuePaise > 0) checkPatientRefund(patientInvoiceState(waiting, end), refundDuePaise, null);
    }),
  );
});
