import { fileNameStem } from '@orvane/templates';

/** The file name for an invoice's documents: at most 80 characters, and valid on every operating system. */
export function documentFileName(patientInvoiceNumber: string, patientName: string): string {
  return `${fileNameStem(`${patientInvoiceNumber} ${patientName}`, { allowedSigns: '_-', max: 76, fallback: 'document' })}.pdf`;
}
