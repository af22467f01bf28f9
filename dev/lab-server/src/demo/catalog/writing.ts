// Functions that keep the definitions of the demo lab's tests short.
import type { Age } from '@orvane/domain';

export type Sex = 'male' | 'female';

export interface DemoRule {
  sex: Sex | null;
  ageFrom: Age | null;
  ageTo: Age | null;
  low: number | null;
  high: number | null;
}

type Condition = { op: '>' | '>=' | '<' | '<='; value: number } | { op: 'between'; low: number; high: number };

export interface DemoNote {
  condition: Condition;
  text: string;
}

export interface DemoParameter {
  code: string;
  name: string;
  resultType: 'number' | 'calculated' | 'choice' | 'text';
  unit: string;
  decimals: number | null;
  formula: string | null;
  options: string[];
  normalOptions: string[];
  rules: DemoRule[];
  /** The reference ranges as they are printed. If this text is missing, it is generated from the rules. */
  referenceText?: string;
  method?: string;
  fixedNote?: string;
  notes?: DemoNote[];
}

type Extra = Partial<Pick<DemoParameter, 'referenceText' | 'method' | 'fixedNote' | 'notes'>>;

export interface DemoTest {
  shortCode: string;
  name: string;
  sampleType: string;
  container?: string;
  rupees: number;
  hours: number;
  aliases?: string[];
  fasting?: 'preferred' | 'required';
  preparation?: string;
  /**
   * The age group whose reference ranges are printed on reports: infants under 1 year, children from 1 to 11 years, or adults. If
   * it is missing, reports print the adults' ranges, and the children's below them.
   */
  isFor?: 'infants' | 'children' | 'adults';
  parameters: DemoParameter[];
}

const UNITS = { d: 'days', m: 'months', y: 'years' } as const;

/** Reads the lower or upper limit of an age range, such as "28d", "6m" or "12y". An empty text means that there is no limit. */
function age(text: string): Age | null {
  if (text === '') return null;
  const unit = UNITS[text.at(-1) as keyof typeof UNITS];
  return { value: Number(text.slice(0, -1)), unit };
}

/**
 * Makes a rule for the normal range of a result. `ages` is written as "from-to": "-12y" means from birth to 12 years, "12y-"
 * means from 12 years on, and "-" means every age.
 */
function rule(sex: Sex | null, low: number | null, high: number | null, ages = '-'): DemoRule {
  const [from = '', to = ''] = ages.split('-');
  return { sex, ageFrom: age(from), ageTo: age(to), low, high };
}

export const any = (low: number | null, high: number | null, ages?: string) => rule(null, low, high, ages);
export const men = (low: number | null, high: number | null, ages?: string) => rule('male', low, high, ages);
export const women = (low: number | null, high: number | null, ages?: string) => rule('female', low, high, ages);

const plain = { unit: '', decimals: null, formula: null, options: [], normalOptions: [], rules: [] };

export const number = (
  code: string,
  name: string,
  unit: string,
  decimals: number,
  rules: DemoRule[],
  extra: Extra = {},
): DemoParameter => ({
  ...plain,
  code,
  name,
  resultType: 'number',
  unit,
  decimals,
  rules,
  ...extra,
});

export const calculated = (
  code: string,
  name: string,
  unit: string,
  decimals: number,
  formula: string,
  rules: DemoRule[],
  extra: Extra = {},
): DemoParameter => ({ ...plain, code, name, resultType: 'calculated', unit, decimals, formula, rules, ...extra });

export const choice = (
  code: string,
  name: string,
  options: string[],
  normalOptions: string[],
  extra: Extra = {},
): DemoParameter => ({
  ...plain,
  code,
  name,
  resultType: 'choice',
  options,
  normalOptions,
  referenceText: normalOptions.join(' / '),
  ...extra,
});

export const words = (code: string, name: string, extra: Extra = {}): DemoParameter => ({
  ...plain,
  code,
  name,
  resultType: 'text',
  referenceText: '',
  ...extra,
});
