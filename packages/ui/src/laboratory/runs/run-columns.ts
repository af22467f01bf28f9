import type { CopiedParameter, CopiedTest } from '@orvane/contracts';

/**
 * Returns the columns of a run in the order in which the bench enters the values, with calculated ones last. Tests from before a
 * change of the catalog may have other parameters, so every parameter of any test gets a column.
 */
export function runColumns(tests: readonly Pick<CopiedTest, 'parameters' | 'entryOrder'>[]): CopiedParameter[] {
  const byCode = new Map<string, CopiedParameter>();
  for (const parameter of tests.flatMap(({ parameters }) => parameters)) {
    if (!byCode.has(parameter.code)) byCode.set(parameter.code, parameter);
  }
  const inReport = [...byCode.values()].sort((one, other) => one.order - other.order);
  const leading = (tests[0]?.entryOrder ?? []).flatMap(code => byCode.get(code) ?? []);
  const columns = [...new Set([...leading, ...inReport])];
  const isCalculated = ({ resultType }: CopiedParameter) => resultType === 'calculated';
  return [...columns.filter(column => !isCalculated(column)), ...columns.filter(isCalculated)];
}
