// Finds the reasons why a test's content can't be saved, with the field that each reason concerns.
import {
  type Analyte,
  type ContentProblem,
  catalogTestSaveRequestSchema,
  parameterShape,
  readAgeEdge,
  saveRule,
  testShape,
} from '@orvane/contracts';
import { band, evaluateNode, type FormulaNode, formulaRefs, normaliseCode, PARAMETER_CODE, parseFormula } from '@orvane/domain';
import { z } from 'zod';
import { read } from '../reading.ts';
import { Refusal } from '../refusal.ts';

const text = z.string();
/**
 * The ages are read with a more lenient schema than the one for saving, so that an age of 1.5
 * years gets as far as the rule check and is reported there.
 */
const typedRule = z.strictObject({ ...saveRule.shape, ageFrom: readAgeEdge, ageTo: readAgeEdge });

/** A test's content as typed in the editor. The schema accepts mistakes, so that each can be reported with a reason. */
export const typedContent = z.strictObject({
  ...testShape,
  aliases: z.array(text).optional(),
  entryOrder: z.array(text).nullish(),
  parameters: z.array(
    z.strictObject({ ...parameterShape, code: text, name: text, hidden: z.boolean(), rules: z.array(typedRule) }),
  ),
});
type TypedContent = z.infer<typeof typedContent>;
type TypedParameter = TypedContent['parameters'][number];
export type SentContent = z.infer<typeof catalogTestSaveRequestSchema>['content'];

interface Known {
  analytes: readonly Analyte[];
  /** The codes of parameters that came from the master catalog. They can be hidden, but not removed. */
  masterCodes: readonly string[];
}

/** Checks the typed content of a test, and returns it as it will be saved. Throws if there are problems. */
export function checkedContent(typed: TypedContent, known: Known): SentContent {
  // This must come before the strict schema below, so that mistakes are reported with a field and
  // a reason.
  checkForProblems(typed, known);
  return read(catalogTestSaveRequestSchema.shape.content, typed);
}

/**
 * Collects all problems before it throws, so that the editor can show them together. It needs only
 * the aliases and the parameters, and can be used without the rest of a test.
 */
export function checkForProblems({ aliases = [], parameters }: Pick<TypedContent, 'aliases' | 'parameters'>, known: Known): void {
  const problems = [...aliasProblems(aliases), ...parameterProblems(parameters, known)];
  if (problems.length > 0) throw new Refusal(422, 'INVALID_CONTENT', { problems });
}

/**
 * Each kind of problem is reported once for the whole list, however many aliases have it. Exactly
 * 100 characters and exactly 20 aliases are still accepted.
 */
function* aliasProblems(aliases: readonly string[]): Generator<ContentProblem> {
  const path = 'aliases';
  if (aliases.some(alias => alias.trim() === '')) yield { path, problem: 'ALIAS_EMPTY' };
  if (aliases.some(alias => alias.length > 100)) yield { path, problem: 'ALIAS_TOO_LONG' };
  if (aliases.length > 20) yield { path, problem: 'TOO_MANY_ALIASES' };
}

function* parameterProblems(parameters: readonly TypedParameter[], { analytes, masterCodes }: Known): Generator<ContentProblem> {
  for (const [place, parameter] of parameters.entries()) {
    // Duplicates are looked for only among the parameters before this one, so the second of two
    // equal codes is reported and the first isn't.
    const earlier = parameters.slice(0, place);
    const { analyteCode } = parameter;
    // Every field is checked even if an earlier one has a problem. The order here is the order in
    // which problems are reported.
    const found: [field: string, problem: string | null][] = [
      ['code', codeProblem(parameter.code, earlier)],
      ['name', parameter.name.trim() === '' ? 'NAME_REQUIRED' : null],
      ['options', optionsProblem(parameter)],
      [
        'normalOptions',
        (parameter.normalOptions ?? []).every(one => parameter.options.includes(one)) ? null : 'NORMAL_NOT_AN_OPTION',
      ],
      ['formula', formulaProblem(parameter, parameters)],
      ['analyteCode', analyteCode ? analyteProblem(analyteCode, earlier, analytes) : null],
      ...parameter.rules.map((rule, at): [string, string | null] => [`rules[${at}]`, ruleProblem(rule)]),
    ];
    // The path contains the code as typed, so an empty code gives "param:.code".
    for (const [field, problem] of found) if (problem) yield { path: `param:${parameter.code}.${field}`, problem };
  }
  // A hidden parameter is still in the list and passes. Only one that was left out is reported.
  for (const code of masterCodes) {
    if (!parameters.some(parameter => parameter.code === code))
      yield { path: `param:${code}`, problem: 'MASTER_PARAMETER_REQUIRED' };
  }
}

function codeProblem(code: string, earlier: readonly TypedParameter[]): string | null {
  if (!PARAMETER_CODE.test(code)) return 'INVALID_CODE';
  // Codes are compared in their normalised form, so two spellings that normalise to the same code
  // are duplicates.
  return earlier.some(other => normaliseCode(other.code) === normaliseCode(code)) ? 'DUPLICATE_CODE' : null;
}

function optionsProblem({ resultType, options }: TypedParameter): string | null {
  if (resultType === 'choice') return options.length === 0 ? 'OPTIONS_REQUIRED' : null;
  return options.length > 0 ? 'OPTIONS_NOT_ALLOWED' : null;
}

function analyteProblem(code: string, earlier: readonly TypedParameter[], analytes: readonly Analyte[]): string | null {
  // This is checked first, so a second use of an unknown or retired analyte is reported as a
  // duplicate.
  if (earlier.some(({ analyteCode }) => analyteCode === code)) return 'DUPLICATE_ANALYTE';
  const analyte = analytes.find(one => one.code === code);
  if (!analyte) return 'UNKNOWN_ANALYTE';
  return analyte.retired ? 'RETIRED_ANALYTE' : null;
}

export function ruleProblem(rule: Pick<z.infer<typeof typedRule>, 'ageFrom' | 'ageTo' | 'low' | 'high'>): string | null {
  // A missing age means that the band is open on that side, so there is nothing to check.
  if ([rule.ageFrom, rule.ageTo].some(age => age && !Number.isInteger(age.value))) return 'AGE_NOT_WHOLE';
  // Ages can be in different units, so they are compared only after conversion. From 1 year to 12
  // months gives equal edges, and such a band contains nobody.
  const { from, to } = band(rule);
  if (from >= to) return 'EMPTY_AGE_BAND';
  // Equal limits are allowed, and a missing limit is never in conflict with the other.
  return rule.low !== null && rule.high !== null && rule.low > rule.high ? 'LOW_ABOVE_HIGH' : null;
}

/**
 * Returns the first problem found. The order matters: the formula must be readable before its
 * codes can be looked up.
 */
function formulaProblem({ code, resultType, formula, hidden }: TypedParameter, all: readonly TypedParameter[]): string | null {
  if (resultType !== 'calculated') return formula ? 'FORMULA_NOT_ALLOWED' : null;
  if (!formula) return 'FORMULA_REQUIRED';
  const ast = parsed(formula)?.ast;
  if (!ast) return 'INVALID_FORMULA';
  const refs = refsOf(formula);
  if (refs.some(ref => !all.some(other => other.code === ref))) return 'UNKNOWN_CODE';
  if (dependsOn(code, refs, all)) return 'CIRCULAR';
  if (dividesByZero(ast)) return 'DIVIDE_BY_ZERO';
  // A hidden calculated parameter may read hidden ones. Only a visible result must not depend on a
  // hidden value.
  return !hidden && all.some(other => other.hidden && refs.includes(other.code)) ? 'FORMULA_READS_HIDDEN' : null;
}

function parsed(formula: string) {
  // The parser throws on an invalid formula. Here that is an expected answer, so it becomes null.
  try {
    return parseFormula(formula);
  } catch {
    return null;
  }
}

/** The parameter codes in a formula; none if the formula is missing or invalid. */
export function refsOf(formula: string | null): string[] {
  const read = formula ? parsed(formula) : null;
  return read ? formulaRefs(read) : [];
}

/**
 * Follows the formulas from one parameter to the next until it meets the starting code. The codes
 * already met on the way are remembered, since a loop elsewhere would otherwise never end. If A
 * reads B, while B and C read each other, the search from A stops at the second B: B and C are
 * circular, but A isn't.
 */
function dependsOn(code: string, refs: readonly string[], all: readonly TypedParameter[], met: readonly string[] = []): boolean {
  return refs.some(ref => {
    if (ref === code) return true;
    const next = all.find(other => other.code === ref);
    return next && !met.includes(ref) ? dependsOn(code, refsOf(next.formula), all, [...met, ref]) : false;
  });
}

/** Whether a formula always divides by zero. A divisor that depends on the patient's results is fine. */
function dividesByZero(node: FormulaNode): boolean {
  if (node.kind === 'neg') return dividesByZero(node.operand);
  if (node.kind !== 'op') return false;
  // The divisor is evaluated without any results, so "2 - 2" gives 0 and is reported. Both sides
  // are searched too, because a division can be nested, as in "A + B / 0".
  return (node.op === '/' && evaluateNode(node.right, {}) === 0) || dividesByZero(node.left) || dividesByZero(node.right);
}
