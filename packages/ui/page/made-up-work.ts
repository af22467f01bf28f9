// The bench's work in the made-up lab: invoices with their tests, and tests to enter.
import type { LineTest, WorkInvoiceLine, WorkInvoicePage, WorklistTest } from '@orvane/application';
import type { CopiedTest } from '@orvane/contracts';
import { idOf } from './made-up-lab.ts';

/**
 * `as const` keeps "female" and "years" as literal types, which the invoice and worklist types
 * expect. Both builders below use this one patient.
 */
const PATIENT = {
  id: idOf(301),
  name: 'Asha Pillai',
  sex: 'female',
  age: { value: 34, unit: 'years' },
  phone: '+91 98470 12345',
  held: true,
} as const;

/**
 * The full test for `worklistTest`. The lines of `workLine` repeat only its short code and sample
 * type, so keep those in step.
 */
const CBC: CopiedTest = {
  testId: idOf(302),
  name: 'Complete blood count',
  shortCode: 'CBC',
  departmentCode: 'HEM',
  departmentName: 'Haematology',
  departmentOrder: 1,
  sampleType: 'EDTA blood',
  container: 'EDTA tube',
  preparation: '',
  fasting: null,
  sloMinutes: 240,
  entryOrder: [],
  parameters: [],
};

/** One invoice of 8 November with one test. */
export const workLine = (
  number: number,
  stage: WorkInvoiceLine['stage'],
  { testStage = 'waiting', ...change }: Partial<WorkInvoiceLine> & { testStage?: LineTest['stage'] } = {},
): WorkInvoiceLine => ({
  patientInvoiceId: idOf(number),
  dayNumber: `R1-${String(number).padStart(3, '0')}`,
  number: `R1-081126-0910-${String(number).padStart(3, '0')}`,
  placedAt: '2026-11-08T03:40:00.000Z',
  patient: PATIENT,
  patientInvoiceDoctorName: null,
  clientName: null,
  clientPays: false,
  priority: 'routine',
  tests: [
    {
      labTestId: idOf(1000 + number),
      shortCode: 'CBC',
      sampleType: 'EDTA blood',
      stage: testStage,
      slo: { status: 'on-track', minutesLeft: 120 },
      source: null,
      sources: [],
    },
  ],
  items: [],
  stage,
  readyAt: null,
  revisedReadyAt: null,
  balanceDuePaise: 0,
  cancelled: false,
  revisedSincePatientInvoiceHandover: false,
  ...change,
});

/**
 * The business day and today are the same, and they match the times used here: 03:40 UTC is 09:10
 * in Asia/Kolkata, as the "0910" in the invoice numbers says.
 */
export const workPage = (lines: WorkInvoiceLine[]): WorkInvoicePage => ({
  labBusinessDay: '2026-11-08',
  today: '2026-11-08',
  timeZone: 'Asia/Kolkata',
  sloAtRiskPercent: 80,
  lines,
});

/**
 * Uses the same ids and numbers as `workLine`, so equal numbers describe the same test: 7 gives
 * test `idOf(1007)` on invoice "R1-081126-0910-007" in both. The sample is collected ten minutes
 * after the invoice was placed. The 12,500 days are about 34.2 years, which agrees with the
 * patient's age of 34.
 */
export const worklistTest = (number: number, change: Partial<WorklistTest> = {}): WorklistTest => ({
  labTestId: idOf(1000 + number),
  patientInvoiceId: idOf(number),
  patientInvoiceNumber: `R1-081126-0910-${String(number).padStart(3, '0')}`,
  dayNumber: `R1-${String(number).padStart(3, '0')}`,
  patient: { ...PATIENT, ageDays: 12_500 },
  test: CBC,
  priority: 'routine',
  stage: 'collected',
  collectedAt: '2026-11-08T03:50:00.000Z',
  slo: { status: 'on-track', minutesLeft: 120 },
  claimedBy: null,
  sentBackNote: null,
  ...change,
});
