// Made-up data for printing an invoice's report.
import type { ReportSetup, SettingsResponse } from '@orvane/contracts';
import type { PreparedReport } from '@orvane/requests';
import { invoiceLine } from './made-up-invoices.ts';

/**
 * Supplies the tests, prepared report, report setup and lab settings that a scene needs to print a
 * report. The prepared report takes its invoice and patient from the same builder as the invoice
 * lists, so both show the same person and number. The lab settings are also the base for the fake
 * letterhead server's settings.
 */
type ReportTest = PreparedReport['tests'][number];

/**
 * The short code doubles as the test's id, so two tests in one report need different codes.
 */
export const reportTest = (shortCode: string, name = `Test of ${shortCode}`, version = 1): ReportTest => ({
  labTestId: shortCode,
  shortCode,
  name,
  version,
});

export const HAEMOGLOBIN = reportTest('HB', 'Haemoglobin');
export const CREATININE = reportTest('CREAT', 'Creatinine, serum');

/** The report for invoice R1-007. By default all its tests are released and it is paid. */
export function preparedReport(change: Partial<PreparedReport> = {}): PreparedReport {
  // Number 7 gives day number R1-007 and the patient "Patient 7". Only the identity is taken,
  // because the line is built without tests; the report lists its own.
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
    waitingDiscountPaise: 0,
    ...change,
  };
}

/** The report setup of a lab that has never changed it. */
export const REPORT_SETUP: ReportSetup = {
  revision: '1',
  approvalMode: 'manual',
  letterhead: null,
  headerAssetId: null,
  footerAssetId: null,
  departments: [],
};

/**
 * The email has a value but its show flag is off, so the details and the display options can be
 * told apart. The logo is null here; letterheadServer replaces it with LOGO.
 */
export const LAB_SETTINGS: SettingsResponse = {
  offlineDays: 7,
  lockMinutes: 15,
  labDetails: {
    labName: 'Kayal Diagnostics',
    addressLines: ['2nd floor, Harbour Building', 'Beach Road, Kozhikode 673032'],
    phone: '0495 2345678',
    email: 'reports@kayal.example',
    registrationNumber: '',
  },
  letterheadOptions: {
    show: { address: true, phone: true, email: false, registrationNumber: true },
    footerText: 'Results relate only to the sample tested.\nPlease read them with your doctor.',
  },
  logo: null,
  timeZone: 'Asia/Kolkata',
  sloAtRiskPercent: 80,
  keepMonths: 6,
  readiness: { done: [], dismissed: false },
};
