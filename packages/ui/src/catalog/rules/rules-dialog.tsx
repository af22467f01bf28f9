/*
 * Edits a parameter's reference rules as rows of text and saves them as one set. Each render
 * passes the rows through check, which gives the rules to send and the mistakes by row number; the
 * mistakes stay hidden until the first press on save. A save first reads the test again and
 * compares it with the version the user has seen and with the rules last sent. If neither matches,
 * the server's rules are shown and another press is needed. The table's components keep no state
 * of their own and send their changes up by row key.
 */
import type { CatalogParameter, CatalogTest } from '@orvane/contracts';
import { type AgeUnit, agesText, isActiveButAssumed, isSameUnit, ruleCoverage, sameRules } from '@orvane/domain';
import type { Bridge } from '@orvane/requests';
import { Button, Dialog, FormFoot, Notice, Pill, SelectField, Table, Td, TextField, Th } from '@orvane/ui-kit';
import { Fragment, useRef, useState } from 'react';
import { useFocusKeepingProps } from '../../keys/use-focus-keeping-props.ts';
import { useChange } from '../../records/use-change.ts';
import { codeOf, type RefusalWords } from '../../words/refusal.ts';
import { CATALOG_PROBLEMS } from '../catalog-problems.ts';
import { ruleText } from '../tests/master-values.ts';
import { conditionalRuleNote, FROM_NOW_ON, sexesText } from './coverage.ts';
import { MethodLines } from './method-lines.tsx';
import { blankRow, check, type RuleRow, rowOf, withoutTemporaryIds } from './rule-rows.ts';

/**
 * The entries after the spread replace those for the same codes in CATALOG_PROBLEMS.
 * ParameterRules uses these texts too, for errors that close the dialog.
 */
export const RULES_PROBLEMS: RefusalWords = {
  ...CATALOG_PROBLEMS,
  RULES_OVERLAP: 'Two rules cover the same sex and age. Change one of them so each patient fits only one.',
  INVALID_CONTENT: 'The server refused these rules. Check the ages and limits, then save again.',
};

/**
 * The value "any" exists only in the form: check turns it into a null sex, which stands for a rule
 * without a sex.
 */
const SEXES: { value: RuleRow['sex']; label: string }[] = [
  { value: 'any', label: 'Any' },
  { value: 'male', label: 'Male' },
  { value: 'female', label: 'Female' },
  { value: 'other', label: 'Other' },
];
const UNITS = (['years', 'months', 'days'] satisfies AgeUnit[]).map(unit => ({ value: unit, label: unit }));

const CONDITION_MAX = 100;

type RulesDialogProps = {
  test: CatalogTest;
  /** The parameter as the server has it, without unsaved changes. */
  parameter: CatalogParameter;
  api: Pick<Bridge, 'saveRules' | 'getCatalogTest'>;
  /**
   * False if omitted. The conditions then can't be edited, and each rule keeps the one it was
   * loaded with.
   */
  ruleConditions?: boolean;
  onSaved: (test: CatalogTest) => void;
  onClose: () => void;
  /** Called if the test or the parameter no longer exists. The dialog then closes, so the error must be shown elsewhere. */
  onGone: (error: unknown) => void;
  onFailure: (error: unknown) => void;
};

/**
 * The dialog for a parameter's reference rules, which say what results are normal. A save replaces all rules of the parameter,
 * but existing invoices keep the old ones.
 */
export function RulesDialog(props: RulesDialogProps) {
  const { test, parameter, api, ruleConditions = false, onSaved, onClose, onGone, onFailure } = props;
  // Filled once, on mounting. A later change of the parameter doesn't overwrite what the user has
  // typed.
  const [rows, setRows] = useState(() => parameter.rules.map(rowOf));
  // Never set back to false: after the first press, messages appear and vanish while the user
  // types, because the rows are checked on each render.
  const [isPressed, setPressed] = useState(false);
  // The server's version that the user has seen. It is what a save compares with, and what the
  // unit, method and overtaken notice are shown from.
  const [held, setHeld] = useState(parameter);
  // The rules that were last sent. If the server saved them but its response was lost, they must not be mistaken for someone
  // else's changes.
  const sent = useRef<typeof rules>(null);
  const [isOvertaken, setOvertaken] = useState(false);
  const { run, busy, problem, setProblem } = useChange(onFailure, RULES_PROBLEMS);
  // Here new rows still have temporary ids such as "new-7", so that the overlap check can tell
  // them apart. The ids are removed just before sending.
  const { rules, problems } = check(rows, ruleConditions);
  const kept = useFocusKeepingProps(rows.length, 'select, button:enabled');
  // Chooses the wording of the hint below: assumed rules that are already active may date from an
  // old unit, while assumed suggestions may just come from another unit or method.
  const mayBeForOldUnit = held.rules.some(isActiveButAssumed);

  // Changes only the row with this key. As assumed comes last, any edit clears the mark: typing
  // 4.5 over a low limit of 4 makes that row count as the user's own.
  const change = (key: number, patch: Partial<RuleRow>) =>
    setRows(now => now.map(row => (row.key === key ? { ...row, ...patch, assumed: false } : row)));

  async function save() {
    // Hides the notice of an earlier press, so it shows again only if this attempt finds yet
    // another change.
    setOvertaken(false);
    // Without this check, a save would overwrite someone else's changes. If the unit has changed, the typed limits may not fit
    // it.
    const now = (await readAgain()) ?? held;
    // Accepts the server's rules if they equal those the user saw or those last sent. For example,
    // A was seen and B was sent, but the answer got lost: finding B on the next press is no
    // conflict. Before the first sending, sent is null and is skipped.
    const isKnown = [held.rules, sent.current].some(known => known && sameRules(now.rules, known));
    if (!isSameUnit(now.unit, held.unit) || !isKnown) {
      // Makes the server's version the new base while the typed rows stay. If nothing changes in
      // between, the next press finds a match and replaces those rules.
      setHeld(now);
      return setOvertaken(true);
    }
    // Must be set before the call. If the answer is lost, the call throws, and nothing after it
    // would run.
    sent.current = rules;
    // The ids are matched by position, which works only because press() stops at any mistake, so
    // check has left out no row. Rows with the ids "r1" and "" are sent with exactly these ids,
    // not with "new-7" for the second.
    onSaved(await api.saveRules(test.id, parameter.code, withoutTemporaryIds(rules, rows)));
  }

  // Gives undefined if the test no longer has this parameter. The save then falls back to the held
  // version and goes ahead, which leaves the decision to the server.
  async function readAgain() {
    const { content } = await api.getCatalogTest(test.id);
    return content.parameters.find(({ code }) => code === parameter.code);
  }

  function press() {
    setPressed(true);
    setProblem(null);
    // Overlaps are among these problems too. The messages are already visible, because setPressed
    // came first.
    if (problems.size > 0) return;
    run(async () => {
      try {
        await save();
      } catch (error) {
        // The error is also thrown on, so that run sees this failure like any other.
        if (codeOf(error) === 'NOT_FOUND') onGone(error);
        throw error;
      }
    });
  }

  return (
    <Dialog open title={`${parameter.code} · ${parameter.name} rules`} width="lg" busy={busy} onClose={onClose}>
      <div {...kept} className="grid gap-3">
        <div>
          <p className="font-semibold">{test.content.name}</p>
          <MethodLines parameter={held} />
        </div>
        {rows.length === 0 ? (
          <p className="text-muted">No rules: no result of this parameter is flagged high or low.</p>
        ) : (
          <RulesTable
            rows={rows}
            ruleConditions={ruleConditions}
            problems={isPressed ? problems : null}
            onChange={change}
            onRemove={key => setRows(now => now.filter(row => row.key !== key))}
          />
        )}
        {problems.size === 0 && <NotCovered gaps={ruleCoverage(rules).gaps} />}
        <Button size="sm" className="justify-self-start" onClick={() => setRows(now => [...now, blankRow()])}>
          Add a rule
        </Button>
        <p className="text-small text-muted">
          {rows.some(({ assumed }) => assumed)
            ? `Rules marked Assumed ${mayBeForOldUnit ? 'may still be for the old unit' : 'may be for another unit or method'}. Saving says you have checked them against your own method. Every rule saved ${EACH_FLAGS}`
            : `Every rule saved ${EACH_FLAGS} Blank ages mean from birth, or with no upper limit.`}
        </p>
        {isOvertaken && (
          <Notice tone="problem">
            Someone else changed these rules, so yours are not saved yet. The unit now: {held.unit || 'none'}. The rules now:{' '}
            {held.rules.map(ruleText).join('; ') || 'none'}. Save again to replace theirs with yours.
          </Notice>
        )}
        {problem && <Notice tone="problem">{problem}</Notice>}
        <FormFoot>
          <Button size="sm" variant="primary" busy={busy} onClick={press}>
            Save rules
          </Button>
          <Button size="sm" disabled={busy} onClick={onClose}>
            Cancel
          </Button>
        </FormFoot>
      </div>
    </Dialog>
  );
}

/**
 * Fits the shared sentence end to a singular subject: "Every rule saved flags results from now
 * on." Only the first "flag" is replaced.
 */
const EACH_FLAGS = FROM_NOW_ON.replace('flag', 'flags');

/**
 * Judges the typed rules as if they were saved, hence "would", unlike the list in ParameterRules,
 * which covers the active ones. It is shown only when no row has a mistake, because check leaves
 * out rows it can't read.
 */
function NotCovered({ gaps }: { gaps: ReturnType<typeof ruleCoverage>['gaps'] }) {
  if (gaps.length === 0) return null;
  return (
    <ul aria-label="Not covered" className="grid gap-1 text-small">
      {gaps.map(({ sexes, from, to }) => {
        const words = `${sexesText(sexes)} ${agesText(from, to)} would match no rule.`;
        return (
          <li key={words}>
            <Pill tone="soon">Gap</Pill> {words}
          </li>
        );
      })}
    </ul>
  );
}

type RulesTableProps = {
  rows: readonly RuleRow[];
  ruleConditions: boolean;
  /** The error messages by row number, or null before the first attempt to save. */
  problems: ReadonlyMap<number, string> | null;
  /**
   * Takes the row's key and not its number, because numbers shift when a row above is removed.
   */
  onChange: (key: number, patch: Partial<RuleRow>) => void;
  onRemove: (key: number) => void;
};

function RulesTable({ rows, ruleConditions, problems, onChange, onRemove }: RulesTableProps) {
  return (
    // With the column "Condition", each row has nine cells. Less padding leaves room to show the units in full.
    <Table className={ruleConditions ? '[&_td]:px-1 [&_th]:px-1' : undefined}>
      <thead>
        <tr className="text-start">
          <Th className="text-start">Sex</Th>
          <Th colSpan={2} className="text-start">
            Age from
          </Th>
          <Th colSpan={2} className="text-start">
            Age to
          </Th>
          <Th className="text-start">Low</Th>
          <Th className="text-start">High</Th>
          {ruleConditions && <Th className="text-start">Condition</Th>}
          <Th>
            <span className="sr-only">Remove</span>
          </Th>
        </tr>
      </thead>
      <tbody>
        {rows.map((row, index) => {
          // Counts from 1 like the keys of the problems map, so the row at index 0 looks up
          // problem 1.
          const number = index + 1;
          const set = (patch: Partial<RuleRow>) => onChange(row.key, patch);
          // Each rule takes two table rows, the fields and the notes, so the key sits on the
          // fragment around them. The notes span the whole width: one cell for sex, four for ages,
          // two for limits, one for Remove, and one more for the condition if shown.
          return (
            <Fragment key={row.key}>
              <RuleFields row={row} number={number} ruleConditions={ruleConditions} set={set} onRemove={onRemove} />
              <tr>
                <td colSpan={ruleConditions ? 9 : 8} className="px-2 pb-2 text-small">
                  <RowNotes row={row} number={number} ruleConditions={ruleConditions} problem={problems?.get(number)} />
                </td>
              </tr>
            </Fragment>
          );
        })}
      </tbody>
    </Table>
  );
}

type RuleFieldsProps = {
  row: RuleRow;
  number: number;
  ruleConditions: boolean;
  set: (patch: Partial<RuleRow>) => void;
  onRemove: (key: number) => void;
};

function RuleFields({ row, number, ruleConditions, set, onRemove }: RuleFieldsProps) {
  // Part of each hidden label, so that a screen reader can tell the same field of different rules
  // apart.
  const name = `Rule ${number}`;
  // A placeholder marks the age boxes, which ask for a keypad for whole numbers; limits get one
  // with a decimal sign. Only the limit boxes shrink to make room for the condition. The value
  // stays text, so half-typed input such as "4." isn't altered.
  const box = (field: 'from' | 'to' | 'low' | 'high', words: string, placeholder?: string) => (
    <Td>
      <TextField
        label={`${name} ${words}`}
        labelStyle="hidden"
        inputMode={placeholder ? 'numeric' : 'decimal'}
        placeholder={placeholder}
        className={placeholder || !ruleConditions ? 'w-20' : 'w-17'}
        value={row[field]}
        onChange={event => set({ [field]: event.target.value })}
      />
    </Td>
  );
  const unit = (field: 'fromUnit' | 'toUnit', words: string) => (
    <Td className="pl-0!">
      <SelectField
        label={`${name} ${words} unit`}
        labelStyle="hidden"
        size="sm"
        className="min-w-23"
        value={row[field]}
        options={UNITS}
        onChange={unit => set({ [field]: unit })}
      />
    </Td>
  );
  return (
    <tr>
      <Td>
        <SelectField
          label={`${name} sex`}
          labelStyle="hidden"
          size="sm"
          className="min-w-23"
          value={row.sex}
          options={SEXES}
          onChange={sex => set({ sex })}
        />
      </Td>
      {box('from', 'age from', 'birth')}
      {unit('fromUnit', 'age from')}
      {box('to', 'age to', 'no limit')}
      {unit('toUnit', 'age to')}
      {box('low', 'low')}
      {box('high', 'high')}
      {ruleConditions && (
        <Td>
          <TextField
            label={`${name} condition`}
            labelStyle="hidden"
            maxLength={CONDITION_MAX}
            placeholder="none"
            value={row.condition}
            onChange={event => set({ condition: event.target.value })}
          />
        </Td>
      )}
      <Td end>
        <Button size="xs" variant="danger" aria-label={`Remove rule ${number}`} onClick={() => onRemove(row.key)}>
          Remove
        </Button>
      </Td>
    </tr>
  );
}

/**
 * The problem is undefined both for a row without a mistake and for any row before the first press
 * on save.
 */
type RowNotesProps = { row: RuleRow; number: number; ruleConditions: boolean; problem: string | undefined };

function RowNotes({ row, number, ruleConditions, problem }: RowNotesProps) {
  // If the user can't edit the rule's condition, it is shown as a note. Without the note, the limits would seem to apply to
  // everyone.
  const condition = ruleConditions ? null : conditionalRuleNote(row.stored);
  return (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
      {condition && <span className="text-muted">{condition}</span>}
      {row.assumed && <Pill tone="soon">Assumed</Pill>}
      {problem !== undefined && (
        <Notice tone="problem">
          Rule {number}: {problem}
        </Notice>
      )}
    </div>
  );
}
