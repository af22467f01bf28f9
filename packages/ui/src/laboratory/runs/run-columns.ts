import type { CopiedParameter, CopiedTest } from '@orvane/contracts';

/**
 * Returns the columns of the grid in which the results of one test are entered for all patients. They are in the order in which
 * users type the values, with calculated ones last. Each invoice keeps its own copy of the test's parameters, and older copies
 * may differ. So every parameter in any of the rows gets a column.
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
