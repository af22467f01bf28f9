// Converts a parameter's reference rules, which say what results are normal, to the rows of a form and back. Also checks what the
// user has typed.
import type { AgeEdge, LabRule, RulesSaveRequest } from '@orvane/contracts';
import { type AgeUnit, ageInDays, findOverlap, numericValue, type Sex } from '@orvane/domain';

export type RuleRow = {
  /** Identifies the row for React. Keys are never reused, so that the text of a removed row can't appear in another. */
  key: number;
  /** The id of the saved rule, or an empty text for a new one. */
  id: string;
  assumed: boolean;
  sex: 'any' | Sex;
  from: string;
  fromUnit: AgeUnit;
  to: string;
  toUnit: AgeUnit;
  low: string;
  high: string;
  condition: string;
  /** The rule's condition, such as "1st trimester", as it was loaded. */
  stored: LabRule['condition'];
};

let lastKey = 0;

export const blankRow = (): RuleRow => ({
  key: ++lastKey,
  id: '',
  assumed: false,
  sex: 'any',
  from: '',
  fromUnit: 'years',
  to: '',
  toUnit: 'years',
  low: '',
  high: '',
  condition: '',
  stored: undefined,
});

const typed = (value: number | null | undefined): string => (value === null || value === undefined ? '' : String(value));

export const rowOf = ({ id, assumed, sex, ageFrom, ageTo, low, high, condition }: LabRule): RuleRow => ({
  key: ++lastKey,
  id,
  assumed,
  sex: sex ?? 'any',
  from: typed(ageFrom?.value),
  fromUnit: ageFrom?.unit ?? 'years',
  to: typed(ageTo?.value),
  toUnit: ageTo?.unit ?? 'years',
  low: typed(low),
  high: typed(high),
  condition: condition ?? '',
  stored: condition,
});

/** Returns the typed number, null for an empty text, or undefined if the text isn't a number. */
export const numberOf = (text: string): number | null | undefined =>
  text.trim() === '' ? null : (numericValue(text) ?? undefined);

type CheckedRule = RulesSaveRequest['rules'][number];

type RulesCheck = {
  /**
   * The rules in the order of their rows. Rows with an age or limit that isn't a number are left out. New rules have temporary
   * ids.
   */
  rules: CheckedRule[];
  /** The error message of each row with a mistake, by row number. The first row is 1. */
  problems: ReadonlyMap<number, string>;
  overlaps: boolean;
};

const NOT_A_NUMBER = 'Type numbers only, such as 18 or 4.5.';
const OVERLAP = 'Covers the same sex and age as another rule.';

/**
 * Checks the typed reference rules, which define normal ranges. Returns the rules that can be read, and an error message for each
 * row with a mistake.
 */
export function check(rows: readonly RuleRow[], editsConditions: boolean): RulesCheck {
  const read = rows.map(row => readRow(row, editsConditions));
  const rules = read.flatMap(one => ('rule' in one ? [one.rule] : []));
  const problems = new Map(read.flatMap((one, index) => (one.problem === null ? [] : [[index + 1, one.problem] as const])));
  const overlap = problems.size === 0 ? findOverlap(rules.map(rule => ({ ...rule, verified: true }))) : null;
  for (const id of overlap ?? []) problems.set(rules.findIndex(rule => rule.id === id) + 1, OVERLAP);
  return { rules, problems, overlaps: overlap !== null };
}

/** Gives new rules an empty id instead of their temporary one, because the server assigns the real id. */
export const withoutTemporaryIds = (rules: readonly CheckedRule[], rows: readonly RuleRow[]): CheckedRule[] =>
  rules.map((rule, index) => ({ ...rule, id: rows[index]?.id ?? '' }));

type Read = { problem: string } | { problem: string | null; rule: CheckedRule };

function readRow(row: RuleRow, editsConditions: boolean): Read {
  const [from, to, low, high] = [row.from, row.to, row.low, row.high].map(numberOf);
  if (from === undefined || to === undefined || low === undefined || high === undefined) return { problem: NOT_A_NUMBER };
  const ageFrom: AgeEdge = from === null ? null : { value: from, unit: row.fromUnit };
  const ageTo: AgeEdge = to === null ? null : { value: to, unit: row.toUnit };
  const condition = editsConditions ? row.condition.trim() || null : row.stored;
  const rule: CheckedRule = {
    id: row.id || `new-${row.key}`,
    sex: row.sex === 'any' ? null : row.sex,
    ageFrom,
    ageTo,
    low,
    high,
    ...(condition !== undefined && { condition }),
  };
  return { problem: ruleProblem(rule), rule };
}

function ruleProblem({ ageFrom, ageTo, low, high }: CheckedRule): string | null {
  const isAge = (edge: AgeEdge) => edge === null || (Number.isInteger(edge.value) && edge.value >= 0);
  if (!isAge(ageFrom) || !isAge(ageTo)) return 'Ages are whole numbers, such as 18.';
  if (ageFrom && ageTo && ageInDays(ageFrom) >= ageInDays(ageTo)) return 'The age to must be above the age from.';
  if (low !== null && high !== null && low > high) return 'The low limit is above the high limit.';
  return low === null && high === null ? 'Enter a low limit, a high limit or both.' : null;
}
