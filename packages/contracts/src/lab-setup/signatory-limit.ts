/** How many people can sign one department's reports. */
export const MAX_PATIENT_INVOICE_REPORT_SIGNATORIES = 6;
