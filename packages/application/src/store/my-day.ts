export interface OwnDay {
  staffId: string;
  labBusinessDay: string;
}

export interface OwnSince {
  staffId: string;
  /** Only records since this UTC time are counted. */
  since: string;
}

/**
 * The queries for a summary of a user's own work, such as the payments that the user received. Only the records on this computer
 * are read.
 */
export interface MyDayReads {
  patientInvoicesPlaced(query: OwnDay): { count: number; owedPaise: number; owedPatientInvoices: number };
  /** Payments minus refunds for each payment mode, sorted by mode code. */
  moneyTaken(query: OwnDay): { modeCode: string; paise: number }[];
  /** Lists when the user gave reports to patients, and for which invoices, in the order stored. */
  patientInvoiceHandoversSince(query: OwnSince): { patientInvoiceId: string; occurredAt: string }[];
  /** The tests that the user submitted, including those that were released at once because they needed no approval. */
  submissionsSince(query: OwnSince): { labTestId: string; occurredAt: string }[];
}
