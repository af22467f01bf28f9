import type { ResultEntry } from '@orvane/contracts';
import { checkValueText, DomainError, evaluateEntry, type RulesPatient } from '@orvane/domain';
import type { OrderTest } from '../store/index.ts';
import type { LoadedTest } from './loaded-test.ts';

/** The values typed for a test, as they may be kept. */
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

/** Entries can be saved blank, with only a mark set by hand: those are no values. */
export function checkHasValues({ test, state }: Pick<LoadedTest, 'test' | 'state'>): void {
  if (state.results.some(({ value }) => value.trim() !== '')) return;
  throw new DomainError('NOTHING_TO_SUBMIT', `${test.content.shortCode} has no saved values.`);
}

/** What a release carries: the values entered, with every calculated one that nobody typed over worked out again. */
export function finalResults(
  { content }: Pick<OrderTest, 'content'>,
  entries: readonly ResultEntry[],
  patient: RulesPatient,
): ResultEntry[] {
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
