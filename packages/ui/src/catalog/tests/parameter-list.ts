// Sorts a test's parameters in the order of the report, adds new parameters, and moves a parameter up or down. Parameters are
// identified by their index, because codes can change or repeat while they are typed.
import type { CatalogParameter, ContentProblem, LabRule } from '@orvane/contracts';

export const blankParameter = (order: number): CatalogParameter => ({
  code: '',
  name: '',
  order,
  resultType: 'number',
  options: [],
  unit: '',
  unitAssumed: false,
  method: '',
  methodAssumed: false,
  decimals: null,
  referenceText: '',
  referenceTextAssumed: false,
  formula: null,
  fixedNote: '',
  conditionalNotes: [],
  hidden: false,
  rules: [],
});

export type PlacedParameter = {
  parameter: CatalogParameter;
  /** The parameter's position in the test's list of parameters. */
  index: number;
  /** The parameter's position on the report, starting at 0. */
  position: number;
};

export const reportOrder = (parameters: readonly CatalogParameter[]): PlacedParameter[] =>
  parameters
    .map((parameter, index) => ({ parameter, index }))
    .sort((a, b) => a.parameter.order - b.parameter.order)
    .map((placed, position) => ({ ...placed, position }));

/** Adds an empty parameter, which comes last on the report. */
export const added = (parameters: readonly CatalogParameter[]): CatalogParameter[] => [
  ...parameters,
  blankParameter(Math.max(0, ...parameters.map(({ order }) => order)) + 1),
];

/** Swaps a parameter with its neighbour on the report. If both had the same order number, all parameters are numbered anew. */
export function swapParameterOrderNumbers(
  parameters: readonly CatalogParameter[],
  index: number,
  by: 1 | -1,
): CatalogParameter[] {
  const rows = reportOrder(parameters);
  const row = rows.find(one => one.index === index);
  const neighbour = row && rows[row.position + by];
  if (!row || !neighbour) return [...parameters];
  const isTied = row.parameter.order === neighbour.parameter.order;
  const orders = parameters.map(({ order }, at) => (isTied ? (rows.findIndex(one => one.index === at) ?? 0) + 1 : order));
  return parameters.map((parameter, at) => {
    const from = at === row.index ? neighbour.index : at === neighbour.index ? row.index : at;
    return { ...parameter, order: orders[from] ?? parameter.order };
  });
}

/**
 * Whether the parameter at this index comes from the master catalog. If several parameters have the same code, this is true only
 * for the first one.
 */
export const isFromMaster = (
  parameters: readonly CatalogParameter[],
  index: number,
  master: readonly { code: string }[],
): boolean => {
  const code = parameters[index]?.code;
  return master.some(one => one.code === code) && parameters.findIndex(one => one.code === code) === index;
};

export const problemsOf = ({ code }: CatalogParameter, problems: readonly ContentProblem[]): ContentProblem[] =>
  problems.filter(({ path }) => path === `param:${code}` || path.startsWith(`param:${code}.`));

const SEX_LETTERS = { male: 'M', female: 'F', other: 'O', any: 'Any' };

export function boundsText({ low, high }: Pick<LabRule, 'low' | 'high'>): string {
  if (low === null) return `≤ ${high ?? ''}`;
  return high === null ? `≥ ${low}` : `${low}–${high}`;
}

/** The normal range as a short text for a table cell. Null if the results aren't numbers. */
export function rangeText({ resultType, rules }: CatalogParameter): string | null {
  if (resultType !== 'number' && resultType !== 'calculated') return null;
  const [first, ...more] = rules;
  if (!first) return '—';
  if (more.length === 0) return boundsText(first);
  const isAgeless = rules.every(({ ageFrom, ageTo }) => !ageFrom && !ageTo);
  const hasOwnSexes = new Set(rules.map(({ sex }) => sex)).size === rules.length;
  if (!isAgeless || !hasOwnSexes) return `${rules.length} ranges`;
  return rules.map(rule => `${SEX_LETTERS[rule.sex ?? 'any']} ${boundsText(rule)}`).join(' · ');
}
