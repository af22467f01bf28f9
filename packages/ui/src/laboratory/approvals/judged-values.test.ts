/*
 * Runs `summariseForApprover` on a table of made-up tests, one row for each situation that an
 * approver may meet. Each row pairs a view with the part of the summary that it fixes, and one
 * shared body compares the two. Two small helpers build the glucose tests that differ only in a
 * mark set by hand or in a blank second parameter.
 */
import type { LabTestView } from '@orvane/application';
import { expect, test } from 'vitest';
import {
  bloodCount,
  childsEnzyme,
  emptied,
  glucose,
  newbornsGlucose,
  smear,
  submitted,
  urine,
  withDeletedValues,
} from '../../../page/made-up-approvals.ts';
import { GLUCOSE, parameter, result } from '../../../page/made-up-bench.ts';
import { summariseForApprover } from './judged-values.ts';

/**
 * With 600 the mark set by hand makes `critical` false, while the same value without it is
 * critical.
 */
const byHand = (markOverride: 'normal' | 'high', value = '92') =>
  submitted(1, GLUCOSE, [result('GLUF', value, { markOverride })]);

/**
 * The added parameter gets no result, so it stays blank. As a number it stops the test from being
 * clean. As a calculated value it doesn't.
 */
const withBlank = (resultType: 'number' | 'calculated') => {
  const other = parameter('GLUP', 'Glucose, after food', { resultType });
  return submitted(1, { ...GLUCOSE, parameters: [...GLUCOSE.parameters, other] }, [result('GLUF', '92')]);
};

test.each<[string, LabTestView, Partial<ReturnType<typeof summariseForApprover>>]>([
  ['all in range', glucose(1), { out: 0, notChecked: 0, critical: false, values: 1, clean: true }],
  ['one high value', glucose(1, '120'), { out: 1, critical: false, clean: false }],
  ['one value over five times the limit', glucose(1, '600'), { out: 1, critical: true, clean: false }],
  ['that value set high by hand', byHand('high', '600'), { out: 1, critical: false, clean: false }],
  ['a high value set to normal by hand', byHand('normal', '120'), { out: 0, clean: false }],
  ['a finding that no rule can judge', smear(1), { out: 0, notChecked: 0, values: 1, clean: false }],
  ['an adults’ rule alone, for a child', childsEnzyme(1), { out: 0, notChecked: 1, clean: false }],
  ['a wrong answer and a text set high by hand', urine(1), { out: 2, values: 3, clean: false }],
  ['a remark', submitted(1, GLUCOSE, [result('GLUF', '92')], { remark: 'Repeated' }), { out: 0, clean: false }],
  ['a normal value that prints with a note', newbornsGlucose(1), { out: 0, notChecked: 0, values: 1, clean: false }],
  ['one value normal and the other blank', withBlank('number'), { out: 0, notChecked: 0, values: 1, clean: false }],
  ['nothing blank but what is worked out', withBlank('calculated'), { values: 1, clean: true }],
  ['values deleted after the submit', withDeletedValues(1), { values: 2, deleted: 2, clean: false }],
  ['no values left', emptied(1), { values: 0, clean: false }],
  ['a worked-out value out of range', bloodCount(1), { out: 3, notChecked: 1, critical: true, values: 6 }],
])('a test with %s', (_, view, judgement) => {
  // `toMatchObject` compares only the fields that a row names. The last row, for example, says
  // nothing about `clean`.
  expect(summariseForApprover(view)).toMatchObject(judgement);
});
