import type { PatientState } from '@orvane/domain';
import type { MoneyRecord, StoredPatientInvoice } from './records.ts';

export interface ListQuery {
  search?: string | undefined;
  limit: number;
}

export interface PatientListQuery extends ListQuery {
  /**
   * If true, names that contain all typed words in any order are found too. They come after the names that contain the query as
   * typed.
   */
  inAnyOrder?: boolean | undefined;
  /**
   * Up to this many further matches follow at the end of a search result. They tell the caller whom a list with `limit` rows
   * leaves out.
   */
  extra?: number | undefined;
}

export interface PatientInvoiceListQuery extends ListQuery {
  /** Leaves out invoices on which the patient owes nothing. */
  dueOnly?: boolean | undefined;
  /** With `dueOnly`, invoices with a refund due to the patient are found too. */
  withRefundsDue?: boolean | undefined;
}

export interface PatientWithLastVisit extends PatientState {
  /** The date of the patient's latest invoice that is or was on this computer. Cancelled invoices don't count. */
  lastVisitDay: string | null;
  /** Whether the patient may have had a later visit that this computer doesn't know of. */
  mayHaveNewerVisits: boolean;
}

/** The patients on this computer. Unlike other records, patients are changed in place. */
export interface PatientStore {
  findById(id: string): PatientState | null;
  /** Inserts or replaces a patient. Callers must check permissions first. */
  save(patient: PatientState): void;
  /** Returns patients in the order in which this computer first stored them. */
  list(query: PatientListQuery): PatientWithLastVisit[];
}

/**
 * Stores invoices, and the records of their payments, refunds, cancellations and discount decisions. Its methods only add records
 * and never change them.
 */
export interface PatientInvoiceStore {
  savePatientInvoice(patientInvoice: StoredPatientInvoice): void;
  findPatientInvoice(id: string): StoredPatientInvoice | null;
  addPatientInvoiceEvent(record: MoneyRecord): void;
  /**
   * The money records of an invoice, sorted by the text in `occurredAt`, then in the order stored. This may differ from the order
   * in time, because the texts can have different UTC offsets.
   */
  events(patientInvoiceId: string): MoneyRecord[];
  /** Invoices that match the query, newest first. */
  list(query: PatientInvoiceListQuery): StoredPatientInvoice[];
}

/**
 * Creates the numbers of new invoices. Each front-desk computer has its own invoice code, such as "R1", and numbers its invoices
 * from 1 every day.
 */
export interface PatientInvoiceCounter {
  /** Returns the number for a new invoice. The number is used up only if the transaction succeeds. */
  next(code: string, labBusinessDay: string): number;
}
