// Made-up tests for scenes in which results are entered and revised.
import type { LabTestRecord, LabTestView, RunTest, WorkInvoiceLine } from '@orvane/application';
import type { CopiedParameter, CopiedRule, CopiedTest, ResultEntry } from '@orvane/contracts';
import type { Answers } from './made-up-bridge.ts';
import { at, invoiceLine, TODAY } from './made-up-invoices.ts';
import { idOf } from './made-up-lab.ts';

/**
 * The id is built from the two bounds, so `rule(10, 40)` gets "10 to 40", and an open lower bound
 * gives "null to 40". Rules with equal bounds therefore share an id unless `change`, which is
 * spread last, supplies another one.
 */
export const rule = (low: number | null, high: number | null, change: Partial<CopiedRule> = {}): CopiedRule => ({
  id: `${low} to ${high}`,
  sex: null,
  ageFrom: null,
  ageTo: null,
  low,
  high,
  verified: true,
  ...change,
});

/** A test parameter. Its result is a number by default, and its order follows the list of parameters. */
export const parameter = (code: string, name: string, change: Partial<CopiedParameter> = {}): CopiedParameter => ({
  code,
  name,
  order: 0,
  resultType: 'number',
  options: [],
  unit: '',
  method: '',
  decimals: null,
  referenceText: '',
  formula: null,
  fixedNote: '',
  conditionalNotes: [],
  rules: [],
  ...change,
});

/**
 * Each parameter gets its position in the list as its order, so an order set earlier through
 * `parameter` is overwritten. Parameters passed in `change` replace the whole list and keep their
 * own order. The department and sample are those of a blood count by default, so tests of other
 * departments replace these fields together, as `URINE` and `GLUCOSE` do.
 */
export const copiedTest = (
  shortCode: string,
  name: string,
  parameters: CopiedParameter[],
  change: Partial<CopiedTest> = {},
): CopiedTest => ({
  testId: shortCode,
  shortCode,
  name,
  departmentCode: 'HAEM',
  departmentName: 'Haematology',
  departmentOrder: 1,
  sampleType: 'EDTA whole blood',
  sloMinutes: 240,
  entryOrder: null,
  parameters: parameters.map((one, order) => ({ ...one, order })),
  ...change,
});

/**
 * The printed range and the rule come from the same two numbers, so they can't disagree: 80 and
 * 100 give the text "80 - 100" and a rule with the id "80 to 100". The formula refers to other
 * parameters by their codes, so renaming a code means changing the formula too.
 */
const ratio = (code: string, name: string, unit: string, formula: string, low: number, high: number) =>
  parameter(code, name, {
    resultType: 'calculated',
    unit,
    formula,
    decimals: 1,
    referenceText: `${low} - ${high}`,
    rules: [rule(low, high)],
  });

/** A blood count with three typed values, two calculated values, and one parameter without a reference range. */
export const BLOOD_COUNT = copiedTest('CBC', 'Complete blood count', [
  parameter('HB', 'Haemoglobin', {
    unit: 'g/dL',
    referenceText: 'Male 13 - 17, Female 12 - 15',
    rules: [rule(13, 17, { id: 'men', sex: 'male' }), rule(12, 15, { id: 'women', sex: 'female' })],
    conditionalNotes: [{ condition: { op: '<', value: 7 }, text: 'Severe anaemia: the treating doctor should be told at once.' }],
  }),
  parameter('RBC', 'Red cells', { unit: '10⁶/µL', referenceText: '3.8 - 5.8', rules: [rule(3.8, 5.8)] }),
  parameter('PCV', 'Packed cell volume', { unit: '%', referenceText: '36 - 50', rules: [rule(36, 50)] }),
  ratio('MCV', 'Mean cell volume', 'fL', 'PCV * 10 / RBC', 80, 100),
  ratio('MCH', 'Mean cell haemoglobin', 'pg', 'HB * 10 / RBC', 27, 32),
  parameter('RDW', 'Red cell distribution width', { unit: '%' }),
]);

/**
 * No parameter here has a numeric rule. Sugar is the one that lists its normal options; the colour
 * has options without a normal one, and the microscopy is free text.
 */
export const URINE = copiedTest(
  'URINE',
  'Urine routine',
  [
    parameter('COLOUR', 'Colour', { resultType: 'choice', options: ['Pale yellow', 'Yellow', 'Amber', 'Red'] }),
    parameter('SUGAR', 'Sugar', {
      resultType: 'choice',
      options: ['Nil', 'Trace', 'Present (+)', 'Present (++)'],
      normalOptions: ['Nil'],
      referenceText: 'Nil',
    }),
    parameter('MICRO', 'Microscopy', { resultType: 'text', referenceText: 'Pus cells 0 - 5 /HPF' }),
  ],
  { departmentCode: 'CLIN', departmentName: 'Clinical pathology', departmentOrder: 2, sampleType: 'Urine' },
);

/** A test whose answers can be longer than their box. */
export const SEROLOGY = copiedTest('SERO', 'Serology', [
  parameter('HIV', 'HIV 1 and 2 antibodies', {
    resultType: 'choice',
    options: ['Non-reactive (sample haemolysed, not valid)', 'Non-reactive', 'Reactive'],
    normalOptions: ['Non-reactive'],
  }),
  parameter('VDRL', 'VDRL', {
    resultType: 'choice',
    options: ['Negative', 'Positive', 'Weakly positive'],
    normalOptions: ['Negative'],
  }),
]);

/**
 * The test and its parameter have different codes. Results must use GLUF, while ids built from the
 * test use FBS, as in "1 FBS".
 */
export const GLUCOSE = copiedTest(
  'FBS',
  'Glucose, fasting',
  [parameter('GLUF', 'Glucose, fasting', { unit: 'mg/dL', referenceText: '70 - 99', rules: [rule(70, 99)] })],
  { departmentCode: 'BIO', departmentName: 'Biochemistry', departmentOrder: 0, sampleType: 'Fluoride plasma' },
);

/**
 * The value is text even for a number, as in `result('HB', '2.1')`. The code has to be that of a
 * parameter of the test, because it is what ties the two together.
 */
export const result = (code: string, value: string, change: Partial<ResultEntry> = {}): ResultEntry => ({
  code,
  value,
  calculatedOverride: false,
  markOverride: null,
  ...change,
});

/**
 * `labTestView` copies these defaults one level deep, so views share the empty arrays in here.
 * Replace an array instead of pushing to it, or other views change too. `sampleCollectedField`
 * also compares against this `latestId` to recognise a test that no request has changed yet.
 */
const STATE: LabTestView['state'] = {
  stage: 'collected',
  collections: [],
  clockStartedAt: at('09:40'),
  releasedAt: null,
  version: 0,
  results: [],
  remark: '',
  sentBackNote: null,
  earlierNotDoneReason: null,
  isUnchangedSinceSentBack: false,
  sloBreachReasons: [],
  latestId: 'collected',
  claimedBy: null,
  versions: [],
};

/** A test on the invoice with this day number. Its sample is collected by default. */
export function labTestView(
  number: number,
  test: CopiedTest,
  { state, ...change }: Partial<Omit<LabTestView, 'state'>> & { state?: Partial<LabTestView['state']> } = {},
): LabTestView {
  // These fields depend on the day number alone, so tests made with the same number belong to the
  // same invoice and patient.
  const { patientInvoiceId, number: patientInvoiceNumber, dayNumber, placedAt, patient, priority } = invoiceLine(number);
  // The state is merged by itself, so a caller can set one field of it and keep the other
  // defaults. The remaining fields are replaced whole: a `patient` in `change` must bring its own
  // `ageDays`, because the default of 12,418 days, about 34 years, is lost with the rest. The id
  // joins the number and the short code, so the same test twice on one invoice gets one id.
  return {
    labTestId: `${number} ${test.shortCode}`,
    patientInvoiceId,
    patientInvoiceNumber,
    dayNumber,
    placedAt,
    patient: { ...patient, ageDays: 12_418 },
    priority,
    test,
    state: { ...STATE, ...state },
    records: [],
    chains: null,
    recordIds: [],
    previous: {},
    staffNames: {},
    lacksSignatory: false,
    ...change,
  };
}

/** A machine or lab that runs tests. */
export const labSource = (id: string, name: string): RunTest['sources'][number] => ({
  id,
  name,
  kind: 'in-house',
  equipmentId: id,
  vendorId: null,
  retired: false,
});

/** The same test as a row of a run. */
export function runTest(number: number, test: CopiedTest, change: Partial<RunTest> = {}): RunTest {
  // The view is made without changes, so a row starts as a collected test with no results.
  // Anything else has to come through `change`.
  const { state, ...view } = labTestView(number, test);
  const { labTestId, patientInvoiceId, patientInvoiceNumber, dayNumber, placedAt, patient, priority } = view;
  const { stage, results, remark, sentBackNote, earlierNotDoneReason, isUnchangedSinceSentBack, latestId } = state;
  // A row has the state's fields at its top level, so `change` sets `stage` or `results` directly
  // and not inside `state`. The collection time is the moment the clock started, 09:40 by default.
  return {
    labTestId,
    patientInvoiceId,
    patientInvoiceNumber,
    dayNumber,
    placedAt,
    patient,
    priority,
    test,
    stage,
    results,
    remark,
    sentBackNote,
    earlierNotDoneReason,
    isUnchangedSinceSentBack,
    latestId,
    collectedAt: state.clockStartedAt,
    source: null,
    sources: [],
    ...change,
  };
}

/**
 * The ids are the parts that vary. `benchAnswers` returns this same type and time for a save, a
 * collection or a rejection too, so a scene can't tell from the record what was done.
 */
export const record = (labTestId: string, id: string): LabTestRecord => ({
  id,
  type: 'LabTestSubmitted',
  labTestId,
  labBusinessDay: TODAY,
  after: null,
  staffId: idOf(3),
  occurredAt: at('11:00'),
});

/** The field `wasSampleCollected` of an invoice with these tests. Each change in the fake back end gives a test a new `latestId`. */
export const sampleCollectedField = (tests: readonly LabTestView[]): Pick<WorkInvoiceLine, 'wasSampleCollected'> =>
  tests.some(({ state }) => state.stage !== 'waiting' || state.latestId !== STATE.latestId) ? { wasSampleCollected: true } : {};

/**
 * A fake back end that stores what is saved for these tests. Submitted tests are released at once, unless `submitted` says that
 * they need approval.
 */
export function benchAnswers(tests: LabTestView[], submitted: 'released' | 'submitted' = 'released') {
  // The map belongs to one call, so two fake back ends don't see each other's changes. Of tests
  // with the same id, the last one is kept.
  const held = new Map(tests.map(test => [test.labTestId, test]));
  // One counter serves all the tests, so ids don't repeat within a back end: the first change
  // gives "record 1" and the next gives "record 2", whichever tests they concern.
  let records = 0;
  function change(labTestId: string, state: Partial<LabTestView['state']>): LabTestRecord {
    const test = held.get(labTestId);
    if (!test) throw new Error('TEST_NOT_FOUND');
    const latestId = `record ${++records}`;
    // The new `latestId` is written after `state`, so a caller can't override it, and the record
    // returned below has the same id. The test is replaced by a new object, which leaves the view
    // that was passed in as it was.
    held.set(labTestId, { ...test, state: { ...test.state, ...state, latestId } });
    return record(labTestId, latestId);
  }
  return {
    test(labTestId) {
      const test = held.get(labTestId);
      if (!test) throw new Error('TEST_NOT_FOUND');
      return test;
    },
    // Saving a submitted test leaves it submitted, so a correction during approval doesn't send it
    // back to the bench. From another stage it becomes in progress. An unknown id passes the first
    // check as not submitted and is then refused by `change`.
    save: (labTestId, _, results, remark) => {
      const isSubmitted = held.get(labTestId)?.state.stage === 'submitted';
      return change(labTestId, { stage: isSubmitted ? 'submitted' : 'in-progress', results, remark });
    },
    // The tests change one after another. If an id is unknown, the error stops the loop, and the
    // tests before it stay collected.
    collect: labTestIds => labTestIds.map(labTestId => change(labTestId, { stage: 'collected' })),
    // Just the stage goes back, so results and the remark are kept. The `latestId` does change,
    // which is how `sampleCollectedField` still knows that a sample was once collected.
    reject: labTestId => change(labTestId, { stage: 'waiting' }),
    undoCollection: labTestId => change(labTestId, { stage: 'waiting' }),
    // Of each seen test only the id is used, so a submission based on an old version is accepted
    // as well.
    submit: seen => seen.map(({ labTestId }) => change(labTestId, { stage: submitted })),
  } satisfies Answers;
}
