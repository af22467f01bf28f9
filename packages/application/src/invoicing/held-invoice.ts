import { DomainError, type PatientInvoiceMoneyState } from '@orvane/domain';
import type { MoneyRecord, PatientInvoiceStore, StoredPatientInvoice, UseCaseContext } from '../store/index.ts';
import { stateOf } from './money-state.ts';

export interface HeldPatientInvoice {
  patientInvoice: StoredPatientInvoice;
  events: MoneyRecord[];
  state: PatientInvoiceMoneyState;
}

/** Loads an invoice of this lab with its money records and its current balance. */
export function loadPatientInvoice(
  patientInvoices: PatientInvoiceStore,
  ctx: Pick<UseCaseContext, 'labId'>,
  patientInvoiceId: string,
): HeldPatientInvoice {
  const patientInvoice = patientInvoices.findPatientInvoice(patientInvoiceId);
  if (patientInvoice?.labId !== ctx.labId) {
    throw new DomainError('PATIENT_INVOICE_NOT_FOUND', 'No such invoice on this computer.');
  }
  const events = patientInvoices.events(patientInvoiceId);
  return { patientInvoice, events, state: stateOf(patientInvoice, events) };
}
