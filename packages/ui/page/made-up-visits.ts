// The earlier visits of a made-up patient.
import type { PatientHistory, WorkInvoiceLine } from '@orvane/application';
import { at, invoiceLine, lineTest, marked } from './made-up-invoices.ts';
import { idOf } from './made-up-lab.ts';

/**
 * Makes one result for each mark, so `released('CBC', 'high', 'normal')` has two. The type of the
 * marks follows the parameter of `marked`.
 */
const released = (shortCode: string, ...marks: Parameters<typeof marked>[0][]) =>
  lineTest(shortCode, 'released', { results: marks.map(mark => ({ ...marked(mark), unit: 'g/dL' })) });

/** Returns a visit. The first one is the newest, and all after the fourth are like the fourth. */
export const visit = (number: number): WorkInvoiceLine => {
  const kinds: Partial<WorkInvoiceLine>[] = [
    { tests: [lineTest('CBC'), lineTest('TSH'), lineTest('LIPID')], balanceDuePaise: 35_000 },
    { tests: [released('CBC', 'high', 'normal'), lineTest('HIST', 'in-progress')], placedAt: at('10:00', '2026-11-02') },
    {
      tests: [released('LFT', 'low', 'normal')],
      placedAt: at('10:00', '2026-03-11'),
      clientName: 'Kayal Mother and Child Clinic',
      clientPays: true,
    },
    { tests: [released('CBC', 'normal')], placedAt: at('10:00', '2025-11-22'), clientName: 'Kayal Mother and Child Clinic' },
  ];
  // Counts down from 100, so visit 0 is invoice 100 and visit 9 is invoice 91: older visits have
  // lower numbers. `number` must not be negative, or no kind is found.
  return invoiceLine(100 - number, kinds[Math.min(number, 3)]);
};

const PAGE = 10;

/**
 * `earlier` holds one page, but `owing` looks through all visits, so the newest visit's 35,000
 * paise appear there on later pages too.
 */
export function historyPage(total: number, offset: number, change: Partial<PatientHistory> = {}): PatientHistory {
  // With 23 visits, offset 20 gives 3 rows. Offset 30 would give -7, which is raised to 0 because
  // an array can't have a negative length.
  const length = Math.max(0, Math.min(PAGE, total - offset));
  return {
    patient: {
      id: idOf(61),
      name: 'Asha Pillai',
      sex: 'female',
      age: { value: 34, unit: 'years' },
      birthYear: 1992,
      phone: '98470 12345',
      address: '1 Hill Road, Kochi',
      firstVisitDay: '2024-03-05',
      visits: total,
    },
    earlier: Array.from({ length }, (_, index) => visit(offset + index)),
    total,
    owing: Array.from({ length: total }, (_, index) => visit(index)).filter(({ balanceDuePaise }) => balanceDuePaise > 0),
    olderOnServer: false,
    ...change,
  };
}
