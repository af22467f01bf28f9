// The made-up lab's worklist: tests whose sample was collected but whose result isn't released yet.
import type { WorklistTest } from '@orvane/application';
import { at, invoiceLine } from './made-up-invoices.ts';

/** A test on the invoice with this day number. */
export function worklistTest(
  number: number,
  department: string,
  { departmentOrder = 0, ...change }: Partial<WorklistTest> & { departmentOrder?: number } = {},
): WorklistTest {
  const { patientInvoiceId, number: patientInvoiceNumber, dayNumber, patient } = invoiceLine(number);
  return {
    labTestId: `${number} ${department}`,
    patientInvoiceId,
    patientInvoiceNumber,
    dayNumber,
    patient: { ...patient, ageDays: 12_500 },
    test: {
      testId: department,
      name: 'Haemoglobin',
      shortCode: 'HB',
      departmentCode: department.toLowerCase(),
      departmentName: department,
      departmentOrder,
      entryOrder: null,
      sampleType: 'Blood',
      sloMinutes: null,
      parameters: [],
    },
    priority: 'routine',
    stage: 'collected',
    collectedAt: at('09:30'),
    slo: { status: 'none', minutesLeft: null },
    claimedBy: null,
    sentBackNote: null,
    ...change,
  };
}
