import type { CatalogTest } from '@orvane/contracts';
import type { Bridge } from '@orvane/requests';
import { CopyRulesButton } from './copy-rules-button.tsx';
import { takesRules } from './coverage.ts';
import { MethodLines } from './method-lines.tsx';
import { ParameterRules, type RulesRights } from './parameter-rules.tsx';

type TestRulesProps = RulesRights & {
  test: CatalogTest;
  api: Pick<Bridge, 'saveRules' | 'getCatalogTest'>;
  /** All tests of the lab. The user can copy the rules of `test` to any other test in this list. */
  tests: readonly CatalogTest[];
  onSaved: (test: CatalogTest, code: string) => void;
  /** Called with the test to which rules were copied. */
  onCopied: (target: CatalogTest) => void;
  onFailure: (error: unknown) => void;
};

/**
 * Shows a test's reference rules, which say what results are normal. Used for users who can't edit the test itself. `canEdit`
 * tells whether they can edit the rules.
 */
export function TestRules({ tests, onCopied, ...rules }: TestRulesProps) {
  const { test, api, canEdit, canChange, onFailure } = rules;
  const parameters = test.content.parameters.filter(takesRules);
  return (
    <div className="grid gap-5">
      {canEdit && (
        <div className="flex justify-end empty:hidden">
          <CopyRulesButton test={test} tests={tests} api={api} canChange={canChange} onCopied={onCopied} onFailure={onFailure} />
        </div>
      )}
      {parameters.length === 0 && <p className="text-muted">This test has no number result to set rules for.</p>}
      {parameters.map(parameter => (
        <section key={parameter.code} aria-label={`${test.content.name} ${parameter.code}`}>
          <h4 className="mb-1 font-semibold">
            {parameter.code} · {parameter.name}
          </h4>
          <MethodLines parameter={parameter} />
          <ParameterRules {...rules} parameter={parameter} />
        </section>
      ))}
    </div>
  );
}
