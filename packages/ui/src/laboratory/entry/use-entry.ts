import type { Mark, ResultEntry } from '@orvane/contracts';
import { useMemo, useState } from 'react';
import {
  blank,
  cutLongValue,
  type EnteredTest,
  type EnteredValues,
  type Entries,
  type EntryPatient,
  entryResults,
  evaluate,
  isTooLong,
  mapResultsByCode,
  reportOrder,
} from './entry-model.ts';

const REMARK = Symbol('remark');

/** Identifies a field of the form for a test's results: the code of a parameter, or `REMARK` for the remark. */
type EntryField = string | typeof REMARK;

export interface Entry extends EnteredValues {
  remark: string;
  edits: number;
  /** The field that was changed last, or null once the user has left it or confirmed its value. */
  typing: EntryField | null;
  /** The codes of the parameters with invalid values, in report order. */
  problems: string[];
  /**
   * Returns the values to save now. An invalid value is replaced by the one that was sent last. If a text is too long, its
   * beginning is saved, with a mark that keeps the test from being released. If a number is too long, it is saved as empty.
   */
  savableResults(lastSent: readonly ResultEntry[]): ResultEntry[];
  setValue(code: string, text: string): void;
  /** Sets a value's mark, such as "high", by hand. Null restores the automatic mark. */
  overrideMark(code: string, mark: Mark | null): void;
  /** Lets the user type over a calculated value. Until a text is typed, the value still follows its formula. */
  openCalculated(code: string): void;
  /** Replaces the text typed over a calculated value by the calculated value again. */
  restoreCalculated(code: string): void;
  setRemark(text: string): void;
  /** Call this when the user leaves a changed field or confirms its value, because the value is complete then. */
  endTyping(): void;
}

/** Holds one test's values while the user types. Starts with the saved values, and ignores later changes to the saved values. */
export function useEntry(test: EnteredTest, saved: readonly ResultEntry[], patient: EntryPatient, savedRemark = ''): Entry {
  const [{ entries, remark, edits, typing, opened }, setTyped] = useState(() => ({
    entries: mapResultsByCode(saved),
    remark: savedRemark,
    edits: 0,
    typing: null as EntryField | null,
    /** The calculated value that the user may type over, until the focus leaves it. */
    opened: null as string | null,
  }));
  const { sex, ageDays, held } = patient;
  const parameters = useMemo(() => reportOrder(test), [test]);
  const evaluated = useMemo(() => {
    const values = evaluate(test, entries, { sex, ageDays, held });
    const value = values.get(opened ?? '');
    return value ? new Map(values).set(value.param.code, { ...value, readOnly: false }) : values;
  }, [test, entries, sex, ageDays, held, opened]);
  const problems = parameters.map(({ code }) => code).filter(code => evaluated.get(code)?.problem);

  function change(code: string, next: (entry: ResultEntry) => Partial<ResultEntry>) {
    setTyped(typed => {
      const entry = typed.entries.get(code) ?? blank(code);
      const changed = new Map(typed.entries).set(code, { ...entry, ...next(entry) });
      return {
        ...typed,
        entries: dropOutdatedMarks(test, typed.entries, changed, patient),
        edits: typed.edits + 1,
        typing: code,
      };
    });
  }

  const endTyping = () => setTyped(typed => (typed.typing === null ? typed : { ...typed, typing: null, opened: null }));

  return {
    parameters,
    entries,
    evaluated,
    remark,
    edits,
    typing,
    problems,
    savableResults: lastSent => savableResults({ parameters, entries, evaluated }, problems, lastSent, patient),
    setValue: (code, value) =>
      change(code, entry => ({
        value,
        calculatedOverride: evaluated.get(code)?.param.resultType === 'calculated',
        markOverride: value === entry.value ? entry.markOverride : null,
      })),
    overrideMark: (code, markOverride) => change(code, () => ({ markOverride })),
    openCalculated: code => setTyped(typed => ({ ...typed, typing: code, opened: code })),
    restoreCalculated: code => {
      endTyping();
      if (entries.get(code)?.calculatedOverride) change(code, () => ({ value: '', calculatedOverride: false }));
    },
    setRemark: text => setTyped(typed => ({ ...typed, remark: text, edits: typed.edits + 1, typing: REMARK })),
    endTyping,
  };
}

function savableResults(
  entered: EnteredValues,
  problems: readonly string[],
  lastSent: readonly ResultEntry[],
  patient: EntryPatient,
): ResultEntry[] {
  if (problems.length === 0) return entryResults(entered);
  const sent = mapResultsByCode(lastSent);
  const entries = new Map(entered.entries);
  for (const param of entered.parameters) {
    const { code } = param;
    if (!problems.includes(code)) continue;
    const entry = entered.entries.get(code) ?? blank(code);
    entries.set(code, isTooLong(entry.value) ? cutLongValue(param, entry) : (sent.get(code) ?? blank(code)));
  }
  const evaluated = evaluate(entered, entries, patient);
  for (const [code, { value, readOnly }] of evaluated) {
    const before = sent.get(code);
    // Invalid values were replaced by those of the last save request. If this restores the old result of a calculated (`readOnly`)
    // value, the user's mark for it, such as "high", is restored too.
    if (readOnly && value === before?.value && value !== entered.evaluated.get(code)?.value) {
      entries.set(code, { ...blank(code), markOverride: before.markOverride });
    }
  }
  return entryResults({ ...entered, entries, evaluated });
}

/** Removes the user's mark, such as "high", from each calculated value that has changed. The mark was meant for the old value. */
function dropOutdatedMarks(test: EnteredTest, before: Entries, after: Entries, patient: EntryPatient): Entries {
  const marked = test.parameters.filter(
    ({ code, resultType }) => resultType === 'calculated' && (after.get(code)?.markOverride ?? null) !== null,
  );
  if (marked.length === 0) return after;
  const [was, is] = [evaluate(test, before, patient), evaluate(test, after, patient)];
  const kept = new Map(after);
  for (const { code } of marked) {
    const entry = after.get(code);
    if (entry && was.get(code)?.value !== is.get(code)?.value) kept.set(code, { ...entry, markOverride: null });
  }
  return kept;
}
