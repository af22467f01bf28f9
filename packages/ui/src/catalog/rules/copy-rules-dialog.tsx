/*
 * Shows what copying one test's reference rules to another would do, then does it on request.
 * Choosing a target reads it from the server, and each render works out the plan from the source,
 * the target and the replace setting. Before saving, both tests are read again and the plan is
 * made anew; if it differs, it goes on screen instead of being carried out. The saves then run one
 * after another, so the order of the codes tells which are left when one fails.
 */
import type { CatalogTest } from '@orvane/contracts';
import { type CopyStep, planRuleCopy } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import {
  Button,
  CheckboxGroup,
  DataTable,
  Dialog,
  FormFoot,
  Loading,
  Notice,
  SelectField,
  type TableColumn,
} from '@orvane/ui-kit';
import { useState } from 'react';
import { useNewestRequest } from '../../reading/use-newest-request.ts';
import { problemText } from '../../records/office-problems.ts';
import { useAttempt } from '../../saving/use-attempt.ts';
import { CATALOG_PROBLEMS } from '../catalog-problems.ts';
import { activeRules, copyParameters, copyRuleKeepingCondition, stepText } from './copy-plan.ts';
import { savedRulesText } from './coverage.ts';

type CopyRulesDialogProps = {
  source: CatalogTest;
  /** The tests to which the user can copy the rules. */
  tests: readonly CatalogTest[];
  api: Pick<Bridge, 'getCatalogTest' | 'saveRules'>;
  onClose: () => void;
  /** Called with the test to which rules were copied, as the server returned it. */
  onCopied: (target: CatalogTest) => void;
  onFailure: (error: unknown) => void;
};

const CHANGED_MEANWHILE = 'Someone changed one of these tests, so nothing is copied yet. Check the list, then copy again.';

const REPLACE = 'Replace the rules the other test already has';

/**
 * Copies a test's active reference rules (normal ranges) to another test. Each parameter is saved separately, so an error can
 * stop the copying halfway.
 */
export function CopyRulesDialog({ tests, api, onClose, onCopied, onFailure, ...props }: CopyRulesDialogProps) {
  // Starts as the caller's test, but copy() replaces it with a fresh read, so that the plan and
  // the table follow the server.
  const [source, setSource] = useState(props.source);
  const [chosen, setChosen] = useState('');
  // Null while the chosen test is being read, or if that failed. The plan is then empty, which
  // disables the copy button.
  const [target, setTarget] = useState<CatalogTest | null>(null);
  const [replace, setReplace] = useState(false);
  const { busy: isCopying, problem, setProblem, run } = useAttempt();
  const [result, setResult] = useState<string | null>(null);
  const begin = useNewestRequest();

  async function choose(id: string) {
    // Must run on each choice, even the empty one: it makes an earlier read outdated, so a slow
    // answer can't put the wrong test under the new choice.
    const isNewest = begin();
    setChosen(id);
    setTarget(null);
    // A finished copy leaves the copy button disabled for as long as its result is shown. Clearing
    // the result allows a copy to the next test.
    setResult(null);
    setProblem(null);
    if (!id) return;
    try {
      const read = await api.getCatalogTest(id);
      if (isNewest()) setTarget(read);
    } catch (error) {
      // The failure of an abandoned choice is neither shown nor reported, since it says nothing
      // about the test now chosen.
      if (!isNewest()) return;
      setProblem(problemText(error, CATALOG_PROBLEMS));
      onFailure(error);
    }
  }

  const planFor = (from: CatalogTest, to: CatalogTest) => planRuleCopy(copyParameters(from), copyParameters(to), { replace });
  const plan = target ? planFor(source, target) : [];
  const codes = plan.filter(({ outcome }) => outcome === 'copy').map(({ code }) => code);

  async function copy(to: CatalogTest) {
    const saved: string[] = [];
    let answered: CatalogTest | null = null;
    try {
      const [from, now] = await Promise.all([api.getCatalogTest(source.id), api.getCatalogTest(to.id)]);
      setSource(from);
      // Compares by content the plan the user saw with one made from the fresh tests, under the
      // same replace setting. Nothing has been saved at this point.
      if (JSON.stringify(planFor(from, now)) !== JSON.stringify(plan)) {
        // With the fresh source already set, this redraws the table with the new plan, and the
        // next press is compared with that one.
        setTarget(now);
        return setProblem(CHANGED_MEANWHILE);
      }
      for (const code of codes) {
        answered = await api.saveRules(to.id, code, activeRules(from, code).map(copyRuleKeepingCondition));
        // Added only after the server has answered, so the length of this list is also the
        // position of the first code not saved.
        saved.push(code);
      }
      setResult(`Copied the rules of ${codes.join(', ')} to ${to.content.name}. ${savedRulesText(now, codes)}`);
    } catch (error) {
      const done = saved.length > 0 ? `Copied ${saved.join(', ')}` : 'Nothing was copied';
      // With the codes HB, RBC and WBC and a failure at RBC, one code is saved, so the message
      // says "Copied HB; RBC, WBC not saved." If reading the tests failed, all codes are left.
      const left = codes.slice(saved.length).join(', ');
      setProblem(`${done}; ${left} not saved. ${problemText(error, CATALOG_PROBLEMS)}`);
      onFailure(error);
    }
    // Also reached after a failure halfway: the parent must learn of the rules already saved. Null
    // here means that no save succeeded, so there is nothing new to pass on.
    if (!answered) return;
    setTarget(answered);
    onCopied(answered);
  }

  const columns: TableColumn<CopyStep>[] = [
    { key: 'code', header: 'Parameter', width: '10rem', cell: ({ code }) => <span className="font-mono">{code}</span> },
    { key: 'what', header: 'What happens', wrap: true, cell: step => target && stepText(step, source, target) },
  ];
  const copyWords = codes.length === 0 ? 'Copy rules' : `Copy rules of ${codes.length} parameter${codes.length === 1 ? '' : 's'}`;
  return (
    <Dialog open title={`Copy ${source.content.name} rules`} width="lg" busy={isCopying} onClose={onClose}>
      <div className="grid gap-4">
        <p>
          Parameters match by code. Only active rules are copied, and only where the unit is the same. Rules the other test
          already has are kept unless you replace them.
        </p>
        {/* These fields are disabled while copying, because all parameters must be copied to the same test. */}
        <fieldset disabled={isCopying} className="grid gap-4">
          <SelectField label="Copy to" value={chosen} options={choices(tests)} onChange={choose} />
          <CheckboxGroup
            legend="Rules already there"
            options={[{ value: 'replace', label: REPLACE }]}
            selected={replace ? ['replace'] : []}
            onChange={values => setReplace(values.length > 0)}
          />
        </fieldset>
        {chosen && !target && !problem && <Loading from="server" />}
        {target && (
          <DataTable
            label="What the copy does"
            columns={columns}
            rows={plan}
            rowKey={({ code }) => code}
            pageSize={0}
            fill={false}
            empty="This test has no number result to copy rules from."
          />
        )}
        {result && (
          <p role="status" className="font-semibold">
            {result}
          </p>
        )}
        {problem && <Notice tone="problem">{problem}</Notice>}
        <FormFoot>
          <Button
            size="sm"
            variant="primary"
            busy={isCopying}
            busyLabel="Copying…"
            disabled={codes.length === 0 || result !== null}
            onClick={() => target && run(() => copy(target))}
          >
            {copyWords}
          </Button>
          <Button size="sm" disabled={isCopying} onClick={onClose}>
            {result ? 'Close' : 'Cancel'}
          </Button>
        </FormFoot>
      </div>
    </Dialog>
  );
}

/**
 * The list is copied before sorting, because sort changes an array in place and this one belongs
 * to the caller.
 */
const choices = (tests: readonly CatalogTest[]) => [
  { value: '', label: 'Choose a test' },
  ...[...tests]
    .sort((a, b) => a.content.shortCode.localeCompare(b.content.shortCode))
    .map(({ id, content }) => ({ value: id, label: `${content.shortCode} · ${content.name}` })),
];
