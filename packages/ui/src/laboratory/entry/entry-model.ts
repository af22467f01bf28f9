// Evaluates the typed values of one test: calculated values, marks, notes and problems. Also returns the values to save.
import type { LabPatient } from '@orvane/application';
import type { CopiedParameter, Mark, ResultEntry } from '@orvane/contracts';
import {
  checkValueText,
  cutLongText,
  DomainError,
  END_MISSING,
  evaluateEntry,
  isEndMissing,
  parseFormula,
  VALUE_MAX,
} from '@orvane/domain';
import { count } from '../../words/count.ts';

/** The patient, with the sex and age that were copied when the invoice was made. */
export type EntryPatient = Pick<LabPatient, 'sex' | 'ageDays' | 'held'>;

export type EnteredTest = { parameters: readonly CopiedParameter[] };

/** The entries by parameter code. A parameter without an entry counts as blank. */
export type Entries = ReadonlyMap<string, ResultEntry>;

export interface EvaluatedEntry {
  param: CopiedParameter;
  /** The displayed text: the typed value or the calculated one. */
  value: string;
  /** True for a calculated value, unless the user has typed over it or has pressed F9 to do so. */
  readOnly: boolean;
  calculatedOverride: boolean;
  markOverride: Mark | null;
  /**
   * The mark, such as "high", or null. Automatic marks need the patient's sex and age. Until these have arrived on this computer,
   * there are only marks that were set by hand.
   */
  mark: Mark | null;
  /** The notes that will be printed beside the value. */
  notes: string[];
  /** Whether the value is so far outside the range that it may be a typing mistake. */
  implausible: boolean;
  /** Why the value can't be saved as typed, or null if it can. */
  problem: string | null;
  /** True if a text still contains the mark for an end that was too long to be saved. The test can't be submitted like this. */
  isEndMissing: boolean;
}

export type EvaluatedEntries = ReadonlyMap<string, EvaluatedEntry>;

export const reportOrder = ({ parameters }: EnteredTest): CopiedParameter[] =>
  [...parameters].sort((one, other) => one.order - other.order);

export const blank = (code: string): ResultEntry => ({ code, value: '', calculatedOverride: false, markOverride: null });

export const isBlank = ({ value }: { value: string }): boolean => value.trim() === '';

export const mapResultsByCode = (results: readonly ResultEntry[]): Entries => new Map(results.map(entry => [entry.code, entry]));

export const isTooLong = (text: string): boolean => text.length > VALUE_MAX;

/** The note below a saved text whose end is missing. */
export const END_MISSING_WORDS = `The end of this text is missing. Type it here or in the remark, and delete “${END_MISSING}”.`;

/** Returns what is saved of a value that is too long: the beginning of a text, but nothing of a number. */
export const cutLongValue = ({ resultType }: Pick<CopiedParameter, 'resultType'>, entry: ResultEntry): ResultEntry =>
  resultType === 'text' ? { ...entry, value: cutLongText(entry.value) } : blank(entry.code);

/** Returns why a text can't be saved as the value of a parameter, or null if it can. */
export function valueProblem(param: CopiedParameter, text: string): string | null {
  if (isTooLong(text)) {
    const excess = count(text.length - VALUE_MAX, 'character', 'characters');
    const lost = param.resultType === 'text' ? 'its end can’t be saved' : 'nothing of it is saved';
    return `This is ${excess} too long for a value, so ${lost}. Put the rest into the remark.`;
  }
  try {
    checkValueText(param, text);
    return null;
  } catch (error) {
    const code = error instanceof DomainError ? error.code : '';
    if (code === 'NOT_AN_OPTION') return `${text} is not one of its choices: ${param.options.join(', ')}.`;
    if (code === 'NOT_A_NUMBER') {
      return `${text.trim()} is not a number. Type digits with a decimal point, such as 13.2, or a limit such as <0.1.`;
    }
    return 'This value cannot be saved as typed.';
  }
}

export function evaluate({ parameters }: EnteredTest, entries: Entries, patient: EntryPatient): EvaluatedEntries {
  const { held } = patient;
  const judged = parameters.map(param => ({
    ...param,
    formula: isReadable(param.formula) ? param.formula : null,
    // Until the patient's record has reached this computer, the sex and age are placeholders. The reference rules need both, so
    // no rule is applied until then.
    rules: held ? param.rules : [],
  }));
  const worked = evaluateEntry({ parameters: judged }, [...entries.values()], patient);
  return new Map(
    parameters.map(param => {
      const { code } = param;
      const { calculatedOverride, markOverride, value: typed } = entries.get(code) ?? blank(code);
      const found = worked.get(code);
      const readOnly = param.resultType === 'calculated' && !calculatedOverride;
      const evaluated: EvaluatedEntry = {
        param,
        value: found?.value ?? '',
        readOnly,
        calculatedOverride,
        markOverride,
        mark: held ? (found?.mark ?? null) : markOverride,
        notes: found?.notes ?? [],
        implausible: held && (found?.implausible ?? false),
        problem: readOnly ? null : valueProblem(param, typed),
        isEndMissing: param.resultType === 'text' && !isTooLong(typed) && isEndMissing(typed),
      };
      return [code, evaluated];
    }),
  );
}

/** Whether a formula can be parsed. A value with a broken formula stays empty, and the user can type a value instead. */
function isReadable(formula: string | null): boolean {
  if (formula === null) return true;
  try {
    parseFormula(formula);
    return true;
  } catch {
    return false;
  }
}

/**
 * The M key sets a value's mark by hand: first "high", then "low", then "normal". The next press removes the mark. "Abnormal"
 * can't be set by hand, because it only applies to values that are chosen from a list.
 */
const MARK_AFTER: ReadonlyMap<Mark | null, Mark> = new Map([
  [null, 'high'],
  ['high', 'low'],
  ['low', 'normal'],
]);

/**
 * Returns the mark that a result gets when the user presses M, such as "high" or "low". A returned null removes the mark set by
 * hand, so that the automatic one shows again.
 */
export const nextMark = (mark: Mark | null): Mark | null => MARK_AFTER.get(mark) ?? null;

export interface EnteredValues {
  /** The test's parameters in report order. */
  parameters: readonly CopiedParameter[];
  entries: Entries;
  evaluated: EvaluatedEntries;
}

/**
 * Returns the values to save, including the calculated ones. An empty value is saved only if the user has emptied a calculated
 * value, or has set its mark by hand, for example to "high".
 */
export function entryResults({ parameters, entries, evaluated }: EnteredValues): ResultEntry[] {
  return parameters.flatMap(({ code }) => {
    const { calculatedOverride, markOverride } = entries.get(code) ?? blank(code);
    const value = evaluated.get(code)?.value ?? '';
    if (value === '' && markOverride === null && !calculatedOverride) return [];
    return [{ code, value, calculatedOverride, markOverride }];
  });
}
