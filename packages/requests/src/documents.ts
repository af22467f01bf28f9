/** Printed through the print dialog, cancelled there, or opened in the system's PDF viewer, which tells nothing of a print. */
export type PrintOutcome = 'printed' | 'cancelled' | 'opened';

/** Where the viewer took the document, the person says later whether it printed. */
export interface PrintedDocument {
  outcome: PrintOutcome;
  opened?: { confirmId: string };
}

/** A document that waits in a chat; the person says later whether it went. */
export interface SentDocument {
  confirmId: string;
  phone: string;
}

/** What the report panel offers. */
export interface PreparedReport {
  patientInvoiceId: string;
  patientInvoiceNumber: string;
  dayNumber: string;
  patientName: string;
  phone: string | null;
  /** Those that can be printed, each at its current version. */
  tests: { labTestId: string; shortCode: string; name: string; version: number }[];
  /** The names of those that can't yet. */
  pending: string[];
  balanceDuePaise: number;
}
