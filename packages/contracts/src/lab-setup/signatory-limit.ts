/** The highest number of signatories on the reports of one department. */
export const MAX_PATIENT_INVOICE_REPORT_SIGNATORIES = 6;
