import type { ResultEntry } from '@orvane/contracts';
import { checkValueText, DomainError, evaluateEntry, isEndMissing, type RulesPatient } from '@orvane/domain';
import type { OrderTest } from '../store/index.ts';
import type { LoadedTest } from './loaded-test.ts';

/** Checks the values entered for a test and returns them for saving. Throws if one of them isn't valid. */
export function checkedResults({ content }: Pick<OrderTest, 'content'>, results: readonly ResultEntry[]): ResultEntry[] {
  const parameters = new Map(content.parameters.map(parameter => [parameter.code, parameter]));
  const given = new Set<string>();
  return results.map(({ code, value, calculatedOverride, markOverride }) => {
    const parameter = parameters.get(code);
    if (!parameter) throw new DomainError('UNKNOWN_PARAMETER', `${content.shortCode} has no parameter ${code}.`);
    if (given.has(code)) throw new DomainError('DUPLICATE_PARAMETER', `${code} is given twice.`);
    given.add(code);
    checkValueText(parameter, value);
    return { code, value, calculatedOverride, markOverride };
  });
}

/**
 * Throws if a test has no saved value. An entry with an empty value doesn't count: it only holds a mark, such as "high", that a
 * user set by hand.
 */
export function checkHasValues({ test, state }: Pick<LoadedTest, 'test' | 'state'>): void {
  if (state.results.some(({ value }) => value.trim() !== '')) return;
  throw new DomainError('NOTHING_TO_SUBMIT', `${test.content.shortCode} has no saved values.`);
}

/**
 * Throws if the end of a text is missing because the text was too long. A report without the end could say the opposite of the
 * whole text.
 */
export function checkTextsComplete({ content }: Pick<OrderTest, 'content'>, entries: readonly ResultEntry[]): void {
  const texts = new Set(content.parameters.filter(({ resultType }) => resultType === 'text').map(({ code }) => code));
  if (!entries.some(({ code, value }) => texts.has(code) && isEndMissing(value))) return;
  throw new DomainError('END_MISSING', `The end of a text of ${content.shortCode} is missing.`);
}

/**
 * The results to release: the entered values and the calculated ones. Calculated values are updated unless a user has overridden
 * them. Throws if the end of a text is missing.
 */
export function finalResults(
  { content }: Pick<OrderTest, 'content'>,
  entries: readonly ResultEntry[],
  patient: RulesPatient,
): ResultEntry[] {
  checkTextsComplete({ content }, entries);
  const entered = new Map(entries.map(entry => [entry.code, entry]));
  const evaluated = evaluateEntry(content, entries, patient);
  return content.parameters
    .filter(({ code, resultType }) => entered.has(code) || resultType === 'calculated')
    .map(({ code }) => ({
      code,
      value: evaluated.get(code)?.value ?? '',
      calculatedOverride: entered.get(code)?.calculatedOverride ?? false,
      markOverride: entered.get(code)?.markOverride ?? null,
    }));
}
