// A whole day of the made-up lab at 12:30: invoices in every stage, and some from the day before.
import type { LineTest, WorkInvoiceLine } from '@orvane/application';
import type { LabTestStage } from '@orvane/domain';
import type { Answers } from './made-up-bridge.ts';
import { flag } from './made-up-flags.ts';
import { invoiceView } from './made-up-invoice-view.ts';
import { at, dayPage, invoiceLine, lineTest, marked, TODAY } from './made-up-invoices.ts';
import { idOf, STAFF } from './made-up-lab.ts';
import { preparedReport } from './made-up-report.ts';
import { invoiceOf } from './made-up-steps.ts';
import { historyPage } from './made-up-visits.ts';
import { worklistTest } from './made-up-worklist.ts';
import { refuse } from './refuse.ts';

/**
 * A function, because a `Date` can be changed in place: each caller gets its own.
 */
export const HALF_PAST_NOON = () => new Date(at('12:30'));

/**
 * The earlier invoices are placed on this day, and `dayOf` returns it for them. It has to stay the
 * day before `TODAY`.
 */
const YESTERDAY = '2026-11-07';

/**
 * The tests are left out because `made` builds them from its text.
 */
type Change = Partial<Omit<WorkInvoiceLine, 'tests'>>;
/** Creates an invoice. `tests` lists its tests with their stage, such as "HB:released TSH". */
const made = (number: number, name: string, tests: string, change: Change = {}) => {
  // Splitting an empty text gives one empty string. The filter removes it, so the ninth invoice
  // has no tests instead of one without a code.
  const codes = tests.split(' ').filter(Boolean);
  const asked = codes.map(text => {
    // A code without a stage is waiting. The cast isn't checked, so a misspelt stage gets through.
    // The extra fields are looked up by the whole text: "CBC:released" gets its two marks, while
    // the plain "CBC" of the fourth invoice gets none.
    const [code = '', stage = 'waiting'] = text.split(':') as [string, LabTestStage];
    return { test: lineTest(code, stage, TESTS[text] ?? {}), name: code, parameters: [code] };
  });
  // `change` comes after the default time, so an invoice can set another one, or null as the ninth
  // does.
  const { line, views } = invoiceOf(number, asked, { readyAt: at('18:00'), ...change });
  // The name is put on the line alone; the views stay as `invoiceOf` returned them.
  return { line: { ...line, patient: { ...line.patient, name } }, views };
};

/**
 * `made` reads this table when it is called, so it must stand above the invoices. Below them,
 * loading the module would fail.
 */
const TESTS: Readonly<Record<string, Partial<LineTest>>> = {
  'TSH:collected': { slo: { status: 'breached', minutesLeft: -95 } },
  'CBC:released': { results: [marked('high'), marked('low')] },
  URE: { sampleType: 'Urine' },
};

/**
 * Amounts are in paise, so 35_050 is 350.50 rupees. Against the board's 12:30, the second and
 * fifth invoices are past their ready times of 12:00 and 12:05, and the fourth still has 45
 * minutes.
 */
const INVOICES = [
  made(1, 'Asha Pillai', 'CBC:released LFT:released', { stage: 'handed-over' }),
  made(2, 'Thomas Kurian', 'CBC:released FBS:released', { balanceDuePaise: 35_050, readyAt: at('12:00') }),
  made(3, 'Lakshmi Iyer', 'HBA1C:released TSH:collected', { priority: 'urgent' }),
  made(4, 'Muhammed Ashraf Kunjumon Thekkeveettil Abdurahiman', 'CBC LFT RFT LIPID TSH HBA1C VITD URE', {
    priority: 'stat',
    balanceDuePaise: 12_50_000,
    readyAt: at('13:15'),
  }),
  made(5, 'Devi', 'URE FBS', { priority: 'stat', readyAt: at('12:05') }),
  made(6, 'Joseph Menon', 'CREAT:submitted', { clientName: 'Kayal Mother and Child Clinic', clientPays: true }),
  made(7, 'Zara Varma', 'FBS:collected PPBS', { balanceDuePaise: 7_000 }),
  made(8, 'Anil Kurian', 'TSH', { cancelled: true, balanceDuePaise: 25_000 }),
  made(9, 'Suresh Pillai', '', { readyAt: null }),
  made(10, 'Fathima Beevi', 'LIPID:released', {
    stage: 'partly-handed-over',
    revisedSincePatientInvoiceHandover: true,
    clientName: 'Kayal Mother and Child Clinic',
    clientPays: true,
  }),
  made(11, 'Meenakshi Amma', 'URIC:in-progress CALC:in-progress'),
];

/** Invoices from yesterday that aren't finished. */
const EARLIER = [
  made(41, 'Rajan Nambiar', 'CULT:collected', { placedAt: at('16:20', YESTERDAY), readyAt: at('18:00', '2026-11-10') }),
  made(42, 'Sheela George', 'CBC:released', { placedAt: at('17:05', YESTERDAY), balanceDuePaise: 35_000 }),
];

const lines = INVOICES.map(({ line }) => line);
const band = EARLIER.map(({ line }) => line);
/**
 * Both days are included, so `test` can also open a test of an earlier invoice.
 */
const views = [...INVOICES, ...EARLIER].flatMap(({ views }) => views);
/**
 * This compares objects, not ids. A copy of an earlier line would count as one of today's, so pass
 * the lines from `lines` and `band` themselves.
 */
const dayOf = (line: WorkInvoiceLine) => (band.includes(line) ? YESTERDAY : TODAY);

const asha = { staffId: idOf(2), name: 'Asha Pillai' };

export const BOARD: Answers = {
  // Without ids the whole day is returned. An empty list of ids is still a list, so it gives a
  // page without invoices.
  workInvoiceList: (day = TODAY, ids) => {
    const ofDay = [...lines, ...band].filter(line => dayOf(line) === day);
    return dayPage(ids ? ofDay.filter(line => ids.includes(line.patientInvoiceId)) : ofDay, day);
  },
  openWorkInvoices: band,
  // The number, day number and name are joined into one text and searched without regard to case,
  // so "kurian" finds the second and eighth invoices. An empty query matches them all.
  findPatientInvoice: query =>
    [...lines, ...band]
      .filter(({ number, dayNumber, patient }) =>
        [number, dayNumber, patient.name].join().toLowerCase().includes(query.toLowerCase()),
      )
      .map(line => ({ patientInvoiceId: line.patientInvoiceId, labBusinessDay: dayOf(line) })),
  worklist: [
    worklistTest(3, 'Biochemistry', { claimedBy: asha }),
    worklistTest(7, 'Biochemistry'),
    worklistTest(11, 'Haematology', { claimedBy: { staffId: idOf(3), name: 'Ravi Menon' }, sentBackNote: 'Repeat it' }),
  ],
  listFlags: [flag(901)],
  flagRecords: { [idOf(901)]: { kind: 'patient-invoice', patientInvoiceId: invoiceLine(2).patientInvoiceId, number: '' } },
  test: id => views.find(({ labTestId }) => labTestId === id) ?? refuse('TEST_NOT_FOUND'),
  staff: STAFF.map(({ id, name }) => ({ id, name })),
  // Responses to the requests that an open invoice sends.
  getPatientInvoice: () => invoiceView(),
  // The patient is ignored, so each one has the same history.
  patientHistory: (_, offset = 0) => historyPage(3, offset),
  prepareReport: patientInvoiceId => preparedReport({ patientInvoiceId }),
};

const STAGES: readonly LabTestStage[] = ['waiting', 'collected', 'in-progress', 'submitted', 'released'];
const CODES = ['CBC', 'LFT', 'RFT', 'TSH', 'FBS', 'HBA1C', 'LIPID', 'VITD'];

/** Creates a day of a busy lab with this number of invoices, in all stages. */
export function busyDay(invoices: number): WorkInvoiceLine[] {
  return Array.from({ length: invoices }, (_, index) => {
    // The index decides everything, so a day looks the same on each run. Each invoice takes four
    // codes in a row, starting at one of the first four. A test whose index plus position divides
    // by three gets stage `index % 5`; the others share a stage that moves on every 80 invoices.
    // At index 82 the codes are RFT, TSH, FBS and HBA1C: 84 divides by three, so FBS is in
    // progress, and the others are collected.
    const tests = CODES.slice(index % 4, (index % 4) + 4).map((code, nth) =>
      lineTest(code, STAGES[(index + nth) % 3 === 0 ? index % 5 : Math.floor(index / 80) % 5], {
        results: Array.from({ length: 12 }, () => marked(index % 7 === 0 ? 'high' : 'normal')),
      }),
    );
    // Numbers start at 1, so invoices 1, 6, 11 and so on owe 350 rupees.
    return invoiceLine(index + 1, { tests, readyAt: at('18:00'), balanceDuePaise: index % 5 === 0 ? 35_000 : 0 });
  });
}
