/*
 * Runs the ResultEntry form for many sets of tests, inside a mailbox that the user can leave and
 * open again. InPane gives the form a shared ref, and the list and the back button go through that
 * ref instead of closing the form themselves. The scene factory passes the same tests to InPane
 * and to the fake answers, because the form gets only ids and has to find the data through the
 * API. Later scenes pass their own answers, to set the stage that a test reaches on submission.
 */
import type { LabTestView } from '@orvane/application';
import { Button, DetailCrumb, DetailPane, Mailbox } from '@orvane/ui-kit';
import { useRef, useState } from 'react';
import { ResultEntry } from '../../../src/laboratory/entry/result-entry.tsx';
import type { Leave } from '../../../src/saving/use-leave-warning.ts';
import {
  BLOOD_COUNT,
  benchAnswers,
  copiedTest,
  GLUCOSE,
  labTestView,
  parameter,
  result,
  rule,
  SEROLOGY,
  URINE,
} from '../../made-up-bench.ts';
import { at } from '../../made-up-invoices.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

type InPaneProps = SceneLinks & { tests: LabTestView[]; startAt?: string; readOnly?: boolean };

/** The form for entering results, next to the list of invoices and below a back button, as in the application. */
function InPane({ api, note, tests, startAt, readOnly }: InPaneProps) {
  // The form gets this as leaveRef. Whoever wants to leave passes the closing as a callback, so
  // the form can ask about unsaved values first. While the ref is null, such a request does
  // nothing.
  const leave = useRef<Leave>(null);
  const [open, setOpen] = useState(true);
  // The arguments say why the form closed and go into the note: 'for' with an id from the list, or
  // 'nothing left' with the ids that the form was working on.
  function close(...why: unknown[]) {
    note('closed', ...why);
    setOpen(false);
  }
  // Only the first invoice can be open. Choosing another row asks to close the form, and the
  // button then opens the first one again.
  return (
    <Mailbox
      label="Invoices"
      items={[
        { id: '1', label: 'R1-001', title: 'Asha Pillai' },
        { id: '2', label: 'R1-002', title: 'Anil Thomas' },
        { id: '3', label: 'R1-003', title: 'Ravi Menon' },
      ]}
      selected={open ? '1' : null}
      onSelect={id => leave.current?.(() => close('for', id), id)}
      nothingOpen={<Button onClick={() => setOpen(true)}>Open</Button>}
    >
      <DetailPane title="Asha Pillai">
        <DetailCrumb up={{ label: 'R1-001 Asha Pillai', onUp: () => leave.current?.(close) }} here="Enter results" />
        <ResultEntry
          api={api}
          labTestIds={tests.map(({ labTestId }) => labTestId)}
          timeZone="Asia/Kolkata"
          onClose={close}
          leaveRef={leave}
          readOnly={readOnly}
          testNote={({ test }) => `${test.sampleType}, collected 9:40 am`}
          stack={{
            startAt,
            // Only VITD gets a group. For other tests null means that they belong to none.
            groupOf: ({ test }) => (test.shortCode === 'VITD' ? { key: 'outlab', name: 'Kerala Reference Laboratories' } : null),
            onNothingLeft: ids => close('nothing left', ids),
          }}
        />
      </DetailPane>
    </Mailbox>
  );
}

/**
 * The answers default to the tests themselves. A scene that needs other answers has to pass an
 * empty object for the props, and should build both from the same list.
 */
const scene = (
  tests: LabTestView[],
  props: Pick<InPaneProps, 'startAt' | 'readOnly'> = {},
  answers = benchAnswers(tests),
): Scene => ({
  whole: true,
  answers,
  shows: links => <InPane {...links} tests={tests} {...props} />,
});

/**
 * The reference text has three bands, but the rule covers only the sufficient one, 30 to 100.
 */
const VITAMIN = copiedTest(
  'VITD',
  'Vitamin D, 25-hydroxy',
  [
    parameter('VITD', 'Vitamin D', {
      unit: 'ng/mL',
      referenceText: 'Deficient: < 20\nInsufficient: 20 - 29\nSufficient: 30 - 100',
      rules: [rule(30, 100)],
    }),
  ],
  {
    departmentCode: 'BIO',
    departmentName: 'Biochemistry',
  },
);

const before = (value: string) => ({ value, placedAt: at('10:00', '2026-11-03') });

/**
 * The test from the other laboratory comes first in the list, before two that have no group. In
 * the blood count only HB and RBC have an earlier value, so rows with and without one stand
 * together.
 */
export const Panel = scene([
  labTestView(1, VITAMIN),
  labTestView(1, BLOOD_COUNT, { priority: 'stat', previous: { HB: before('12.5'), RBC: before('4.1') } }),
  labTestView(1, GLUCOSE, { previous: { GLUF: before('92') } }),
]);

/**
 * One test was sent back with a note and has a remark, and the other is already submitted, so two
 * stages share one form.
 */
export const WithText = scene([
  labTestView(1, URINE, {
    state: {
      stage: 'in-progress',
      results: [result('COLOUR', 'Amber')],
      remark: 'Sample taken at home.',
      sentBackNote: 'Please look at the casts again.',
    },
  }),
  labTestView(1, BLOOD_COUNT, {
    state: { stage: 'submitted', results: [result('HB', '13.1'), result('RBC', '4.4'), result('PCV', '39')] },
  }),
]);

export const SubmittedText = scene([
  labTestView(1, URINE, { state: { stage: 'submitted', results: [result('COLOUR', 'Amber')] } }),
]);

/** The microscopy was too long, so only its beginning was saved. */
export const WithoutEnd = scene([
  labTestView(1, URINE, {
    state: {
      stage: 'in-progress',
      results: [result('COLOUR', 'Amber'), result('SUGAR', 'Nil'), result('MICRO', 'Pus cells 8 - 10 /HPF… [end missing]')],
    },
  }),
]);

/**
 * An option outside normalOptions is not normal: 'Mixed infection' is such a case, while
 * 'Non-reactive' is a normal answer.
 */
const MALARIA = copiedTest('MP', 'Malarial parasite', [
  parameter('MP', 'Malarial parasite', {
    resultType: 'choice',
    options: ['Not seen', 'P. falciparum', 'Mixed infection'],
    normalOptions: ['Not seen'],
  }),
  parameter('HIV', 'HIV 1 and 2 antibodies', {
    resultType: 'choice',
    options: ['Non-reactive', 'Reactive'],
    normalOptions: ['Non-reactive'],
  }),
]);

/** Results in words, in the narrow column for numbers. */
export const ResultsInWords = scene([
  labTestView(1, MALARIA, {
    state: { stage: 'in-progress', results: [result('MP', 'Mixed infection'), result('HIV', 'Non-reactive')] },
  }),
]);

/**
 * The first answer is a whole phrase and the second a single word, so both lengths can be seen in
 * one table.
 */
export const LongAnswer = scene([
  labTestView(1, SEROLOGY, {
    state: {
      stage: 'in-progress',
      results: [result('HIV', 'Non-reactive (sample haemolysed, not valid)'), result('VDRL', 'Negative')],
    },
  }),
]);

/**
 * The text groups its digits in the Indian way: 1,50,000 is the 150_000 of the rule. The 90000
 * typed below is therefore under the lower limit.
 */
const PLATELETS = copiedTest('PLT', 'Platelet count', [
  parameter('PLT', 'Platelet count', { unit: '/µL', referenceText: '1,50,000 - 4,50,000', rules: [rule(150_000, 450_000)] }),
]);

/** In a narrow window, the range is wider than its column. */
export const LongRange = scene([
  labTestView(1, PLATELETS, { state: { stage: 'in-progress', results: [result('PLT', '90000')] } }),
]);

/**
 * The form is told to start at the second test by its id, not by its position.
 */
export const StartingAtUrine = scene([labTestView(1, BLOOD_COUNT), labTestView(1, URINE)], { startAt: '1 URINE' });

/**
 * Three values and a remark are in place, and the stage alone marks the test as released.
 */
export const Released = scene([
  labTestView(1, BLOOD_COUNT, {
    state: {
      stage: 'released',
      results: [result('HB', '9.1'), result('RBC', '4.4'), result('PCV', '39')],
      remark: 'Seen by Dr. Thomas.',
    },
  }),
]);

/**
 * The stage and results come after the spread, so they replace those of the view, while a remark
 * or note in its state is kept. Calling it without results leaves the test in progress with an
 * empty list.
 */
const enterValues = (view: LabTestView, ...results: LabTestView['state']['results']): LabTestView => ({
  ...view,
  state: { ...view.state, stage: 'in-progress', results },
});
const FILLED = [
  enterValues(labTestView(1, GLUCOSE), result('GLUF', '92')),
  enterValues(labTestView(1, BLOOD_COUNT), result('HB', '13'), result('RBC', '4.4'), result('PCV', '39'), result('RDW', '14')),
  enterValues(labTestView(1, VITAMIN), result('VITD', '40')),
];

/** Every value is typed. Submitted tests wait for approval, so their values can still be changed. */
export const Filled = scene(FILLED, {}, benchAnswers(FILLED, 'submitted'));

/**
 * Nothing is typed in these two tests, so the whole way from an empty form to a submitted one can
 * be tried.
 */
const SHORT = [labTestView(1, GLUCOSE), labTestView(1, VITAMIN)];

export const ApprovedByHand = scene(SHORT, {}, benchAnswers(SHORT, 'submitted'));

/**
 * The glucose state is written out, because enterValues sets only the stage and the results and
 * could not add the note or the unchanged flag. The vitamin test has no note, so the form holds
 * one test of each kind.
 */
const ONE_SENT_BACK = [
  labTestView(1, GLUCOSE, {
    state: {
      stage: 'in-progress',
      results: [result('GLUF', '92')],
      sentBackNote: 'Please repeat it.',
      isUnchangedSinceSentBack: true,
    },
  }),
  enterValues(labTestView(1, VITAMIN), result('VITD', '40')),
];

/** Every value is typed, but an approver has sent one test back, and nobody has changed it since. */
export const SentBack = scene(ONE_SENT_BACK, {}, benchAnswers(ONE_SENT_BACK, 'submitted'));
