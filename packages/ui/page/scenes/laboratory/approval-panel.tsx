/*
 * Defines scenes for the panel where a user approves the results of one invoice. `shown` turns a
 * list of test views into an invoice line for the panel and answers requests for single tests from
 * the same list. `Panel` keeps the line in state, so that a sync can replace it while the panel is
 * open. The fake server changes nothing when tests are approved or sent back, and the callbacks
 * just leave a note.
 */
import type { LabTestView, WorkInvoiceLine } from '@orvane/application';
import { useEffect, useState } from 'react';
import { ApprovalPanel, type ApprovalPanelProps } from '../../../src/laboratory/approvals/approval-panel.tsx';
import {
  bloodCount,
  childsEnzyme,
  emptied,
  glucose,
  lineOfViews,
  newbornsGlucose,
  smear,
  submitted,
  urine,
  withDeletedValues,
} from '../../made-up-approvals.ts';
import { copiedTest, parameter, result, rule } from '../../made-up-bench.ts';
import { at } from '../../made-up-invoices.ts';
import { refuse } from '../../refuse.ts';
import type { Scene, SceneLinks } from '../../scene.ts';

type Change = Partial<Omit<ApprovalPanelProps, 'api'>>;

/**
 * `change` is spread last, so `lines` given there, as in `Outlab`, takes the place of the line in
 * state.
 */
function Panel({ api, shell, note, first, ...change }: SceneLinks & Change & { first: WorkInvoiceLine }) {
  // `first` counts only on the first render. A new object passed later does not reset the state.
  const [line, setLine] = useState(first);
  // After a sync, all tests have been approved by other users.
  useEffect(
    () => shell.onSynced(() => setLine({ ...first, tests: first.tests.map(test => ({ ...test, stage: 'released' })) })),
    [shell, first],
  );
  return (
    <ApprovalPanel
      api={api}
      lines={[line]}
      timeZone="Asia/Kolkata"
      canApprove
      onChanged={() => note('changed')}
      onDecided={() => note('decided')}
      focusAsk={1}
      {...change}
    />
  );
}

const shown = (views: LabTestView[], change: Change = {}): Scene => ({
  answers: {
    // An id outside the scene's own list is refused instead of being answered with `undefined`.
    test: id => views.find(({ labTestId }) => labTestId === id) ?? refuse('TEST_NOT_FOUND'),
    approve: [],
    sendBack: undefined,
  },
  // The line is built from the same views that answer `test`, so the ids in both match.
  shows: links => <Panel {...links} first={lineOfViews(views)} {...change} />,
});

/**
 * Each test has the number 7, because the panel shows them as one invoice. The spread adds the
 * missing signatory to the smear alone.
 */
export const Mixed = shown([bloodCount(7), glucose(7), urine(7), { ...smear(7), lacksSignatory: true }]);
export const OneTest = shown([glucose(7)]);
/**
 * The line is built first so that the scene can copy it and change the source of its first test
 * only.
 */
const atOutlab = lineOfViews([glucose(7), urine(7)]);
/** An outside lab did the first of two tests. */
export const Outlab = shown([glucose(7), urine(7)], {
  lines: [
    {
      ...atOutlab,
      tests: atOutlab.tests.map((test, index) =>
        index === 0 ? { ...test, source: { id: 'sahyadri', name: 'Sahyadri Reference Laboratory', kind: 'outlab' } } : test,
      ),
    },
  ],
});
export const Noted = shown([newbornsGlucose(7)]);
export const NotChecked = shown([childsEnzyme(7)]);
/**
 * The value is a limit with a sign in front, not a plain number.
 */
export const Limit = shown([glucose(7, '>600')]);
/** One value has no reference range, and the other one is a limit. */
export const NotCheckedForTwoReasons = shown([
  submitted(
    7,
    copiedTest('PT', 'Prothrombin time', [parameter('PT', 'Time', { rules: [rule(11, 13)] }), parameter('PTC', 'Control')]),
    [result('PT', '>120'), result('PTC', '12')],
  ),
]);
/** This test was ordered before its reference ranges were put into force, so the order has none. */
export const RangesNotInForce = shown([
  submitted(
    7,
    copiedTest('HB', 'Haemoglobin', [
      parameter('HB', 'Haemoglobin', { unit: 'g/dL', referenceText: 'Male 13 - 17, Female 12 - 15' }),
    ]),
    [result('HB', '5.2')],
  ),
]);
export const Emptied = shown([emptied(7)]);
export const DeletedValues = shown([withDeletedValues(7), glucose(7)]);
/** The finding was too long, so only its beginning was saved. */
export const WithoutEnd = shown([smear(7, 'No atypia in the first sections… [end missing]')]);
/**
 * The sentence has 27 characters with its last space, so 18 copies make 486.
 */
export const LongPreviousText = shown([
  { ...smear(7), previous: { FINDING: { value: 'No atypia in this section. '.repeat(18), placedAt: at('10:00') } } },
]);
/**
 * Only the first test has an empty `chains`. The second keeps the one it was made with.
 */
export const TwoComputers = shown([{ ...glucose(7), chains: [] }, bloodCount(7)]);
export const ReadOnly = shown([bloodCount(7)], { canApprove: false });

const CODES = 'HB TC DC ESR PLT PCV RBS FBS PPBS UREA CREAT URIC CHOL TG HDL LDL BILT ALT AST ALP'.split(' ');
/**
 * Each value must lie between 10 and 20. The tests at positions 4, 10 and 16, counted from zero,
 * get 31 and fall outside: PLT, CREAT and BILT. The other 17 get 15.
 */
export const TwentyTests = shown(
  CODES.map((code, index) =>
    submitted(
      7,
      copiedTest(code, `Test of ${code.toLowerCase()}`, [
        parameter(code, `Value of ${code.toLowerCase()}`, { unit: 'mg/dL', referenceText: '10 - 20', rules: [rule(10, 20)] }),
      ]),
      [result(code, index % 6 === 4 ? '31' : '15')],
    ),
  ),
);
