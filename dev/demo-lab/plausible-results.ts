// Invents realistic test results for the demo lab. Most values are normal, and some are slightly too high.
import type { PatientAtInvoicing, PatientOrderTest, ResultEntry } from '@orvane/contracts';
import { ageInDays, evaluateEntry, findMarkingRule, formulaRefs, parseFormula, type RulesPatient } from '@orvane/domain';

type Parameter = PatientOrderTest['content']['parameters'][number];

/** The share of the made-up lab tests that get a value outside its normal range. */
const OUTSIDE = 0.3;

/** Made-up results for parameters that have no normal range, or that depend on another parameter. */
const USUAL: Readonly<Record<string, string>> = {
  RBCMORPH: 'Normocytic, normochromic',
  WBCMORPH: 'Within normal limits',
  PLTMORPH: 'Adequate',
  IMPRESSION: 'Normal blood picture',
  UCAST: 'Nil',
  UCRYST: 'Nil',
  UOTHER: 'Nil',
  PTCONTROL: '12.2',
  INR: '1.02',
  APTTCONTROL: '31.0',
  UCREAT: '94.0',
};

export function plausibleResults(
  { content }: Pick<PatientOrderTest, 'content'>,
  { sex, age }: Pick<PatientAtInvoicing, 'sex' | 'age'>,
  random: () => number,
): ResultEntry[] {
  const { parameters } = content;
  const patient = { sex, ageDays: ageInDays(age) };
  const calculatedFrom = parameters.flatMap(({ formula }) => (formula === null ? [] : formulaRefs(parseFormula(formula))));
  const mayStray = parameters.filter(({ code, resultType }) => resultType === 'number' && !calculatedFrom.includes(code));
  const stray = random() < OUTSIDE ? anyOf(mayStray, random) : undefined;
  for (;;) {
    const results = parameters
      .filter(({ resultType }) => resultType !== 'calculated')
      .map(parameter => ({
        code: parameter.code,
        value: typedValue(parameter, patient, parameter === stray, random),
        calculatedOverride: false,
        markOverride: null,
      }));
    shareWhiteCells(results);
    // Even if all typed values are in range, a value that is calculated from them may not be. New values are then tried.
    const evaluated = evaluateEntry(content, results, patient);
    const isInRange = ({ code }: Parameter) => !['high', 'low'].includes(evaluated.get(code)?.mark ?? '');
    if (parameters.every(parameter => parameter === stray || isInRange(parameter))) return results;
  }
}

function typedValue(parameter: Parameter, patient: RulesPatient, isStray: boolean, random: () => number): string {
  const { code, resultType, options, normalOptions = [], rules, decimals } = parameter;
  if (code in USUAL || resultType === 'text') return USUAL[code] ?? '';
  if (resultType === 'choice') return anyOf(normalOptions.length > 0 ? normalOptions : options, random) ?? '';
  const rule = findMarkingRule(rules, patient) ?? rules[0];
  if (!rule) return '';
  const low = rule.low ?? (rule.high ?? 0) * 0.6;
  const high = rule.high ?? low * 1.4;
  const share = isStray ? 1.1 : 0.3 + 0.4 * random();
  return (low + (high - low) * share).toFixed(decimals ?? 2);
}

/** Sets the neutrophils so that the percentages of the five kinds of white cells add up to 100. */
function shareWhiteCells(results: ResultEntry[]): void {
  const neutrophils = results.find(({ code }) => code === 'NEUT');
  if (!neutrophils) return;
  const others = results.filter(({ code }) => ['LYMPH', 'MONO', 'EOS', 'BASO'].includes(code));
  neutrophils.value = String(others.reduce((rest, { value }) => rest - Number(value), 100));
}

const anyOf = <Item>(items: readonly Item[], random: () => number): Item | undefined =>
  items[Math.floor(random() * items.length)];
