import type { PatientPaymentTaken } from '@orvane/contracts';
import { calendarDate, isCash } from '@orvane/domain';
import {
  buildOutboxEntry,
  type CounterContext,
  type Making,
  type PatientPaymentRecord,
  storeAndQueueChange,
  type UnitOfWorkTx,
} from '../store/index.ts';
import { getNewCashRecordTime } from './get-new-cash-record-time.ts';

export { buildOutboxEntry as invoicingEntry };

/** The fields of a payment, refund or cancellation that aren't in its payload. */
export function moneyRecordBase({ ctx, now }: Making, id: string) {
  return { id, staffId: ctx.actorId, labComputerId: ctx.labComputerId, occurredAt: now.toISOString() };
}

type MoneyMaking = Making & { ctx: CounterContext };

/**
 * The time and the lab's date to record for a payment or refund. For cash, the time is always after the last count of the cash
 * drawer.
 */
export function getMoneyRecordTimeAndDay(tx: UnitOfWorkTx, making: MoneyMaking, modeCode: string) {
  const now = isCash(modeCode) ? getNewCashRecordTime(tx, making.ctx, making.now) : making.now;
  return { making: { ...making, now }, labBusinessDay: calendarDate(now, making.ctx.timeZone) };
}

/** Stores a payment whose amount and mode are already checked. */
export function storeCheckedPatientPayment(
  tx: UnitOfWorkTx,
  asked: MoneyMaking,
  { patientInvoiceId, amountPaise, modeCode }: Omit<PatientPaymentTaken, 'labBusinessDay'>,
): PatientPaymentRecord {
  const { making, labBusinessDay } = getMoneyRecordTimeAndDay(tx, asked, modeCode);
  const id = making.ids.next();
  const payload = { patientInvoiceId, amountPaise, modeCode, labBusinessDay };
  return storeAndQueueChange(tx.changes, making, { type: 'PatientPaymentTaken', id, payload }, read => {
    const payment: PatientPaymentRecord = { ...moneyRecordBase(making, id), type: 'PatientPaymentTaken', ...read };
    tx.patientInvoices.addPatientInvoiceEvent(payment);
    return payment;
  });
}
