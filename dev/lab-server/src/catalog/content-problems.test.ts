/*
 * Passes faulty test content through the lenient schema and then through the checks, and compares
 * the complete list of problems. Small builders make parameters that are valid by themselves, so
 * that each row of the table adds one mistake. Because the list is compared as a whole, a row also
 * fails if its mistake is reported twice or causes a second problem.
 */
import type { Analyte } from '@orvane/contracts';
import { expect, test } from 'vitest';
import { checkedContent, typedContent } from './content-problems.ts';

/**
 * The given fields come last, so they replace the defaults of a plain number parameter.
 */
const parameter = (code: string, fields: object = {}) => ({
  code,
  name: 'Value',
  order: 0,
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
  ...fields,
});
/**
 * The code is B unless stated otherwise, which leaves A free as the parameter that the formula
 * reads.
 */
const formula = (text: string, code = 'B') => parameter(code, { resultType: 'calculated', formula: text });
/**
 * The rule is open on all sides, so only the limits given in a row can be wrong.
 */
const rule = (fields: object) => {
  const open = { id: '', sex: null, ageFrom: null, ageTo: null, low: null, high: null, assumed: false, verified: false };
  return parameter('A', { rules: [{ ...open, ...fields }] });
};
const years = (value: number) => ({ value, unit: 'years' });

const analyte = (code: string, retired: boolean): Analyte => ({
  code,
  name: code,
  loincCode: null,
  defaultUnit: '',
  aliases: [],
  retired,
});
/**
 * One analyte is in use and one is retired. Any other code, such as iron, is unknown.
 */
const analytes = [analyte('urea', false), analyte('old', true)];

const A = parameter('A');
// Each row holds the problem, the path at which it is reported and the fields that cause it. The
// limits are exceeded by one: an alias of 101 characters, and 21 aliases. The empty age band runs
// from 1 year to 12 months, which are the same age in different units.
test.each<[string, string, object]>([
  ['INVALID_CODE', 'param:.code', { parameters: [parameter('')] }],
  ['DUPLICATE_CODE', 'param:A.code', { parameters: [A, A] }],
  ['NAME_REQUIRED', 'param:A.name', { parameters: [parameter('A', { name: ' ' })] }],
  ['OPTIONS_REQUIRED', 'param:A.options', { parameters: [parameter('A', { resultType: 'choice' })] }],
  ['OPTIONS_NOT_ALLOWED', 'param:A.options', { parameters: [parameter('A', { options: ['Yes'] })] }],
  [
    'NORMAL_NOT_AN_OPTION',
    'param:A.normalOptions',
    { parameters: [parameter('A', { resultType: 'choice', options: ['Yes'], normalOptions: ['No'] })] },
  ],
  ['FORMULA_REQUIRED', 'param:A.formula', { parameters: [parameter('A', { resultType: 'calculated' })] }],
  ['FORMULA_NOT_ALLOWED', 'param:A.formula', { parameters: [parameter('A', { formula: '1' })] }],
  ['INVALID_FORMULA', 'param:B.formula', { parameters: [A, formula('A +')] }],
  ['UNKNOWN_CODE', 'param:B.formula', { parameters: [A, formula('A + C')] }],
  ['CIRCULAR', 'param:B.formula', { parameters: [formula('B + 1')] }],
  ['DIVIDE_BY_ZERO', 'param:B.formula', { parameters: [A, formula('A / (2 - 2)')] }],
  ['FORMULA_READS_HIDDEN', 'param:B.formula', { parameters: [parameter('A', { hidden: true }), formula('A * 2')] }],
  ['AGE_NOT_WHOLE', 'param:A.rules[0]', { parameters: [rule({ ageFrom: years(1.5) })] }],
  ['EMPTY_AGE_BAND', 'param:A.rules[0]', { parameters: [rule({ ageFrom: years(1), ageTo: { value: 12, unit: 'months' } })] }],
  ['LOW_ABOVE_HIGH', 'param:A.rules[0]', { parameters: [rule({ low: 2, high: 1 })] }],
  ['UNKNOWN_ANALYTE', 'param:A.analyteCode', { parameters: [parameter('A', { analyteCode: 'iron' })] }],
  ['RETIRED_ANALYTE', 'param:A.analyteCode', { parameters: [parameter('A', { analyteCode: 'old' })] }],
  [
    'DUPLICATE_ANALYTE',
    'param:B.analyteCode',
    { parameters: [parameter('A', { analyteCode: 'urea' }), parameter('B', { analyteCode: 'urea' })] },
  ],
  ['MASTER_PARAMETER_REQUIRED', 'param:MASTERS', { parameters: [A] }],
  ['ALIAS_EMPTY', 'aliases', { aliases: [' '] }],
  ['ALIAS_TOO_LONG', 'aliases', { aliases: ['x'.repeat(101)] }],
  ['TOO_MANY_ALIASES', 'aliases', { aliases: Array(21).fill('x') }],
])('%s', (problem, path, fields) => {
  const test = { name: 'T', departmentCode: 'BIO', shortCode: 'T', sampleType: '', sloMinutes: null, parameters: [], ...fields };
  // A is present in that row and MASTERS isn't, so only MASTERS may be reported. Other rows
  // require no codes, or they would get this problem as well.
  const masterCodes = problem === 'MASTER_PARAMETER_REQUIRED' ? ['A', 'MASTERS'] : [];
  // Parsing must accept the mistake. If the schema refused it, the error would have no problem
  // list and the row would fail.
  const check = () => checkedContent(typedContent.parse(test), { analytes, masterCodes });
  expect(check).toThrow(expect.objectContaining({ code: 'INVALID_CONTENT', more: { problems: [{ path, problem }] } }));
});

test('formulas that depend on each other are reported for each parameter', () => {
  // A reads B, B reads C and C reads A, so each of them reaches itself after three steps.
  const parameters = [formula('B', 'A'), formula('C', 'B'), formula('A', 'C')];
  const content = { name: 'T', departmentCode: 'BIO', shortCode: 'T', sampleType: '', sloMinutes: null, parameters };
  const check = () => checkedContent(typedContent.parse(content), { analytes, masterCodes: [] });
  expect(check).toThrow(
    expect.objectContaining({
      more: { problems: ['A', 'B', 'C'].map(code => ({ path: `param:${code}.formula`, problem: 'CIRCULAR' })) },
    }),
  );
});
