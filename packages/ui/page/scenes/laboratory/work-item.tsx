/*
 * Shows one open invoice in WorkItem beside a list, in many states of its tests and for users with
 * different permissions. invoiceOf supplies an invoice line and the views of its tests; `sceneOf`
 * turns the views into bench answers and passes `Opened` a `read` function that joins the line
 * with the stages the bench reports. `Opened` keeps its own copy of the line and reads again after
 * a sync, so a changed stage appears then and not earlier. Scenes that need special flags,
 * handovers or payments spread a finished scene and replace single answers.
 */
import type { PatientInvoiceView, WorkInvoiceLine } from '@orvane/application';
import type { LabSource } from '@orvane/contracts';
import type { Permission } from '@orvane/domain';
import { Mailbox, type MailboxHandle, SearchField } from '@orvane/ui-kit';
import { useEffect, useMemo, useRef, useState } from 'react';
import { FlagsProvider } from '../../../src/flags/flags-link.ts';
import { WorkItem, type WorkItemProps } from '../../../src/laboratory/work-item/work-item.tsx';
import type { Leave } from '../../../src/saving/use-leave-warning.ts';
import { benchAnswers, copiedTest, parameter, sampleCollectedField } from '../../made-up-bench.ts';
import { flag } from '../../made-up-flags.ts';
import { invoice, invoiceView, item, moneyAnswers, payment } from '../../made-up-invoice-view.ts';
import { at, lineTest } from '../../made-up-invoices.ts';
import { INVOICING_SETUP, idOf, STAFF } from '../../made-up-lab.ts';
import { preparedReport, reportTest } from '../../made-up-report.ts';
import { invoiceOf, type MadeUpTest, step, value } from '../../made-up-steps.ts';
import { historyPage } from '../../made-up-visits.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

/**
 * The default for `Opened`. A scene that passes `permissions` replaces this whole list and doesn't
 * add to it.
 */
const EVERYTHING: Permission[] = [
  'work-invoice-list.view',
  'lab-test-samples.manage',
  'lab-test-results.enter',
  'lab-test-results.approve',
  'lab-test-sources.change',
  'patient-payments.manage',
  'patient-invoice-reports.print',
];

const BENCH = { id: idOf(501), name: 'Biochemistry analyser', kind: 'in-house' } as const;
const OUTLAB = { id: idOf(502), name: 'Metro Reference Labs', kind: 'outlab' } as const;
/**
 * Fills in the fields that a LabSource needs beyond the shorter form used for a test's own
 * `source`. Both keep the same id, which ties the current source to its entry in the list.
 */
const sources: LabSource[] = [BENCH, OUTLAB].map(source => ({
  ...source,
  equipmentId: null,
  vendorId: null,
  retired: false,
}));

/**
 * These steps are single objects shared by many tests, so their ids repeat across rows. EveryState
 * relies on `released` and `submitted` each occurring in just one test of TESTS: a flag on their
 * ids then points to one row.
 */
const collected = step('LabTestSampleCollected', '09:20');
const entered = step('LabTestResultsSaved', '10:05');
const submitted = step('LabTestSubmitted', '10:30');
const released = step('LabTestReleased', '11:00');

/** One test in each state that a row can show. */
const TESTS: MadeUpTest[] = [
  { test: lineTest('CBC', 'waiting', { sampleType: 'EDTA whole blood', source: BENCH, sources }), name: 'Complete blood count' },
  {
    test: lineTest('HBA1C', 'collected', { sampleType: 'Edta whole blood', source: BENCH, sources }),
    name: 'Glycated haemoglobin',
    records: [collected],
    change: { priority: 'urgent' },
  },
  {
    test: lineTest('LFT', 'in-progress', {
      source: BENCH,
      sources,
      slo: { status: 'breached', minutesLeft: -95 },
      results: [value('BILT', '1.1'), value('ALT', '88', 'high')],
    }),
    name: 'Liver function test',
    parameters: ['BILT', 'ALT', 'AST', 'ALP'],
    records: [
      collected,
      step('LabTestSampleRejected', '09:50', { reason: 'Haemolysed: pink serum' }),
      step('LabTestSampleCollected', '10:00', { collectedBy: STAFF[0]?.id, collectedAt: at('09:55') }),
      entered,
    ],
    whyLate: ['Sample taken again'],
    change: { priority: 'stat' },
  },
  {
    test: lineTest('TSH', 'submitted', { source: OUTLAB, results: [value('TSH', '5.2', 'high', 'mIU/L')] }),
    name: 'Thyroid stimulating hormone',
    records: [collected, entered, submitted],
  },
  {
    test: lineTest('ELEC', 'released', {
      source: BENCH,
      sources: sources.slice(0, 1),
      results: [
        value('NA', '140', 'normal', 'mmol/L'),
        value('K', '>10', 'no-check', 'mmol/L'),
        value('CL', '102', 'normal', 'mmol/L'),
      ],
    }),
    name: 'Electrolytes',
    records: [collected, entered, released],
    change: { priority: 'stat' },
  },
  {
    test: lineTest('CREAT', 'collected', { split: true, source: BENCH }),
    name: 'Creatinine',
    parameters: ['CREAT'],
    records: [collected],
    change: {
      chains: [
        { headId: 'here', records: [collected, entered], released: false, results: [value('CREAT', '1.4')] },
        {
          headId: 'there',
          records: [collected, step('LabTestResultsSaved', '10:20', { staffId: 'gone' }), step('LabTestReleased', '10:40')],
          released: true,
          results: [value('CREAT', '4.1'), value('OLD', '2')],
        },
      ],
    },
  },
  {
    test: lineTest('URIC', 'not-done'),
    name: 'Uric acid',
    records: [step('LabTestMarkedNotDone', '09:45', { reason: 'Not wanted' })],
  },
];

type Handover = PatientInvoiceView['handovers'][number];
/**
 * `screen` and `line` are left out because `Opened` builds them itself. Permissions are plain
 * strings here, so scenes can write them as simple lists.
 */
type Given = Partial<Omit<WorkItemProps, 'screen' | 'line'>> & { permissions?: readonly string[] };
type OpenedProps = SceneLinks & Given & { read: () => WorkInvoiceLine };

/** An open invoice next to a list. The list reloads the invoice after each sync. */
function Opened({ api, shell, note, read, permissions = EVERYTHING, ...rest }: OpenedProps) {
  // Gives access to the list's `focusList`, which puts the keyboard focus back into the list when
  // the user leaves the invoice.
  const list = useRef<MailboxHandle>(null);
  // WorkItem receives this ref as `leaveRef`. The list asks through it before it goes to another
  // invoice, which gives WorkItem the chance to hold the user back.
  const leave = useRef<Leave>(null);
  const [wide, setWide] = useState(false);
  // `read` is passed and not called: React runs it for the first render and ignores it afterwards.
  const [line, setLine] = useState(read);
  // The effect returns what `onSynced` returns, which React uses as the clean-up. `read` is a
  // dependency, so it must keep its identity between renders; `sceneOf` creates it once per scene
  // for that reason. A `read` created inside `shows` would subscribe again on each render.
  useEffect(() => shell.onSynced(() => setLine(read())), [shell, read]);
  // Memoised so that consumers of the context don't render again whenever `wide` or `line`
  // changes. Flags get all permissions of the list above, even in scenes that restrict what
  // WorkItem may do.
  const flags = useMemo(() => ({ api, permissions: EVERYTHING, onSynced: shell.onSynced }), [api, shell]);
  // A second entry, so that there is somewhere to go. Choosing it runs `onSelect`, while the open
  // invoice stays selected because `selected` is fixed.
  const other = { id: 'other', label: 'R1-010 Someone else', title: 'R1-010 Someone else', detail: 'HB' };
  // Choosing an entry passes two things to the leave function: a callback that notes "gone to" and
  // the id of the entry. "left" is noted after the promise settles, together with its result, so
  // the notes show whether the callback ran before the user was let go. `rest` is spread last on
  // WorkItem, which lets a scene replace the handlers set above it.
  return (
    <FlagsProvider value={flags}>
      <Mailbox
        ref={list}
        label="Invoices"
        toolbar={<SearchField label="Search" value="" onChange={() => {}} />}
        items={[{ id: 'open', label: line.dayNumber, title: `${line.dayNumber} ${line.patient.name}`, detail: 'Open' }, other]}
        selected="open"
        wide={wide}
        onSelect={async id => note('left', await leave.current?.(() => note('gone to', id), id))}
      >
        <WorkItem
          screen={{ api, permissions, staffId: STAFF[2]?.id ?? '', shell, now: () => new Date(at('11:30')) }}
          line={line}
          timeZone="Asia/Kolkata"
          onChanged={() => note('changed')}
          onLeaveToList={() => {
            note('to the list');
            list.current?.focusList();
          }}
          onStepChange={step => {
            // The pane is wide during the "run" step and goes back to normal on any other step.
            note('step', step);
            setWide(step === 'run');
          }}
          leaveRef={leave}
          {...rest}
        />
      </Mailbox>
    </FlagsProvider>
  );
}

/**
 * One fixed reply for the actions that need a record but whose content doesn't matter to a scene.
 */
const RECORD = entered;

/**
 * The bench is created once per call, so two scenes built from the same invoice have separate
 * bench answers. The `line` stays as it was built; changes come from the bench alone.
 */
function sceneOf({ line, views }: ReturnType<typeof invoiceOf>, props: Given = {}): Scene {
  const bench = benchAnswers(views);
  // Takes the stage of each test from the bench at every call, so that the row and the opened test
  // agree. The field about collected samples is computed from the same bench views and is spread
  // after `line` to replace the value there.
  const read = () => ({
    ...line,
    ...sampleCollectedField(line.tests.map(({ labTestId }) => bench.test(labTestId))),
    tests: line.tests.map(shown => ({ ...shown, stage: bench.test(shown.labTestId).state.stage })),
  });
  return {
    whole: true,
    answers: {
      ...bench,
      staff: STAFF.map(({ id, name }) => ({ id, name })),
      // This and the next two answers come after `...bench` and so replace any of the same name.
      // They return the fixed record without touching the bench, so the stage from `read` stays
      // the same after them.
      notDone: () => RECORD,
      reopen: () => RECORD,
      sloBreachReason: () => RECORD,
      changeTestSource: [],
      chooseChain: undefined,
      getPatientInvoice: () => invoiceView(),
      run: [],
      // The first argument isn't used. A request without an offset starts at 0.
      patientHistory: (_, offset = 0) => historyPage(3, offset),
      // Builds the report from the line as it was created, not from the bench. Released tests go
      // into `tests`, with the labTestId of the line put over the one from reportTest so that both
      // refer to the same test. One unreleased test is enough to fill `pending` with a fixed name.
      // For TESTS that gives one test, ELEC, and one pending name; for DeskReady one test and
      // nothing pending.
      prepareReport: id =>
        preparedReport({
          patientInvoiceId: id,
          tests: line.tests
            .filter(({ stage }) => stage === 'released')
            .map(({ shortCode, labTestId }) => ({ ...reportTest(shortCode), labTestId })),
          pending: line.tests.some(({ stage }) => stage !== 'released') ? ['Thyroid stimulating hormone'] : [],
          balanceDuePaise: line.balanceDuePaise,
        }),
    },
    // `props` comes last, so the permissions and start step of a scene win over anything in
    // `links`.
    shows: links => <Opened {...links} read={read} {...props} />,
  };
}

/**
 * Amounts are in paise, 100 to the rupee, so 80,000 is 800 rupees. The screen's clock is fixed at
 * 11:30, half an hour after `readyAt`.
 */
const due = { readyAt: at('11:00'), balanceDuePaise: 80_000, priority: 'urgent' } as const;

/**
 * Kept apart from the exported scene, which spreads its answers to add the flags.
 */
const everyState = sceneOf(invoiceOf(7, TESTS, due));

/** Two records of this invoice have a flag. */
export const EveryState: Scene = {
  ...everyState,
  answers: {
    ...everyState.answers,
    listFlags: [
      flag(1, { aggregateId: released.id, code: 'NOT_RELEASED' }),
      flag(2, { aggregateId: submitted.id, code: 'NOT_RELEASED' }),
    ],
  },
};

/**
 * Twenty codes. TwentyTests and ManySamples make one test from each, whereas LongCounts uses them
 * as parameters within a test.
 */
const CODES = 'HB TC DC ESR PLT PCV RBS FBS PPBS UREA CREAT URIC CHOL TG HDL LDL BILT ALT AST ALP'.split(' ');

/**
 * Every third test, from index 0, waits for its sample and has no records; that makes 7 waiting
 * and 13 collected. Sample types change after seven tests: indexes 0 to 6 are EDTA whole blood, 7
 * to 13 fluoride plasma and 14 to 19 serum. Waiting tests thus occur with all three types.
 */
export const TwentyTests = sceneOf(
  invoiceOf(
    8,
    CODES.map((code, index) => ({
      test: lineTest(code, index % 3 === 0 ? 'waiting' : 'collected', {
        sampleType: ['EDTA whole blood', 'Fluoride plasma', 'Serum'][Math.floor(index / 7)] ?? '',
        source: BENCH,
      }),
      name: `Test of ${code.toLowerCase()}`,
      records: index % 3 === 0 ? [] : [collected],
    })),
    { ...due, balanceDuePaise: 0 },
  ),
);

/**
 * The four added codes bring the count to 24.
 */
const LONG_CODES = [...CODES, 'MCV', 'MCH', 'MCHC', 'RDW'];

/** Two tests with more results than fit into the window: one to enter and one to revise. */
export const LongCounts = sceneOf(
  invoiceOf(
    11,
    [
      { test: lineTest('CBC', 'collected'), name: 'Complete blood count', parameters: LONG_CODES, records: [collected] },
      {
        test: lineTest('LFT', 'released', { results: LONG_CODES.map(code => value(code, '5')) }),
        name: 'Liver function test',
        records: [collected, entered, released],
      },
    ],
    { balanceDuePaise: 0 },
  ),
);

const FINDING = Array.from({ length: 12 }, (_, line) => `Line ${line + 1} of what was seen.`).join('\n');
/**
 * Twelve codes, T1 to T12, each with a finding of twelve lines, come to 144 lines of text in one
 * test.
 */
const FINDINGS = Array.from({ length: 12 }, (_, index) => `T${index + 1}`);

/**
 * The test is replaced by one whose parameters use the codes of the results above, because a value
 * finds its parameter by code. They have the type "text", which suits a finding with line breaks.
 */
export const LongTexts = sceneOf(
  invoiceOf(12, [
    {
      test: lineTest('CULT', 'collected', { results: FINDINGS.map(code => value(code, FINDING)) }),
      name: 'Culture',
      records: [collected],
      change: {
        test: copiedTest(
          'CULT',
          'Culture',
          FINDINGS.map(code => parameter(code, code, { resultType: 'text' })),
        ),
      },
    },
  ]),
);

export const OneTest = sceneOf(
  invoiceOf(9, [{ test: lineTest('TSH'), name: 'Thyroid stimulating hormone', parameters: ['TSH'] }]),
);

/**
 * Two of the sample types begin alike but differ in the note about food, so a comparison of the
 * whole text keeps them apart. The third test has the builder's default type.
 */
export const ThreeSamples = sceneOf(
  invoiceOf(9, [
    { test: lineTest('FBS', 'waiting', { sampleType: 'Fluoride plasma' }), name: 'Glucose, fasting', parameters: ['FBS'] },
    { test: lineTest('PPBS', 'waiting', { sampleType: 'Fluoride plasma, 2 hours after food' }), name: 'Glucose after food' },
    { test: lineTest('TSH'), name: 'Thyroid stimulating hormone' },
  ]),
);

/**
 * Same tests and balance as EveryState, so the two can be compared to see what cancelling changes.
 */
export const Cancelled = sceneOf(invoiceOf(7, TESTS, { ...due, cancelled: true }));

export const ToCollect = sceneOf(invoiceOf(7, TESTS, due), { start: 'collect' });

/**
 * Each test names its own tube, so grouping by sample type can't shorten the list: twenty tests
 * need twenty samples. In TwentyTests the same codes share three types.
 */
export const ManySamples = sceneOf(
  invoiceOf(
    7,
    CODES.map(code => ({ test: lineTest(code, 'waiting', { sampleType: `Tube for ${code}` }), name: code })),
    due,
  ),
  { start: 'collect' },
);

export const ToPrint = sceneOf(invoiceOf(7, TESTS, due), { start: 'print' });

/**
 * An invoice in the middle of being handed over: two tests are released and the third is still at
 * an outside laboratory. The liver test was revised at 11:10, after its release at 11:00. The
 * report and desk scenes share this invoice, so their handovers and payments have to fit its times
 * and its balance of 350 rupees.
 */
const GIVEN = invoiceOf(
  7,
  [
    {
      test: lineTest('LFT', 'released', {
        results: [
          value('BILT', '1.1', 'normal', 'mg/dL'),
          value('ALT', '88', 'high', 'U/L'),
          value('ALB', '4.1', 'normal', 'g/dL'),
        ],
      }),
      name: 'Liver function test',
      records: [collected, entered, released, step('LabTestRevised', '11:10', { reason: 'Typed under the wrong patient' })],
    },
    {
      test: lineTest('CBC', 'released', { results: [value('high', '16.9', 'high', 'g/dL')] }),
      name: 'Complete blood count',
      records: [collected, entered, released],
    },
    { test: lineTest('TSH', 'collected', { source: OUTLAB }), name: 'Thyroid stimulating hormone', records: [collected] },
  ],
  { stage: 'partly-handed-over', balanceDuePaise: 35_000, revisedSincePatientInvoiceHandover: true },
);

/**
 * The number also becomes the last digit of the time, so it has to stay between 1 and 9: 3 gives
 * 11:03. By default a handover is a printed report with two tests and no phone number.
 */
const handover = (number: number, change: Partial<Handover> = {}): Handover => ({
  id: idOf(600 + number),
  occurredAt: at(`11:0${number}`),
  staffId: idOf(1),
  document: 'patient-invoice-report',
  how: 'printed',
  tests: 2,
  phone: null,
  goAheadReason: null,
  ...change,
});

const report = sceneOf(GIVEN, { view: 'report', title: 'Reports' });

/**
 * The four handovers took place from 11:01 to 11:04, before the revision at 11:10, which agrees
 * with the mark on the line that a result was revised since. They differ in document, way of
 * sending, phone number and number of tests; the third also has a reason for going ahead although
 * money was owed.
 */
export const Report: Scene = {
  ...report,
  answers: {
    ...report.answers,
    getPatientInvoice: invoiceView(undefined, [], {
      handovers: [
        handover(1),
        handover(2, { document: 'patient-invoice' }),
        handover(3, { how: 'digital', phone: '919847012345', tests: 1, goAheadReason: 'Pays tomorrow' }),
        handover(4, { how: 'digital' }),
      ],
    }),
  },
};

/** The patient owes money, also for a test that couldn't be done. */
export const ReportWithNotDone = sceneOf(invoiceOf(7, TESTS, due), { view: 'report', title: 'Reports' });

/**
 * Changes two fields of the line and keeps the views of GIVEN. The mark for a revision since the
 * handover is off, while the copies count as outdated from 11:10, the time of the revision, so the
 * screen has to work from the second field.
 */
const revisedUngiven = sceneOf(
  { ...GIVEN, line: { ...GIVEN.line, revisedSincePatientInvoiceHandover: false, copiesOutdatedSince: at('11:10') } },
  { view: 'report', title: 'Reports', permissions: ['patient-invoice-reports.print'] },
);

/** The only recorded report doesn't contain the revised test. The user may print reports but not see the bench's work. */
export const RevisedUngiven: Scene = {
  ...revisedUngiven,
  answers: {
    ...revisedUngiven.answers,
    getPatientInvoice: invoiceView(undefined, [], {
      handovers: [handover(1, { how: 'digital', phone: '919847012345', tests: 1 })],
    }),
  },
};

const desk = sceneOf(GIVEN, { view: 'desk', title: 'Invoices' });

/**
 * The money has to agree with the line: three items at 400 make 1,200, and after the payment of
 * 850 there remain 350, the 35,000 paise of GIVEN. The money answers come after those of `desk` to
 * replace its general invoice.
 */
export const Desk: Scene = {
  ...desk,
  answers: {
    ...desk.answers,
    ...moneyAnswers(
      invoiceView(invoice({ items: ['LFT', 'CBC', 'TSH'].map((code, index) => item(index, code, code, 400)) }), [
        payment(1, 850),
      ]),
    ),
    invoicingSetup: INVOICING_SETUP,
  },
};

/**
 * Later than the first collection at 09:20 and earlier than the new one at 10:50, so the records
 * below stay in order of time.
 */
const rejected = step('LabTestSampleRejected', '10:40', { reason: 'Haemolysed: pink serum' });

/**
 * Three situations at the collecting step: creatinine, whose last record is a rejection; a blood
 * count that was never collected; and a test whose rejection is followed by a new sample.
 */
const toTakeAgain = invoiceOf(
  7,
  [
    { test: lineTest('CREAT'), name: 'Creatinine', records: [collected, rejected] },
    { test: lineTest('CBC', 'waiting', { sampleType: 'EDTA whole blood' }), name: 'Complete blood count' },
    // Taken again since.
    {
      test: lineTest('TSH', 'collected'),
      name: 'Thyroid stimulating hormone',
      records: [collected, rejected, step('LabTestSampleCollected', '10:50')],
    },
  ],
  due,
);

export const ToCollectAgain = sceneOf(toTakeAgain, { start: 'collect' });

/**
 * The same invoice as seen from the desk. This user may track invoices, see the work list and
 * handle samples, but not enter or approve results.
 */
export const DeskToCollectAgain = sceneOf(toTakeAgain, {
  view: 'desk',
  title: 'Invoices',
  permissions: ['patient-invoices.track', 'work-invoice-list.view', 'lab-test-samples.manage'],
});

/**
 * Unlike DeskToCollectAgain, the user can't view the work list, so collecting has to work without
 * that permission.
 */
export const DeskToCollect = sceneOf(invoiceOf(7, TESTS, due), {
  view: 'desk',
  title: 'Invoices',
  permissions: ['patient-invoices.track', 'lab-test-samples.manage'],
});

/**
 * Tracking is the sole permission here. The exported scene adds a payment of 800 for two items at
 * 400, so everything is paid although the urine test was not done. The step has no reason, unlike
 * the one for uric acid in TESTS.
 */
const deskNotDone = sceneOf(
  invoiceOf(7, [
    { test: lineTest('CBC', 'released'), name: 'Complete blood count', records: [collected, released] },
    { test: lineTest('URE', 'not-done'), name: 'Urine routine', records: [step('LabTestMarkedNotDone', '10:40')] },
  ]),
  { view: 'desk', title: 'Invoices', permissions: ['patient-invoices.track'] },
);

/** The patient has paid for two tests. One of them couldn't be done. */
export const DeskNotDone: Scene = {
  ...deskNotDone,
  answers: {
    ...deskNotDone.answers,
    ...moneyAnswers(
      invoiceView(invoice({ items: ['CBC', 'URE'].map((code, index) => item(index, code, code, 400)) }), [payment(1, 800)]),
    ),
  },
};

/**
 * The one test is released, so the prepared report has nothing pending, and the user may both
 * track the invoice and print it.
 */
export const DeskReady = sceneOf(
  invoiceOf(7, [{ test: lineTest('TSH', 'released'), name: 'Thyroid stimulating hormone', records: [collected, released] }]),
  { view: 'desk', title: 'Invoices', permissions: ['patient-invoices.track', 'patient-invoice-reports.print'] },
);
