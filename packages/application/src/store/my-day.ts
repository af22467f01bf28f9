export interface OwnDay {
  staffId: string;
  labBusinessDay: string;
}

export interface OwnSince {
  staffId: string;
  /** An instant in UTC. */
  since: string;
}

/** One person's own figures, over what this computer holds. */
export interface MyDayReads {
  patientInvoicesPlaced(query: OwnDay): { count: number; owedPaise: number; owedPatientInvoices: number };
  /** Payments less refunds by payment mode, in the order of the codes. */
  moneyTaken(query: OwnDay): { modeCode: string; paise: number }[];
  /** Reports handed over, in the order kept. */
  patientInvoiceHandoversSince(query: OwnSince): { patientInvoiceId: string; occurredAt: string }[];
  /** Tests submitted, those that were released on submitting included. */
  submissionsSince(query: OwnSince): { labTestId: string; occurredAt: string }[];
}
