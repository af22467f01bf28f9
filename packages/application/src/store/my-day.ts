export interface OwnDay {
  staffId: string;
  labBusinessDay: string;
}

export interface OwnSince {
  staffId: string;
  /** Only records since this UTC time are counted. */
  since: string;
}

/** The queries for a user's own figures, on the records of this computer. */
export interface MyDayReads {
  patientInvoicesPlaced(query: OwnDay): { count: number; owedPaise: number; owedPatientInvoices: number };
  /** Payments minus refunds for each payment mode, sorted by mode code. */
  moneyTaken(query: OwnDay): { modeCode: string; paise: number }[];
  /** The reports given to patients, in the order in which they were recorded. */
  patientInvoiceHandoversSince(query: OwnSince): { patientInvoiceId: string; occurredAt: string }[];
  /** Submitted tests, including those that were released on submitting. */
  submissionsSince(query: OwnSince): { labTestId: string; occurredAt: string }[];
}
