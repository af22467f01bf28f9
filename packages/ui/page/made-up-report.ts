// What an invoice of the made-up lab can put on a report.
import type { ReportSetup } from '@orvane/contracts';
import type { PreparedReport } from '../../../src/shared/index.ts';
import { invoiceLine } from './made-up-invoices.ts';

type ReportTest = PreparedReport['tests'][number];

export const reportTest = (shortCode: string, name = `Test of ${shortCode}`, version = 1): ReportTest => ({
  labTestId: shortCode,
  shortCode,
  name,
  version,
});

export const HAEMOGLOBIN = reportTest('HB', 'Haemoglobin');
export const CREATININE = reportTest('CREAT', 'Creatinine, serum');

/** The report of R1-007, whole and paid unless the change says otherwise. */
export function preparedReport(change: Partial<PreparedReport> = {}): PreparedReport {
  const { patientInvoiceId, number, dayNumber, patient } = invoiceLine(7);
  return {
    patientInvoiceId,
    patientInvoiceNumber: number,
    dayNumber,
    patientName: patient.name,
    phone: patient.phone,
    tests: [HAEMOGLOBIN, CREATININE],
    pending: [],
    balanceDuePaise: 0,
    ...change,
  };
}

/** As a lab has it that never set anything. */
export const REPORT_SETUP: ReportSetup = {
  revision: '1',
  approvalMode: 'manual',
  letterhead: null,
  headerAssetId: null,
  footerAssetId: null,
  departments: [],
};
