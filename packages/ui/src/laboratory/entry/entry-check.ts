import type { LabTestState } from '@orvane/domain';
import { useState } from 'react';
import { type EnteredValues, type EvaluatedEntry, isBlank } from './entry-model.ts';

type Value = Pick<EvaluatedEntry, 'param' | 'value' | 'implausible'>;

/** The key under which a confirmed value is remembered. It contains the value, so a changed value has to be confirmed again. */
export const confirmKey = ({ param, value }: Pick<Value, 'param' | 'value'>): string => `${param.code}\u0000${value.trim()}`;

/** Remembers the values that the user has confirmed. A value far outside its range is doubtful until the user confirms it. */
export function useConfirmedValues() {
  const [confirmed] = useState(() => new Set<string>());
  return {
    isDoubtful: (value: Value): boolean => value.implausible && !confirmed.has(confirmKey(value)),
    confirm: (value: Value): void => void confirmed.add(confirmKey(value)),
  };
}

export type ConfirmedValues = ReturnType<typeof useConfirmedValues>;

export interface EntryCheck {
  /** Empty values. Calculated values are left out, since nobody types them. */
  empty: EvaluatedEntry[];
  doubtful: EvaluatedEntry[];
  /** Values that can't be submitted: invalid ones, and texts without their end. */
  refused: EvaluatedEntry[];
  /** True if any value was typed. */
  typed: boolean;
}

/** Finds the values that the user should check before submitting a test, in report order. */
export function findValuesToCheck({ parameters, evaluated }: EnteredValues, isDoubtful: (value: Value) => boolean): EntryCheck {
  const values = parameters.flatMap(({ code }) => evaluated.get(code) ?? []);
  const typable = values.filter(({ param }) => param.resultType !== 'calculated');
  return {
    empty: typable.filter(isBlank),
    doubtful: values.filter(isDoubtful),
    refused: values.filter(({ problem, isEndMissing }) => problem !== null || isEndMissing),
    typed: !typable.every(isBlank),
  };
}

/** Says why a value can't be submitted. The text follows the value's name. */
export const describeRefusedValue = ({ problem }: Pick<EvaluatedEntry, 'problem'>): string =>
  problem === null ? 'is missing its end' : 'can’t be saved as typed';

type TestToRepeat = Pick<LabTestState, 'isUnchangedSinceSentBack' | 'sentBackNote' | 'earlierNotDoneReason'>;

/**
 * Says that the test was sent back, or marked as not done and reopened, and that nobody has changed it since. Null if this isn't
 * so. `isChangedHere` is true if the user has changed the test since it was loaded.
 */
export function describeUnchangedTest(
  { isUnchangedSinceSentBack, sentBackNote, earlierNotDoneReason }: TestToRepeat,
  isChangedHere: boolean,
): string | null {
  if (!isUnchangedSinceSentBack || isChangedHere) return null;
  return earlierNotDoneReason === null
    ? `Not changed since it was sent back with the note “${sentBackNote}”`
    : `Not changed since it was marked not done: “${earlierNotDoneReason}”`;
}

/** Says why a test must be repeated: an approver's note, or why it couldn't be done before. Usually empty. */
export const reasonsToRepeat = ({
  sentBackNote,
  earlierNotDoneReason,
}: Omit<TestToRepeat, 'isUnchangedSinceSentBack'>): string[] => [
  ...(sentBackNote === null ? [] : [`Sent back: ${sentBackNote}`]),
  ...(earlierNotDoneReason === null ? [] : [`Was not done: ${earlierNotDoneReason}`]),
];
