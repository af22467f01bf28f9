/*
 * Lists one parameter's reference rules with their state, points out gaps, overlaps and unchecked
 * limits, and opens the dialog that edits them. The table and the notes are derived from the
 * parameter passed in, so saved rules appear there once the parent passes the updated one. Local
 * state covers only whether the dialog is open and the message of the last save or failure. The
 * dialog reports back through callbacks, which set the message and close it, and after a save also
 * hand the updated test to the parent.
 */
import type { CatalogParameter, CatalogTest, LabRule } from '@orvane/contracts';
import { isActiveButAssumed, isInForce } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { ActionMessageArea, Button, DataTable, Notice, Pill, type TableColumn } from '@orvane/ui-kit';
import { useState } from 'react';
import { useDoneMessage } from '../../reading/use-done-message.ts';
import { problemText } from '../../records/office-problems.ts';
import { dateText } from '../../words/date-texts.ts';
import { ruleText } from '../tests/master-values.ts';
import { activeCoverage, conditionalRuleNote, coverageLines, savedRulesText } from './coverage.ts';
import { RULES_PROBLEMS, RulesDialog } from './rules-dialog.tsx';

export type RulesRights = {
  /** Whether the user may edit reference rules. */
  canEdit: boolean;
  /** Whether the server can save changes now. */
  canChange: boolean;
  /**
   * Whether the dialog offers a field for the condition of a rule. If not, a condition is shown as
   * a note there and sent back as it was loaded.
   */
  ruleConditions: boolean;
};

type ParameterRulesProps = RulesRights & {
  test: CatalogTest;
  /** The parameter as the server has it, without unsaved changes. */
  parameter: CatalogParameter;
  api: Pick<Bridge, 'saveRules' | 'getCatalogTest'>;
  /** Called after a save, with the updated test and the code of the parameter whose rules were changed. */
  onSaved: (test: CatalogTest, code: string) => void;
  onFailure: (error: unknown) => void;
};

/**
 * The state as plain text, for the column whose cell draws pills: an unverified, assumed rule
 * gives "Suggestion, Assumed".
 */
const stateText = ({ verified, assumed }: LabRule) => `${verified ? 'Active' : 'Suggestion'}${assumed ? ', Assumed' : ''}`;
const sinceText = ({ verifiedAt }: LabRule) => (verifiedAt ? dateText(verifiedAt) : '—');

export const ruleColumns = (): TableColumn<LabRule>[] => [
  {
    key: 'rule',
    header: 'Rule',
    wrap: true,
    cell: rule => (
      <>
        {ruleText(rule)}
        {rule.condition && <span className="block text-small text-muted">{conditionalRuleNote(rule.condition)}</span>}
      </>
    ),
    text: ruleText,
    sortValue: ruleText,
  },
  {
    key: 'state',
    header: 'State',
    width: '9rem',
    cell: ({ verified, assumed }) => (
      <span className="flex flex-wrap gap-1">
        <Pill tone={verified ? 'ok' : 'neutral'}>{verified ? 'Active' : 'Suggestion'}</Pill>
        {assumed && <Pill tone="soon">Assumed</Pill>}
      </span>
    ),
    text: stateText,
    // Gives active rules 0 and suggestions 1, so an ascending sort puts the active ones first.
    // Assumed has no influence on the order.
    sortValue: ({ verified }) => (verified ? 0 : 1),
  },
  {
    key: 'since',
    header: 'Active since',
    width: '8rem',
    priority: 2,
    cell: sinceText,
    text: sinceText,
    // Sorts by the stored value and not by the formatted date, whose wording need not follow the
    // order of time.
    sortValue: ({ verifiedAt }) => verifiedAt,
  },
];

/**
 * Shows a parameter's reference rules, which say what results are normal. Also lists the sexes and ages that have no rule, or
 * more than one.
 */
export function ParameterRules({ test, parameter, api, canEdit, canChange, ruleConditions, ...tell }: ParameterRulesProps) {
  const { code, rules } = parameter;
  // The dialog is mounted only while this is true. It fills its rows once, when mounted, so each
  // opening starts from the parameter as it is then.
  const [isEditing, setEditing] = useState(false);
  const [saved, setSaved] = useDoneMessage();
  const [problem, setProblem] = useState<string | null>(null);
  const active = rules.filter(isInForce);
  // Gaps and overlaps are found among the active rules only. The full list is passed along to find
  // the rules of an overlap by id and put them into words.
  const lines = coverageLines(activeCoverage(parameter), rules);
  return (
    <div className="flex flex-col gap-2">
      <ActionMessageArea>
        {saved && (
          <p role="status" className="text-small font-semibold">
            {saved}
          </p>
        )}
        {problem && <Notice tone="problem">{problem}</Notice>}
      </ActionMessageArea>
      {rules.length > 0 && active.length === 0 && (
        <p className="text-small text-muted">No active rules: results are not flagged until the rules are saved.</p>
      )}
      {rules.some(isActiveButAssumed) && (
        <Notice tone="problem">
          Rules marked Assumed may still be for the old unit, but they flag results. Check their limits, then save them.
        </Notice>
      )}
      <DataTable
        label={`${code} rules`}
        columns={ruleColumns()}
        rows={[...active, ...rules.filter(rule => !isInForce(rule))]}
        rowKey={({ id }) => id}
        rowLabel={ruleText}
        pageSize={0}
        fill={false}
        empty="No rules: results are not flagged high or low."
      />
      {lines.length > 0 && (
        <ul aria-label={`${code} rule checks`} className="grid gap-1 text-small">
          {lines.map(({ kind, words }) => (
            <li key={words}>
              <Pill tone="soon">{kind}</Pill> {words}
            </li>
          ))}
        </ul>
      )}
      {canEdit && (
        <Button
          size="sm"
          className="self-start"
          aria-label={`Edit ${code} rules`}
          disabled={!canChange}
          onClick={() => {
            // Removes the error of an earlier attempt, which would otherwise stay on the page
            // behind the newly opened dialog.
            setProblem(null);
            setEditing(true);
          }}
        >
          Edit rules
        </Button>
      )}
      {isEditing && (
        <RulesDialog
          test={test}
          parameter={parameter}
          api={api}
          ruleConditions={ruleConditions}
          onClose={() => setEditing(false)}
          onGone={error => {
            // Uses the dialog's own problem texts, so an error reads the same here as it would
            // have in the dialog.
            setProblem(problemText(error, RULES_PROBLEMS));
            setEditing(false);
          }}
          onFailure={tell.onFailure}
          onSaved={answered => {
            // The reference text is taken from the server's answer, because the test in the props
            // is still the one from before the save.
            setSaved(`${code} rules saved for ${test.content.name}. ${savedRulesText(answered, [code])}`);
            setEditing(false);
            tell.onSaved(answered, code);
          }}
        />
      )}
    </div>
  );
}
