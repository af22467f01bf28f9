/*
 * Shows ByRunScreen twice through one factory, with five waiting tests from three departments and
 * with an empty worklist. The fake answers take their runs from the same three tests as the
 * worklist, so a test on the screen finds its runs.
 */
import { ByRunScreen } from '../../../src/laboratory/runs/by-run-screen.tsx';
import { BLOOD_COUNT, GLUCOSE, record, runTest, URINE } from '../../made-up-bench.ts';
import { worklistTest } from '../../made-up-worklist.ts';
import type { Scene } from '../../scene.ts';

const waiting = [
  ...[1, 2, 3].map(number => worklistTest(number, 'Haematology', { test: BLOOD_COUNT })),
  worklistTest(4, 'Clinical pathology', { test: URINE, sentBackNote: 'Please look at the casts again.' }),
  worklistTest(1, 'Biochemistry', { test: GLUCOSE, priority: 'stat', slo: { status: 'breached', minutesLeft: -12 } }),
];

const TESTS = [BLOOD_COUNT, URINE, GLUCOSE];

const scene = (worklist: typeof waiting): Scene => ({
  whole: true,
  answers: {
    worklist,
    save: labTestId => record(labTestId, 'saved'),
    // A known id gives three runs, numbered 1 to 3. An id outside TESTS gives an empty list.
    run: testId => TESTS.filter(test => test.testId === testId).flatMap(test => [1, 2, 3].map(number => runTest(number, test))),
  },
  shows: ({ api, shell }) => <ByRunScreen api={api} permissions={['lab-test-sources.change']} shell={shell} />,
});

export const Waiting = scene(waiting);

export const Nothing = scene([]);
