import type { PatientState } from '@orvane/domain';
import type { MoneyRecord, StoredPatientInvoice } from './records.ts';

export interface ListQuery {
  search?: string | undefined;
  limit: number;
}

export interface PatientInvoiceListQuery extends ListQuery {
  /** Keeps only invoices with a balance due. */
  dueOnly?: boolean | undefined;
}

export interface PatientWithLastVisit extends PatientState {
  /** The latest day of the patient's invoices held here that are not cancelled. */
  lastVisitDay: string | null;
}

/** The patients held on this computer; the only records that change in place. */
export interface PatientStore {
  findById(id: string): PatientState | null;
  /** Inserts the patient or replaces the one held; who may change what is the caller's to check. */
  save(patient: PatientState): void;
  /** In the order this computer first stored them. */
  list(query: ListQuery): PatientWithLastVisit[];
}

/** Invoices and their money records, add-only. */
export interface PatientInvoiceStore {
  savePatientInvoice(patientInvoice: StoredPatientInvoice): void;
  findPatientInvoice(id: string): StoredPatientInvoice | null;
  addPatientInvoiceEvent(record: MoneyRecord): void;
  /** By the text of `occurredAt`, then in the order kept. */
  events(patientInvoiceId: string): MoneyRecord[];
  /** Newest first. */
  list(query: PatientInvoiceListQuery): StoredPatientInvoice[];
}

/** Numbers the invoices of one invoice code within a lab business day. */
export interface PatientInvoiceCounter {
  /** Gives each sequence once; a run that fails gives its number back. */
  next(code: string, labBusinessDay: string): number;
}
