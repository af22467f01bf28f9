/**
 * How printing ended. `opened` means that the document was opened in the system's PDF viewer, which doesn't report whether it was
 * printed. `unclear` means that the print dialog didn't report it, for example because the user saved the document as a PDF.
 */
export type PrintOutcome = 'printed' | 'cancelled' | 'opened' | 'unclear';

/**
 * The result of printing a document. `confirmId` identifies the document if the user must be asked later whether it was printed.
 */
export interface PrintedDocument {
  outcome: PrintOutcome;
  opened?: { confirmId: string };
}

/**
 * A document that the user sends in a WhatsApp chat with the patient. The application only shows the file in its folder and opens
 * the chat. Later, it asks the user whether the document was sent.
 */
export interface SentDocument {
  confirmId: string;
  phone: string;
}

/** The data for the panel in which a report is printed or sent. */
export interface PreparedReport {
  patientInvoiceId: string;
  patientInvoiceNumber: string;
  dayNumber: string;
  patientName: string;
  phone: string | null;
  /** The tests that can be printed, each with its current version. */
  tests: { labTestId: string; shortCode: string; name: string; version: number }[];
  /** The names of tests that can't be printed yet. */
  pending: string[];
  /** What the patient still owes. A discount that awaits approval isn't subtracted yet. */
  balanceDuePaise: number;
  /** The part of `balanceDuePaise` that can't be paid yet, because it is a discount that awaits approval. */
  waitingDiscountPaise: number;
}
