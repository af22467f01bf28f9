// Works out what the user who approves a test must know: whether each value is high, low or normal, and which values need
// attention.
import type { LabTestView } from '@orvane/application';
import { isFlaggedMark } from '@orvane/domain';
import { findDeletedValues } from '../deleted-values.ts';
import { type EvaluatedEntries, type EvaluatedEntry, evaluate, isBlank, mapResultsByCode } from '../entry/entry-model.ts';
import { isCritical } from '../entry/value-marks.ts';

type JudgedTest = Pick<LabTestView, 'test' | 'state' | 'patient'>;

export const evaluateSubmittedValues = ({ test, state, patient }: JudgedTest): EvaluatedEntries =>
  evaluate(test, mapResultsByCode(state.results), patient);

export const isNumber = ({ param: { resultType } }: Pick<EvaluatedEntry, 'param'>): boolean =>
  resultType === 'number' || resultType === 'calculated';

/**
 * True for a number that wasn't compared with a reference range. Either no rule covers the patient, for example because all rules
 * are for adults, or the result is a limit such as <20.
 */
export const unchecked = (entry: EvaluatedEntry): boolean =>
  isNumber(entry) && !isBlank(entry) && entry.markOverride === null && entry.mark === 'no-check';

/**
 * Returns the codes of the test's values that were deleted after it was submitted. This includes calculated values that are empty
 * as a result.
 */
export function findDeletedFromTest(view: JudgedTest & Pick<LabTestView, 'records'>): ReadonlySet<string> {
  const current = [...evaluateSubmittedValues(view).values()].map(({ param: { code }, value }) => ({ code, value }));
  return findDeletedValues(view.records, current);
}

/** Counts the values out of range, and the numeric values that weren't compared with a reference range. */
export function checked(view: JudgedTest): { out: number; notChecked: number } {
  const entries = [...evaluateSubmittedValues(view).values()];
  return { out: entries.filter(({ mark }) => isFlaggedMark(mark)).length, notChecked: entries.filter(unchecked).length };
}

export interface Judgement extends ReturnType<typeof checked> {
  critical: boolean;
  /** How many parameters have a value. */
  values: number;
  /** How many values were deleted after the test was submitted. */
  deleted: number;
  /** True if only the beginning of a text was saved, because the text was too long. */
  isEndMissing: boolean;
  /**
   * True if nothing needs the approver's attention. All values must be normal, and only calculated ones may be empty. There must
   * be no deleted values, no notes, no remark, and no mark (high, low or normal) set by hand.
   */
  clean: boolean;
}

export function summariseForApprover(view: JudgedTest & Pick<LabTestView, 'records'>): Judgement {
  const entries = [...evaluateSubmittedValues(view).values()];
  const deleted = findDeletedFromTest(view).size;
  const filled = entries.filter(entry => !isBlank(entry));
  return {
    ...checked(view),
    critical: entries.some(isCritical),
    values: filled.length,
    deleted,
    isEndMissing: entries.some(({ isEndMissing }) => isEndMissing),
    clean:
      view.patient.held &&
      view.state.remark.trim() === '' &&
      filled.length > 0 &&
      deleted === 0 &&
      entries.every(entry => (isBlank(entry) ? entry.param.resultType === 'calculated' : entry.mark === 'normal')) &&
      entries.every(({ markOverride, notes }) => markOverride === null && notes.length === 0),
  };
}
