// The routes for reference rules, by which results are marked as low, normal or high. Saving a rule also marks it as verified, so
// it applies immediately.
import { randomUUID } from 'node:crypto';
import { type CatalogParameter, type CatalogTest, type RulesSaveRequest, rulesSaveRequestSchema } from '@orvane/contracts';
import { findOverlap, PERMISSION_SETS } from '@orvane/domain';
import { z } from 'zod';
import { conflict, known, notFound, Refusal } from '../refusal.ts';
import { type Ask, post, put, type Route } from '../routes.ts';
import { ruleProblem } from './content-problems.ts';
import { parameterOf } from './master.ts';
import { saveTest, withContent } from './saving.ts';

const { verify } = PERMISSION_SETS;

export const ruleRoutes: Route[] = [
  put('/catalog/tests/:testId/parameters/:parameterCode/rules', verify, rulesSaveRequestSchema, saveRules),
  post('/catalog/rules/:ruleId/verify', verify, z.strictObject({ confirmAssumed: z.boolean() }), verifyRule),
];

/**
 * Spread over a rule after its own fields, so these values win. Verifying also clears the assumed
 * mark.
 */
const verifiedBy = ({ lab, person }: Pick<Ask, 'lab' | 'person'>) => ({
  verified: true,
  verifiedAt: lab.now(),
  verifiedBy: person.id,
  assumed: false,
});

/**
 * The sent list replaces the parameter's whole list, so a rule left out of the request is dropped.
 * Problems of all rules are collected first, and a single one stops the save.
 */
function saveRules(ask: Ask<'testId' | 'parameterCode'>, { rules }: RulesSaveRequest): CatalogTest {
  const test = known(ask.lab.setup.tests, ask.param('testId'));
  const parameter = parameterOf(test.content, ask.param('parameterCode'));
  if (!parameter) throw notFound();
  const problems = rules.flatMap((rule, place) => {
    const problem = ruleProblem(rule);
    // Places count from 0: a problem in the second rule of parameter GLU gets the path
    // param:GLU.rules[1].
    return problem ? [{ path: `param:${parameter.code}.rules[${place}]`, problem }] : [];
  });
  if (problems.length > 0) throw new Refusal(422, 'INVALID_CONTENT', { problems });
  return withRules(
    ask,
    test,
    parameter,
    rules.map(rule => ({ ...rule, id: rule.id || randomUUID(), ...verifiedBy(ask) })),
  );
}

/**
 * The route names only the rule, so the tests are searched in order and the first one that holds
 * the id is changed.
 */
function verifyRule(ask: Ask<'ruleId'>, { confirmAssumed }: { confirmAssumed: boolean }): CatalogTest {
  const ruleId = ask.param('ruleId');
  const isIt = (rule: { id: string }) => rule.id === ruleId;
  for (const test of ask.lab.setup.tests) {
    const parameter = test.content.parameters.find(({ rules }) => rules.some(isIt));
    if (!parameter) continue;
    // An assumed rule needs explicit confirmation, because verifiedBy would erase the mark that
    // its values were only assumed.
    if (parameter.rules.find(isIt)?.assumed && !confirmAssumed) throw conflict('CONFIRM_ASSUMED');
    return withRules(
      ask,
      test,
      parameter,
      parameter.rules.map(rule => (isIt(rule) ? { ...rule, ...verifiedBy(ask) } : rule)),
    );
  }
  throw notFound();
}

function withRules(
  ask: Pick<Ask, 'lab' | 'change'>,
  test: CatalogTest,
  parameter: CatalogParameter,
  rules: CatalogParameter['rules'],
): CatalogTest {
  // Checks the complete new list for both callers, so verifying a rule is also refused while the
  // parameter's rules overlap.
  if (findOverlap(rules)) throw conflict('RULES_OVERLAP');
  // Finds the parameter by object identity. It must come from this test's content, since a copy
  // would match nothing and the rules would be lost without an error.
  const parameters = test.content.parameters.map(one => (one === parameter ? { ...one, rules } : one));
  return saveTest(ask, test, withContent(ask.lab, test, { ...test.content, parameters }));
}
