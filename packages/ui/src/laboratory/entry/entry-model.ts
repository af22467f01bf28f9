// One test's values as a person types them, judged with the domain's rules. What is drawn and what is saved both start here.
import type { LabPatient } from '@orvane/application';
import type { CopiedParameter, Mark, ResultEntry } from '@orvane/contracts';
import { checkValueText, DomainError, evaluateEntry, parseFormula, VALUE_MAX } from '@orvane/domain';

/** Whose values they are, with the sex and age that the order copied at invoicing. */
export type EntryPatient = Pick<LabPatient, 'sex' | 'ageDays' | 'held'>;

export type EnteredTest = { parameters: readonly CopiedParameter[] };

/** By parameter code; a code without one counts as blank. */
export type Entries = ReadonlyMap<string, ResultEntry>;

export interface EvaluatedEntry {
  param: CopiedParameter;
  /** The text shown: as typed, or worked out from the other values. */
  value: string;
  /** Worked out, and not typed over. */
  readOnly: boolean;
  calculatedOverride: boolean;
  markOverride: Mark | null;
  /** None for a patient who isn't held, unless it was set by hand. */
  mark: Mark | null;
  /** As they will print. */
  notes: string[];
  /** So far outside the range that it was perhaps typed wrongly. */
  implausible: boolean;
  /** Why the value can't be saved as typed. */
  problem: string | null;
}

export type EvaluatedEntries = ReadonlyMap<string, EvaluatedEntry>;

export const reportOrder = ({ parameters }: EnteredTest): CopiedParameter[] =>
  [...parameters].sort((one, other) => one.order - other.order);

export const blank = (code: string): ResultEntry => ({ code, value: '', calculatedOverride: false, markOverride: null });

export const isBlank = ({ value }: { value: string }): boolean => value.trim() === '';

export const byCode = (results: readonly ResultEntry[]): Entries => new Map(results.map(entry => [entry.code, entry]));

/** Why a text can't be saved as the value of a parameter. */
export function problemOf(param: CopiedParameter, text: string): string | null {
  if (text.length > VALUE_MAX) {
    return `This is longer than the ${VALUE_MAX} characters that a value can hold. Put the rest into the remark.`;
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
    // Nothing is judged against the sex and age of a stand-in.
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
        problem: readOnly ? null : problemOf(param, typed),
      };
      return [code, evaluated];
    }),
  );
}

/** A copied formula that can't be read works out to nothing, and the person types the value over it. */
function isReadable(formula: string | null): boolean {
  if (formula === null) return true;
  try {
    parseFormula(formula);
    return true;
  } catch {
    return false;
  }
}

/** "Abnormal" is never set by hand: it follows from a choice's answer. */
const MARK_AFTER: ReadonlyMap<Mark | null, Mark> = new Map([
  [null, 'high'],
  ['high', 'low'],
  ['low', 'normal'],
]);

/** The mark that the M key sets after this one; none gives the mark back to the check. */
export const nextMark = (mark: Mark | null): Mark | null => MARK_AFTER.get(mark) ?? null;

export interface EnteredValues {
  /** In report order. */
  parameters: readonly CopiedParameter[];
  entries: Entries;
  evaluated: EvaluatedEntries;
}

/** What a save carries: worked-out values too, as a release will carry them. */
export function entryResults({ parameters, entries, evaluated }: EnteredValues): ResultEntry[] {
  return parameters.flatMap(({ code }) => {
    const { calculatedOverride, markOverride } = entries.get(code) ?? blank(code);
    const value = evaluated.get(code)?.value ?? '';
    if (value === '' && markOverride === null && !calculatedOverride) return [];
    return [{ code, value, calculatedOverride, markOverride }];
  });
}
