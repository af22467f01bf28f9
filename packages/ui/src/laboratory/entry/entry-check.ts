import { useState } from 'react';
import { type EnteredValues, type EvaluatedEntry, isBlank } from './entry-model.ts';

type Value = Pick<EvaluatedEntry, 'param' | 'value' | 'implausible'>;

/** A value that was said to be right is asked about again once it is another. */
export const confirmKey = ({ param, value }: Pick<Value, 'param' | 'value'>): string => `${param.code}\u0000${value.trim()}`;

/** Which values far outside their range the person has not said to be right. */
export function useDoubts() {
  const [confirmed] = useState(() => new Set<string>());
  return {
    isDoubtful: (value: Value): boolean => value.implausible && !confirmed.has(confirmKey(value)),
    confirm: (value: Value): void => void confirmed.add(confirmKey(value)),
  };
}

export interface EntryCheck {
  /** Nobody types a calculated value, so none of them counts as empty. */
  empty: EvaluatedEntry[];
  doubtful: EvaluatedEntry[];
  /** Can't be saved as typed. */
  refused: EvaluatedEntry[];
  /** Whether any value was typed at all. */
  typed: boolean;
}

/** What a person should look at before a test is submitted, in report order. */
export function checkEntry({ parameters, evaluated }: EnteredValues, isDoubtful: (value: Value) => boolean): EntryCheck {
  const values = parameters.flatMap(({ code }) => evaluated.get(code) ?? []);
  const typable = values.filter(({ param }) => param.resultType !== 'calculated');
  return {
    empty: typable.filter(isBlank),
    doubtful: values.filter(isDoubtful),
    refused: values.filter(({ problem }) => problem !== null),
    typed: !typable.every(isBlank),
  };
}
