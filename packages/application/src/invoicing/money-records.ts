import type { PatientPaymentTaken } from '@orvane/contracts';
import { changeEntry, type Making, type PatientPaymentRecord, recordChange, type UnitOfWorkTx } from '../store/index.ts';

export { changeEntry as invoicingEntry };

/** What a money record says beside its payload. */
export function moneyRecordBase({ ctx, now }: Making, id: string) {
  return { id, staffId: ctx.actorId, labComputerId: ctx.labComputerId, occurredAt: now.toISOString() };
}

/** Keeps a payment whose amount and mode have been checked. */
export function keepPatientPayment(tx: UnitOfWorkTx, making: Making, payload: PatientPaymentTaken): PatientPaymentRecord {
  const id = making.ids.next();
  return recordChange(tx.changes, making, { type: 'PatientPaymentTaken', id, payload }, read => {
    const payment: PatientPaymentRecord = { ...moneyRecordBase(making, id), type: 'PatientPaymentTaken', ...read };
    tx.patientInvoices.addPatientInvoiceEvent(payment);
    return payment;
  });
}
