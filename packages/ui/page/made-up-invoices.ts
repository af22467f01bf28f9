// Made-up invoices as lists show them. The date is Sunday, 8 November 2026.
import type { LineTest, PatientInvoiceLine, WorkInvoiceLine, WorkInvoicePage } from '@orvane/application';
import type { Mark } from '@orvane/contracts';
import { type LabTestStage, patientInvoiceStatus } from '@orvane/domain';
import { earlierInvoice } from './made-up-counter.ts';
import { idOf } from './made-up-lab.ts';

export const TODAY = '2026-11-08';

/** Converts a time in the lab's time zone, such as "10:05", to an ISO timestamp. */
export const at = (time: string, day = TODAY): string => new Date(`${day}T${time}:00+05:30`).toISOString();

export const lineTest = (shortCode: string, stage: LabTestStage = 'waiting', change: Partial<LineTest> = {}): LineTest => ({
  labTestId: `${shortCode} ${stage}`,
  shortCode,
  sampleType: 'Serum',
  stage,
  slo: { status: 'none', minutesLeft: null },
  source: null,
  sources: [],
  results: [],
  ...change,
});

/** A result with this mark, such as "high". */
export const marked = (mark: Mark): NonNullable<LineTest['results']>[number] => ({
  code: mark,
  value: '1',
  calculatedOverride: false,
  markOverride: null,
  mark,
  unit: '',
  released: true,
});

/** The invoice with this day number. Each test costs ₹400, and the stage is derived from the tests unless it is given. */
export function invoiceLine(number: number, { tests = [], ...change }: Partial<WorkInvoiceLine> = {}): WorkInvoiceLine {
  const sequence = String(number).padStart(3, '0');
  // Invoices are made one minute apart, starting after 9:00.
  const placed = new Date(Date.parse(at('09:00')) + number * 60_000);
  return {
    patientInvoiceId: idOf(1000 + number),
    dayNumber: `R1-${sequence}`,
    number: `R1-081126-0900-${sequence}`,
    placedAt: placed.toISOString(),
    patient: {
      id: idOf(2000 + number),
      name: `Patient ${number}`,
      sex: 'female',
      age: { value: 34, unit: 'years' },
      phone: '98470 12345',
      held: true,
    },
    patientInvoiceDoctorName: null,
    clientName: null,
    patientInvoiceChannelName: 'Walk-in',
    clientPays: false,
    priority: 'routine',
    tests: tests.map(test => ({ ...test, labTestId: `${number} ${test.labTestId}` })),
    items: tests.map(test => ({
      patientInvoiceItemId: `${number} ${test.shortCode}`,
      kind: 'test',
      shortCode: test.shortCode,
      name: test.shortCode,
      pricePaise: 40_000,
      tests: [test],
    })),
    stage: patientInvoiceStatus({
      cancelled: change.cancelled ?? false,
      handedOverComplete: false,
      handedOverAny: false,
      stages: tests.map(({ stage }) => stage),
    }),
    readyAt: null,
    revisedReadyAt: null,
    totalPaise: tests.length * 40_000,
    balanceDuePaise: 0,
    cancelled: false,
    revisedSincePatientInvoiceHandover: false,
    ...(tests.some(({ stage, rejectReason }) => rejectReason || (stage !== 'waiting' && stage !== 'not-done')) && {
      wasSampleCollected: true,
    }),
    ...change,
  };
}

export const dayPage = (lines: WorkInvoiceLine[], labBusinessDay = TODAY): WorkInvoicePage => ({
  labBusinessDay,
  today: TODAY,
  timeZone: 'Asia/Kolkata',
  sloAtRiskPercent: 80,
  completeFrom: null,
  lines,
});

/** The same invoice as in the list of payments: with one test, and paid. */
export function listedInvoice(number: number, change: Partial<PatientInvoiceLine['state']> = {}): PatientInvoiceLine {
  const { patientInvoice, state } = earlierInvoice(number, { day: TODAY });
  const { patientInvoiceId: id, number: invoiceNumber, placedAt, patient } = invoiceLine(number);
  return {
    patientInvoice: { ...patientInvoice, id, number: invoiceNumber, placedAt, patientId: patient.id },
    state: { ...state, ...change },
    patientName: patient.name,
    patientPhone: patient.phone,
    patientSex: patient.sex,
    patientAge: patient.age,
  };
}
