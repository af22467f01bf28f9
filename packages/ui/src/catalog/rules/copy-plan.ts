// Describes what happens to each parameter when reference rules are copied to another test. Also prepares the rules that are sent
// to the server.
import type { CatalogTest, LabRule, RulesSaveRequest } from '@orvane/contracts';
import { type CopyStep, isInForce } from '@orvane/domain';
import { count } from '../../words/count.ts';
import { takesRules } from './coverage.ts';

type RulesHolder = Pick<CatalogTest, 'content'>;

export const copyParameters = ({ content }: RulesHolder) =>
  content.parameters.filter(takesRules).map(({ code, unit, rules }) => ({ code, unit, rules }));

const parameterOf = (test: RulesHolder, code: string) => copyParameters(test).find(parameter => parameter.code === code);

/**
 * Returns the parameter's active rules, which can be copied to other tests. Suggested rules are left out, because they would
 * become active in the other test.
 */
export const activeRules = (test: RulesHolder, code: string): LabRule[] => parameterOf(test, code)?.rules.filter(isInForce) ?? [];

const rules = (number: number) => count(number, 'rule', 'rules');

/** Describes what copying the rules does to one parameter. */
export function stepText(step: CopyStep, source: RulesHolder, target: RulesHolder): string {
  const { code } = step;
  if (step.outcome === 'copy') {
    const replacing = step.replaces > 0 ? `, replacing its ${rules(step.replaces)}` : '';
    return `Copied: ${rules(activeRules(source, code).length)}${replacing}`;
  }
  if (step.outcome === 'keep') return 'Kept: it has rules of its own';
  if (step.reason === 'no-rules-to-copy') return 'Skipped: no active rules here';
  if (step.reason === 'not-checked') return 'Skipped: check and save the rules marked Assumed first';
  if (step.reason === 'not-in-target') return `Skipped: ${target.content.name} has no ${code}`;
  const unit = (test: RulesHolder) => parameterOf(test, code)?.unit || 'none';
  return `Skipped: the unit differs (${unit(source)} here, ${unit(target)} there)`;
}

/** Copies a rule with its condition. Without the condition, limits meant for some patients would apply to everyone. */
export const copyRuleKeepingCondition = ({
  sex,
  ageFrom,
  ageTo,
  low,
  high,
  condition,
}: LabRule): RulesSaveRequest['rules'][number] => ({
  id: '',
  sex,
  ageFrom,
  ageTo,
  low,
  high,
  ...(condition && { condition }),
});
