/*
 * Defines scenes in which samples are collected and results entered in a fake lab that remembers
 * each step. `labOf` creates the ordered tests and hands them to the bench answers, which hold the
 * state. The invoice list, the worklist and the run all read that state again on every request, so
 * a step taken on one shows on the others. `scene` combines a starting stage, a screen and
 * optionally other orders.
 */
import { ByRunScreen } from '../../../src/laboratory/runs/by-run-screen.tsx';
import { WorklistScreen, type WorklistScreenProps } from '../../../src/laboratory/worklist/worklist-screen.tsx';
import { benchAnswers, copiedTest, labTestView, parameter, runTest, sampleCollectedField } from '../../made-up-bench.ts';
import { BOARD, HALF_PAST_NOON } from '../../made-up-board.ts';
import type { Answers } from '../../made-up-bridge.ts';
import { dayPage, invoiceLine, lineTest } from '../../made-up-invoices.ts';
import { idOf } from '../../made-up-lab.ts';
import { worklistTest } from '../../made-up-worklist.ts';
import type { Scene } from '../../scene.ts';

/** Creates a test that accepts every value, so that no dialog asks about unusual results. */
const testOf = (code: string, ...values: string[]) => {
  // Each given name serves as both the code and the name of a parameter.
  const parameters = values.map(value => parameter(value, value));
  return copiedTest(code, code, parameters);
};
const [FBS, URIC, LIPID] = [testOf('FBS', 'Glucose'), testOf('URIC', 'Uric acid'), testOf('LIPID', 'HDL', 'LDL', 'VLDL')];
/** A test whose sample is taken after lunch. */
const PPBS = testOf('PPBS', 'Glucose after food');
/** The tests ordered for each patient. The last patient has come after lunch, and no sample of hers is taken yet. */
const ORDERED = [[FBS, LIPID], [FBS, URIC, LIPID], [PPBS, URIC, FBS], [LIPID, PPBS], [FBS], [PPBS]];

/** The patients have their sugar measured before and after food. */
const SUGAR_TWICE = [
  { ...testOf('PPBS', 'Glucose'), sampleType: 'Fluoride plasma, 2 hours after food' },
  { ...FBS, sampleType: 'Fluoride plasma' },
  { ...URIC, sampleType: 'Serum' },
];

/** A fake lab that stores what is done in it. */
function labOf(stage: 'waiting' | 'collected', tests = ORDERED): Answers {
  // The position in the list gives the patient's number, starting at 1. `PPBS` is recognised by
  // object identity, so it waits even where other samples are collected. The copy in `SUGAR_TWICE`
  // is a different object and takes the given stage.
  const ordered = tests.flatMap((tests, index) =>
    tests.map(test => labTestView(index + 1, test, { state: { stage: test === PPBS ? 'waiting' : stage } })),
  );
  const bench = benchAnswers(ordered);
  // `ordered` supplies only the ids. The state is fetched from the bench each time, because the
  // first views grow old as soon as something is entered.
  const read = () =>
    ordered.map(({ labTestId }) => {
      const { test, state } = bench.test(labTestId);
      // A test is filled when it has as many non-empty values as parameters. LIPID has three, so
      // two values are not enough, and a value that was emptied does not count.
      const filled = state.results.filter(({ value }) => value !== '').length === test.parameters.length;
      // The number is read back from the id, which must therefore begin with it, followed by a
      // space.
      return { number: Number(labTestId.split(' ')[0]), labTestId, test, state, filled };
    });
  // A test that still waits for its sample cannot be filled in, and a submitted one is left out as
  // well.
  const toFill = () => read().filter(({ state }) => state.stage === 'collected' || state.stage === 'in-progress');
  return {
    ...BOARD,
    ...bench,
    workInvoiceList: (_, ids) => {
      // `Map.groupBy` keeps the order in which numbers first appear, so the lines follow the order
      // of the patients.
      const lines = [...Map.groupBy(read(), ({ number }) => number)].map(([number, tests]) =>
        invoiceLine(number, {
          ...sampleCollectedField(tests.map(({ labTestId }) => bench.test(labTestId))),
          tests: tests.map(({ test: { shortCode, sampleType }, state, filled }) =>
            lineTest(shortCode, state.stage, { labTestId: shortCode, sampleType, ...(filled && { filled }) }),
          ),
        }),
      );
      // The requested day is ignored. Without ids every line is returned, and with an empty list
      // none.
      return dayPage(lines.filter(({ patientInvoiceId: id }) => !ids || ids.includes(id)));
    },
    openWorkInvoices: [],
    worklist: () =>
      toFill().map(({ number, labTestId, test, state: { stage } }) =>
        worklistTest(number, test.departmentName, { labTestId, test, stage }),
      ),
    // A run takes one kind of test across all patients, so each entry carries the patient's
    // number.
    run: testId =>
      toFill()
        .filter(({ test }) => test.testId === testId)
        .map(({ number, test, state: { stage, results, latestId } }) => runTest(number, test, { stage, results, latestId })),
  };
}

/** The getter creates a new lab each time the scene is opened. */
const scene = (stage: Parameters<typeof labOf>[0], shows: Scene['shows'], tests?: typeof ORDERED): Scene => ({
  whole: true,
  get answers() {
    // If `tests` is undefined, the default of `labOf` applies and the lab starts with `ORDERED`.
    return labOf(stage, tests);
  },
  shows,
});

/**
 * Takes the view first and returns the `shows` function, so `Enter` and `Collect` share one screen
 * and its permissions.
 */
const worklist =
  (view: WorklistScreenProps['view']): Scene['shows'] =>
  ({ api, shell }) => (
    <WorklistScreen
      api={api}
      shell={shell}
      staffId={idOf(2)}
      permissions={['work-invoice-list.view', 'lab-test-samples.manage', 'lab-test-results.enter']}
      now={HALF_PAST_NOON}
      view={view}
    />
  );

/**
 * Samples are already collected here, except those for `PPBS`.
 */
export const Enter = scene('collected', worklist('enter'));
export const Collect = scene('waiting', worklist('collect'));
/** The user only collects samples. */
export const CollectSugarTwice = scene(
  'waiting',
  ({ api, shell }) => (
    <WorklistScreen api={api} shell={shell} staffId={idOf(2)} permissions={['lab-test-samples.manage']} view="collect" />
  ),
  [SUGAR_TWICE, SUGAR_TWICE],
);
export const Run = scene('collected', ({ api, shell }) => <ByRunScreen api={api} shell={shell} permissions={[]} />);
