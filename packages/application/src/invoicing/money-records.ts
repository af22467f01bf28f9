import type { PatientPaymentTaken } from '@orvane/contracts';
import { calendarDate, isCash } from '@orvane/domain';
import {
  type CounterContext,
  changeEntry,
  type Making,
  type PatientPaymentRecord,
  recordChange,
  type UnitOfWorkTx,
} from '../store/index.ts';
import { drawerTime } from './drawer-time.ts';

export { changeEntry as invoicingEntry };

/** The fields of a money record that aren't in its payload. */
export function moneyRecordBase({ ctx, now }: Making, id: string) {
  return { id, staffId: ctx.actorId, labComputerId: ctx.labComputerId, occurredAt: now.toISOString() };
}

type MoneyMaking = Making & { ctx: CounterContext };

/**
 * The time and the lab's date to record for a payment or refund. Cash uses the drawer's time, which is always after the last
 * count.
 */
export function moneyMaking(tx: UnitOfWorkTx, making: MoneyMaking, modeCode: string) {
  const now = isCash(modeCode) ? drawerTime(tx, making.ctx, making.now) : making.now;
  return { making: { ...making, now }, labBusinessDay: calendarDate(now, making.ctx.timeZone) };
}

/** Stores a payment whose amount and mode are already checked. */
export function keepPatientPayment(
  tx: UnitOfWorkTx,
  asked: MoneyMaking,
  { patientInvoiceId, amountPaise, modeCode }: Omit<PatientPaymentTaken, 'labBusinessDay'>,
): PatientPaymentRecord {
  const { making, labBusinessDay } = moneyMaking(tx, asked, modeCode);
  const id = making.ids.next();
  const payload = { patientInvoiceId, amountPaise, modeCode, labBusinessDay };
  return recordChange(tx.changes, making, { type: 'PatientPaymentTaken', id, payload }, read => {
    const payment: PatientPaymentRecord = { ...moneyRecordBase(making, id), type: 'PatientPaymentTaken', ...read };
    tx.patientInvoices.addPatientInvoiceEvent(payment);
    return payment;
  });
}
