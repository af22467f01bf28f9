import { fileNameStem } from '@orvane/templates';

/** The name that an invoice's documents are saved and sent under: at most 80 characters, safe on every system. */
export function documentFileName(patientInvoiceNumber: string, patientName: string): string {
  return `${fileNameStem(`${patientInvoiceNumber} ${patientName}`, { signs: '_-', max: 76, fallback: 'document' })}.pdf`;
}
