// Checks and evaluates the results that staff type for a test. The reference rules, and the patient's sex and age, are the ones
// saved when the invoice was created.
import type { CopiedParameter, Mark, PatientAtInvoicing, ResultEntry } from '@orvane/contracts';
import { evaluateFormula, formulaRefs, parseFormula } from '../catalog/formula.ts';
import { noteApplies, numericValue } from '../catalog/notes.ts';
import { ageInDays, matchRule, type RulesPatient } from '../catalog/reference-rules.ts';
import { DomainError } from '../error.ts';
import { choiceMark, isImplausible } from './result-marks.ts';

/** The fields needed to check or calculate a parameter's value, and to mark the value as high or low. */
export type EnteredParameter = Pick<
  CopiedParameter,
  'code' | 'name' | 'resultType' | 'options' | 'normalOptions' | 'formula' | 'decimals' | 'rules' | 'conditionalNotes'
>;

export interface EvaluatedParameter {
  /** The value as typed or calculated; empty if there is none. */
  value: string;
  calculated: boolean;
  suggestedMark: Mark;
  /** The final mark, such as "high". It was set by hand, or else it is the suggested one. */
  mark: Mark;
  notes: string[];
  implausible: boolean;
}

/** Matches a typed number. "<" or ">" before the number means that the value is outside the measurable range. */
export const NUMBER_TEXT = /^[<>]?-?\d+(\.\d+)?$/;

/** Throws if the parameter can't hold the typed value. A blank value is allowed, and is printed as blank. */
export function checkValueText(
  { name, resultType, options }: Pick<EnteredParameter, 'name' | 'resultType' | 'options'>,
  text: string,
): void {
  const typed = text.trim();
  if (typed === '') return;
  if ((resultType === 'number' || resultType === 'calculated') && !NUMBER_TEXT.test(typed)) {
    throw new DomainError('NOT_A_NUMBER', `${name} takes a number`);
  }
  if (resultType === 'choice' && !options.includes(text)) {
    throw new DomainError('NOT_AN_OPTION', `${name} takes one of its listed options`);
  }
}

/**
 * Works out the final value of every parameter of a test from the typed values, and whether it is normal. The result maps each
 * parameter's code to its value, mark and notes.
 */
export function evaluateEntry(
  { parameters }: { parameters: readonly EnteredParameter[] },
  entries: readonly ResultEntry[],
  patient: RulesPatient,
): Map<string, EvaluatedParameter> {
  const entered = new Map(entries.map(entry => [entry.code, entry]));
  const textOf = textsOf(parameters, entered);
  return new Map(
    parameters.map(parameter => {
      const { code, resultType, rules, conditionalNotes } = parameter;
      const value = textOf(code);
      const suggestedMark = resultType === 'choice' ? choiceMark(parameter, value) : matchRule(rules, patient, value).status;
      const evaluated: EvaluatedParameter = {
        value,
        calculated: resultType === 'calculated',
        suggestedMark,
        mark: entered.get(code)?.markOverride ?? suggestedMark,
        notes: conditionalNotes.filter(({ condition }) => noteApplies(condition, value)).map(({ text }) => text),
        implausible: isImplausible(rules, patient, value),
      };
      return [code, evaluated];
    }),
  );
}

/**
 * Returns a function that finds or calculates a parameter's value by its code. Formulas use the displayed values, which may be
 * rounded.
 */
function textsOf(parameters: readonly EnteredParameter[], entered: ReadonlyMap<string, ResultEntry>): (code: string) => string {
  const byCode = new Map(parameters.map(parameter => [parameter.code, parameter]));
  const known = new Map<string, string>();

  const workOut = ({ formula, decimals }: EnteredParameter): string => {
    if (formula === null) return '';
    const parsed = parseFormula(formula);
    const inputs = Object.fromEntries(formulaRefs(parsed).map(code => [code, numericValue(textOf(code))]));
    const result = evaluateFormula(parsed, inputs, decimals ?? 2);
    return result === null ? '' : formatWithoutExponent(result);
  };

  const textOf = (code: string): string => {
    const value = known.get(code);
    if (value !== undefined) return value;
    const parameter = byCode.get(code);
    if (!parameter) return '';
    // The value counts as empty while it is being calculated. Otherwise a formula that depends on itself would never end.
    known.set(code, '');
    const entry = entered.get(code);
    const typed = parameter.resultType !== 'calculated' || entry?.calculatedOverride;
    const text = typed ? (entry?.value ?? '') : workOut(parameter);
    known.set(code, text);
    return text;
  };
  return textOf;
}

const PLAIN = new Intl.NumberFormat('en-US', { useGrouping: false, maximumFractionDigits: 20 });

/** Writes a number without an exponent, since results must not contain one. */
export function formatWithoutExponent(value: number): string {
  const text = String(value);
  return text.includes('e') ? PLAIN.format(value) : text;
}

/**
 * Returns the patient's sex and age as they were when the invoice was made (`copy`). If an older lab order doesn't contain them,
 * the patient's current data (`now`) is used.
 */
export function billedPatient(copy: PatientAtInvoicing | undefined, now: PatientAtInvoicing): PatientAtInvoicing {
  const { sex, age } = copy ?? now;
  return { sex, age: { value: age.value, unit: age.unit } };
}

export function rulesPatient({ sex, age }: PatientAtInvoicing): RulesPatient {
  return { sex, ageDays: ageInDays(age) };
}
