import type { CatalogParameter } from '@orvane/contracts';
import { isActiveButAssumed } from '@orvane/domain';
import type { OpenedCatalogTest } from '@orvane/requests';
import { Notice, Section } from '@orvane/ui-kit';
import type { ComponentProps, ReactNode } from 'react';
import { activeCoverage, takesRules } from '../rules/coverage.ts';
import { ParameterRules } from '../rules/parameter-rules.tsx';
import { ParameterEditor } from './parameter-editor.tsx';

type TestParametersProps = Omit<ComponentProps<typeof ParameterEditor>, 'masterParameters' | 'rulesSlot' | 'mark'> & {
  /** The test as the server has it, or null before it is first saved. */
  test: OpenedCatalogTest | null;
  rules: Omit<ComponentProps<typeof ParameterRules>, 'test' | 'parameter'>;
  actions: ReactNode;
};

/** Shows the parameters of a test. The open parameter is shown with its reference rules. */
export const TestParameters = ({ test, rules, actions, ...editor }: TestParametersProps) => (
  <Section title="Parameters" actions={actions}>
    <LeftParameters overridden={test?.overridden ?? []} />
    <ParameterEditor
      {...editor}
      masterParameters={test?.masterContent?.parameters ?? []}
      mark={parameter => markOf(savedParameter(test, parameter.code))}
      rulesSlot={parameter => {
        const saved = savedParameter(test, parameter.code);
        if (!test || !saved) return <p className="text-small text-muted">{noRulesYet(test, parameter)}</p>;
        return <ParameterRules key={saved.code} {...rules} test={test} parameter={saved} />;
      }}
    />
  </Section>
);

/** Lists the parameters that the lab has added, hidden or removed, compared with the master catalog. */
function LeftParameters({ overridden }: { overridden: readonly string[] }) {
  const codes = overridden.filter(path => /^param:[^.]+$/.test(path)).map(path => path.slice('param:'.length));
  if (codes.length === 0) return null;
  return <Notice>Parameters added, hidden or left out compared with the master: {codes.join(', ')}.</Notice>;
}

/** Finds the parameter in the saved test, without the user's unsaved changes. Rules can be edited only for saved parameters. */
const savedParameter = (test: OpenedCatalogTest | null, code: string): CatalogParameter | undefined =>
  test?.content.parameters.find(parameter => parameter.code === code && takesRules(parameter));

function markOf(parameter: CatalogParameter | undefined): 'Check rules' | 'Overlap' | 'Gap' | null {
  if (!parameter) return null;
  if (parameter.rules.some(isActiveButAssumed)) return 'Check rules';
  const { gaps, overlaps } = activeCoverage(parameter);
  if (overlaps.length > 0) return 'Overlap';
  return gaps.length > 0 ? 'Gap' : null;
}

function noRulesYet(test: OpenedCatalogTest | null, { resultType }: CatalogParameter): string {
  if (!test) return 'Rules are set once the test is saved.';
  return resultType === 'number' || resultType === 'calculated'
    ? 'Rules are set once this parameter is saved.'
    : 'Only number and calculated results take rules.';
}
