/*
 * Shows RunEntry, the entry of one test for many patients, with runs of different width, length
 * and content. Rows are built first, and `scene` then derives a bench view for each row under the
 * same labTestId, so the list and the single test agree. Submitting marks ids as released, and the
 * next request for the run leaves those rows out. The last scenes serve to measure typing speed
 * and to show long or multi-line answers.
 */
import type { RunTest } from '@orvane/application';
import { Mailbox, Table, Td, ValueField } from '@orvane/ui-kit';
import { RunEntry } from '../../../src/laboratory/runs/run-entry.tsx';
import {
  BLOOD_COUNT,
  benchAnswers,
  copiedTest,
  GLUCOSE,
  labSource,
  labTestView,
  parameter,
  result,
  rule,
  runTest,
  SEROLOGY,
  URINE,
} from '../../made-up-bench.ts';
import { at } from '../../made-up-invoices.ts';
import type { Scene } from '../../scene.ts';

const NAMES = [
  'Asha Pillai',
  'Anil Thomas',
  'Sree Padmanabhadasa Vanchipala Marthanda Varma Kulasekhara Perumal',
  'Fathima Beevi',
  'Ravi Menon',
  'Lakshmi Kutty Amma',
  'Joseph Kurian',
  'Baby of Nisha Rajan',
  'Mohammed Haneefa',
  'Devaki Antharjanam',
];

/** Creates a run with ten patients. The keys of `changes` are the positions of the rows. */
const rowsOf = (test: RunTest['test'], changes: Partial<Record<number, Partial<RunTest>>> = {}): RunTest[] =>
  NAMES.map((name, index) => {
    // Test numbers start at 1 but the keys of `changes` at 0, so key 4 belongs to test number 5.
    const row = runTest(index + 1, test, changes[index]);
    // The name is set after the changes. A change that replaces the patient, as in row 4 of
    // BloodCount, therefore keeps its other fields but still gets the name from NAMES.
    return { ...row, patient: { ...row.patient, name } };
  });

const SOURCES = [labSource('a', 'Analyser, main bench'), labSource('b', 'Analyser, emergency')];

const scene = (rows: RunTest[]): Scene => {
  const bench = benchAnswers(rows.map((row, index) => labTestView(index + 1, row.test, { labTestId: row.labTestId })));
  // Created once per scene and not per render, so submitted rows stay away when the component
  // mounts again.
  const released = new Set<string>();
  return {
    whole: true,
    answers: {
      ...bench,
      // A function rather than a fixed list, because the set has to be read at each request. With
      // ten rows and two submitted, the next request returns eight.
      run: () => rows.filter(({ labTestId }) => !released.has(labTestId)),
      submit: tests => {
        for (const { labTestId } of tests) released.add(labTestId);
        return [];
      },
      changeTestSource: [],
    },
    shows: ({ api, note, shell }) => (
      <Mailbox
        label="Runs"
        narrow
        items={[{ id: '1', label: 'Run', title: rows[0]?.test.name }]}
        selected="1"
        onSelect={() => {}}
      >
        <RunEntry api={api} testId="1" shell={shell} canChangeSource onClose={() => note('closed')} />
      </Mailbox>
    ),
  };
};

/**
 * Indexing an array can give undefined under strict index checks, hence the fallback to null. All
 * rows start on the first source and can choose between both.
 */
export const Glucose = scene(rowsOf(GLUCOSE).map(row => ({ ...row, source: SOURCES[0] ?? null, sources: SOURCES })));

const FULL = [result('HB', '16.1'), result('RBC', '4.4'), result('PCV', '34'), result('RDW', '14')];

/**
 * Rows 0, 7 and 9 stay unchanged for comparison. Row 4 takes its patient from runTest(5), the
 * number that row has anyway, so that only `held` differs. Row 5 carries its own copy of the test
 * with the first three parameters and haemoglobin in g/L, so the rows of this run don't share one
 * set of columns and units.
 */
export const BloodCount = scene(
  rowsOf(BLOOD_COUNT, {
    1: { priority: 'stat', results: FULL, remark: 'Slightly haemolysed.' },
    2: {
      priority: 'urgent',
      results: [result('HB', '6.1'), result('RBC', '41')],
      sentBackNote: 'Please repeat from the second tube.',
      isUnchangedSinceSentBack: true,
    },
    3: { stage: 'submitted', results: FULL, patientNow: { sex: 'male', age: { value: 34, unit: 'years' } } },
    4: { patient: { ...runTest(5, BLOOD_COUNT).patient, held: false } },
    5: {
      test: {
        ...BLOOD_COUNT,
        parameters: BLOOD_COUNT.parameters.slice(0, 3).map(one => (one.code === 'HB' ? { ...one, unit: 'g/L' } : one)),
      },
    },
    6: {
      stage: 'in-progress',
      results: FULL,
      earlierNotDoneReason: 'Reagent failed its control.',
      isUnchangedSinceSentBack: true,
    },
    8: { split: true, results: FULL },
  }),
);

/**
 * Adds eight numeric parameters and one text parameter to those of the blood count. The text
 * column comes last, so a slice of the first columns, as in TenColumns, leaves it out.
 */
const MANY = copiedTest('DIFF', 'Complete blood count with differential', [
  ...BLOOD_COUNT.parameters,
  ...['NEUT', 'LYMPH', 'MONO', 'EOS', 'BASO', 'PLT', 'MPV', 'ESR'].map(code =>
    parameter(code, `${code} of the whole blood`, { unit: '%', rules: [rule(1, 60)] }),
  ),
  parameter('SMEAR', 'Peripheral smear', { resultType: 'text' }),
]);

export const Wide = scene(
  rowsOf(MANY, {
    0: { results: [result('HB', '6.1'), result('RBC', '4.4'), result('PCV', '40'), result('SMEAR', 'Normocytic')] },
  }),
);

/** The maximum number of columns that fit next to a list. */
export const TenColumns = scene(
  rowsOf(
    { ...MANY, parameters: MANY.parameters.slice(0, 10) },
    { 0: { results: [result('HB', '13.1'), result('RBC', '150000')] } },
  ),
);

/**
 * Without rows there is no first test to take a name from, so the list item has no title.
 */
export const Empty = scene([]);

/** One patient has two samples, and several others have none yet. */
export const Samples = scene([
  ...[1, 2, 3].map(number => runTest(number, GLUCOSE)),
  runTest(4, GLUCOSE, { patient: runTest(1, GLUCOSE).patient, collectedAt: at('14:05') }),
  ...Array.from({ length: 40 }, (_, index) => runTest(index + 5, GLUCOSE, { stage: 'waiting', collectedAt: null })),
]);

/**
 * Shared by Long and BareFields, so that both draw the same 400 rows and their timings can be
 * compared.
 */
const LONG = Array.from({ length: 400 }, (_, index) => runTest(index + 1, GLUCOSE));

/** A run with 400 patients, for measuring how fast it reacts to typing. */
export const Long = scene(LONG);

/** The same text boxes without any logic. Their speed is the lower limit for the measurement. */
export const BareFields: Scene = {
  shows: () => (
    <Table aria-label="Bare fields">
      <tbody>
        {LONG.map(({ labTestId, dayNumber }) => (
          <tr key={labTestId}>
            <Td>{dayNumber}</Td>
            <Td>
              <ValueField label={`${dayNumber} Glucose, fasting`} size="sm" />
            </Td>
          </tr>
        ))}
      </tbody>
    </Table>
  ),
};

const ANSWERS = [
  { HIV: 'Non-reactive', VDRL: 'Weakly positive' },
  { HIV: 'Non-reactive (sample haemolysed, not valid)', VDRL: 'Negative' },
  { HIV: 'Reactive', VDRL: 'Negative' },
];

/**
 * The array serves as the `changes` record: its indexes 0 to 2 are the row positions. The
 * remaining seven rows find nothing there and stay empty.
 */
export const LongAnswers = scene(
  rowsOf(
    SEROLOGY,
    ANSWERS.map(({ HIV, VDRL }) => ({ results: [result('HIV', HIV), result('VDRL', VDRL)] })),
  ),
);

/**
 * The result has two line breaks and so three lines. The first row also has its own day.
 */
export const Lines = scene(
  rowsOf(URINE, { 0: { results: [result('MICRO', 'Pus cells 1\n2 casts\nNo crystals')], day: '2026-11-07' } }),
);
