import type { ResultEntry } from '@orvane/contracts';
import { checkValueText, DomainError } from '@orvane/domain';
import type { OrderTest } from '../store/index.ts';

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
