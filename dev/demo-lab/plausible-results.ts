// Values as a bench might have typed them: within the patient's own range, now and then a little outside.
import type { PatientAtInvoicing, PatientOrderTest, ResultEntry } from '@orvane/contracts';
import { ageInDays, matchRule } from '@orvane/domain';

type Parameter = PatientOrderTest['content']['parameters'][number];

const OUTSIDE = 0.07;

/** What people write where a text is asked for. */
const WORDS: Record<string, string> = {
  RBCMORPH: 'Normocytic, normochromic',
  WBCMORPH: 'Within normal limits',
  PLTMORPH: 'Adequate',
  IMPRESSION: 'Normal blood picture',
  UCAST: 'Nil',
  UCRYST: 'Nil',
};

export function plausibleResults(test: PatientOrderTest, patient: PatientAtInvoicing, random: () => number): ResultEntry[] {
  return test.content.parameters
    .filter(({ resultType }) => resultType !== 'calculated')
    .map(parameter => ({
      code: parameter.code,
      value: typedValue(parameter, patient, random),
      calculatedOverride: false,
      markOverride: null,
    }));
}

function typedValue(parameter: Parameter, { sex, age }: PatientAtInvoicing, random: () => number): string {
  if (parameter.resultType === 'text') return WORDS[parameter.code] ?? '';
  if (parameter.resultType === 'choice') return parameter.normalOptions?.[0] ?? parameter.options[0] ?? '';
  const match = matchRule(parameter.rules, { sex, ageDays: ageInDays(age) }, '0');
  const rule = match.status === 'no-check' ? undefined : parameter.rules.find(({ id }) => id === match.ruleId);
  const high = rule?.high ?? (rule?.low ?? 10) * 1.6;
  const low = rule?.low ?? high * 0.3;
  const middle = low + (high - low) * (0.35 + 0.3 * random());
  return (random() < OUTSIDE ? high * 1.15 : middle).toFixed(parameter.decimals ?? 2);
}
