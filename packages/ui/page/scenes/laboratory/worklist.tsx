/*
 * Shows the whole worklist screen in its views for entering, collecting and revised results. Each
 * scene starts from the answers of a common board and replaces those it needs, while the clock and
 * the member of staff stay the same throughout. Later scenes cover links to a test, days with
 * equal invoice numbers, failing or empty lists and very long ones. Scenes that open tests build
 * their lists and bench answers from the same invoices, so that the ids match.
 */
import type { Permission } from '@orvane/domain';
import { WorklistScreen, type WorklistScreenProps } from '../../../src/laboratory/worklist/worklist-screen.tsx';
import { BLOOD_COUNT, benchAnswers, GLUCOSE, labSource, record } from '../../made-up-bench.ts';
import { BOARD, busyDay, HALF_PAST_NOON } from '../../made-up-board.ts';
import { at, dayPage, invoiceLine, lineTest, TODAY } from '../../made-up-invoices.ts';
import { idOf } from '../../made-up-lab.ts';
import { preparedReport } from '../../made-up-report.ts';
import { invoiceOf } from '../../made-up-steps.ts';
import type { Scene } from '../../scene.ts';

/**
 * The default user can enter results but not approve them or change the source; scenes add those
 * rights where they need them.
 */
const BENCH: Permission[] = [
  'work-invoice-list.view',
  'lab-test-samples.manage',
  'lab-test-results.enter',
  'patient-invoice-reports.print',
];

/**
 * Answers are merged one by one over the board: a scene that replaces the day's list still has the
 * board's other answers, so an empty screen needs all its lists replaced.
 */
const sceneOf = (
  props: Pick<WorklistScreenProps, 'view' | 'openTestId'> & { permissions?: Permission[] },
  answers: Scene['answers'] = {},
): Scene => ({
  whole: true,
  answers: { ...BOARD, ...answers },
  // `props` follows the defaults, so `permissions` from a scene replaces BENCH as a whole.
  shows: ({ api, shell }) => (
    <WorklistScreen api={api} shell={shell} staffId={idOf(2)} permissions={BENCH} now={HALF_PAST_NOON} {...props} />
  ),
});

export const Enter = sceneOf({ view: 'enter' });
/**
 * The user sees the list and can track and print, but lacks the right to enter results in the view
 * made for it.
 */
export const EnterAtFrontDesk = sceneOf({
  view: 'enter',
  permissions: ['work-invoice-list.view', 'patient-invoices.track', 'patient-invoice-reports.print'],
});
export const Collect = sceneOf({ view: 'collect' });
export const Revised = sceneOf({ view: 'revised' });
export const Linked = sceneOf({ view: 'enter', openTestId: '42 CBC released' });
export const LinkedToEnter = sceneOf({ view: 'enter', openTestId: '41 CULT collected' });
/**
 * An invoice that is finished and handed over, placed on another day than the one the screen opens
 * with.
 */
const LONG_DONE = invoiceOf(60, [{ test: lineTest('HB', 'released'), name: 'Haemoglobin' }], {
  stage: 'handed-over',
  placedAt: at('10:00', '2026-11-02'),
});
/**
 * The lists of all other days are empty, so the linked test can't be found in today's list. The
 * way to it leads through the invoice search, which names 2026-11-02, and then through the list of
 * that day.
 */
export const LinkedElsewhere = sceneOf(
  { view: 'enter', openTestId: '60 HB released' },
  {
    test: LONG_DONE.views[0],
    findPatientInvoice: [{ patientInvoiceId: LONG_DONE.line.patientInvoiceId, labBusinessDay: '2026-11-02' }],
    workInvoiceList: day => dayPage(day === '2026-11-02' ? [LONG_DONE.line] : [], day),
  },
);
/** Two invoices with the same day number: one of today, whose work is done, and one of yesterday. */
const [todays, yesterdays] = [
  invoiceLine(1, { tests: [lineTest('HB', 'released')] }),
  invoiceLine(2, { tests: [lineTest('TSH', 'collected')] }),
];
/**
 * Takes just the number from today's invoice and keeps its own patientInvoiceId. Code that tells
 * invoices apart by day number would confuse the two; the id remains different.
 */
const SAME_NUMBER = { ...yesterdays, dayNumber: todays.dayNumber, placedAt: at('09:01', '2026-11-07') };
export const SameNumber = sceneOf(
  { view: 'enter' },
  {
    // A call without a day means today. Any other day returns yesterday's invoice, which is also
    // among the open ones because its test isn't released.
    workInvoiceList: (day = TODAY) => dayPage(day === TODAY ? [todays] : [SAME_NUMBER], day),
    openWorkInvoices: [SAME_NUMBER],
    findPatientInvoice: [
      { patientInvoiceId: todays.patientInvoiceId, labBusinessDay: TODAY },
      { patientInvoiceId: SAME_NUMBER.patientInvoiceId, labBusinessDay: '2026-11-07' },
    ],
  },
);
/**
 * The list is given as a finished value, so it is empty for whichever day is asked. The open
 * invoices and the worklist have to be emptied too, or the board's would show.
 */
export const Empty = sceneOf({ view: 'enter' }, { workInvoiceList: dayPage([]), openWorkInvoices: [], worklist: [] });
export const SamplesOnly = sceneOf({ view: 'collect', permissions: ['lab-test-samples.manage'] });
export const Refused = sceneOf(
  { view: 'enter' },
  {
    // Throws at each call, so trying again fails as well. The board's other answers still work.
    workInvoiceList() {
      throw new Error('FORBIDDEN');
    },
  },
);
/**
 * 600 invoices on one day, to see how the screen copes with a long list. Without open invoices
 * from other days, the length comes from this list alone.
 */
export const Busy = sceneOf({ view: 'enter' }, { workInvoiceList: dayPage(busyDay(600)), openWorkInvoices: [] });

/** Two patients whose blood counts are ready for entering results. */
const TO_COUNT = [1, 2].map(number =>
  invoiceOf(number, [{ test: lineTest('CBC', 'collected'), name: 'Complete blood count', change: { test: BLOOD_COUNT } }]),
);
/**
 * The views feed the bench answers and the lines feed the day's list. Both come from the same
 * invoiceOf calls, so a row chosen in the list finds its test.
 */
export const ToCount = sceneOf(
  { view: 'enter' },
  {
    ...benchAnswers(TO_COUNT.flatMap(({ views }) => views)),
    workInvoiceList: dayPage(TO_COUNT.map(({ line }) => line)),
    openWorkInvoices: [],
    worklist: [],
  },
);

/**
 * Given to the urine test alone in ALIKE, so that is the row for which a choice of source is
 * supplied.
 */
const SOURCES = [labSource('counter', 'Cell counter'), labSource('outlab', 'Metro Reference Labs')];

/** Three patients with the same tests, each at a different stage. The user has all permissions. */
const ALIKE = [1, 2, 3].map(number =>
  invoiceOf(number, [
    { test: lineTest('URE', 'waiting', { sampleType: 'Urine', sources: SOURCES }), name: 'Urine routine' },
    { test: lineTest('FBS', 'in-progress'), name: 'Glucose, fasting', change: { test: GLUCOSE } },
    { test: lineTest('CBC', 'released'), name: 'Complete blood count', change: { test: BLOOD_COUNT } },
  ]),
);
/**
 * Adds the rights to approve and to change sources, and answers the actions that follow from them.
 * The day's list is computed once, so it returns the same stages after an action; the replies let
 * the screen finish a step without an error.
 */
export const Alike = sceneOf(
  { view: 'enter', permissions: [...BENCH, 'lab-test-results.approve', 'lab-test-sources.change'] },
  {
    ...benchAnswers(ALIKE.flatMap(({ views }) => views)),
    workInvoiceList: dayPage(ALIKE.map(({ line }) => line)),
    openWorkInvoices: [],
    worklist: [],
    collect: [],
    changeTestSource: [],
    reject: id => record(id, 'rejected'),
    saveReport: { saved: true },
    confirmPrinted: undefined,
    confirmSent: undefined,
    notDone: id => record(id, 'not done'),
    revise: id => record(id, 'revised'),
    printReport: { outcome: 'opened', opened: { confirmId: 'print' } },
    // Returns the phone number it was given, so the confirmation refers to the number that was
    // entered.
    sendReport: (_, __, phone) => ({ confirmId: 'chat', phone }),
  },
);
/** The same patients, but all of them owe money. */
export const AlikeOwing: Scene = {
  ...Alike,
  answers: { ...Alike.answers, prepareReport: id => preparedReport({ patientInvoiceId: id, balanceDuePaise: 35_000 }) },
};
