/** The highest number of signatories that can be chosen for a department. */
export const MAX_PATIENT_INVOICE_REPORT_SIGNATORIES = 6;
