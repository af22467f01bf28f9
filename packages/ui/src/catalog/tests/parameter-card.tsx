/*
 * Draws the form for one parameter of a test, or a short notice if the parameter is hidden. The
 * values shown come from the `parameter` prop: an edit builds a complete new parameter and passes
 * it to `onChange`, and the caller has to pass it back in. Problems and the master catalog's
 * values find their field by a path that contains the parameter's code. The only state kept here
 * is the last edit of the options, which is needed to restore ticks.
 */
import { type Analyte, type CatalogParameter, type ContentProblem, RESULT_TYPES, type ResultType } from '@orvane/contracts';
import { Button, Notice, SelectField, TextAreaField, TextField } from '@orvane/ui-kit';
import { type ReactNode, useState } from 'react';
import { capitalLetterHandlers } from '../../records/capital-letter-handlers.ts';
import { joinWithDots } from '../../words/join-with-dots.ts';
import { problemWords } from '../content-problems.ts';
import { hasMarkingRule } from '../rules/coverage.ts';
import { Assumed } from '../rules/method-lines.tsx';
import { ConditionalNotes } from './conditional-notes.tsx';
import { MasterValueNote } from './master-value-note.tsx';
import { type MasterParameter, sourceShown } from './master-values.ts';
import { getNormalOptionsBeforeEditing, keepNormalOptions, type TypedOptions } from './normal-options.ts';
import { NumberField } from './number-field.tsx';
import { AnalyteField, LONG_TEXT, NormalOptionsField, OptionsField } from './parameter-fields.tsx';

/**
 * The `Record` type demands a label for each result type, so a type added to the contracts fails
 * to compile until it has one here.
 */
const TYPE_WORDS: Record<ResultType, string> = {
  number: 'Number',
  calculated: 'Calculated',
  choice: 'Choice',
  text: 'Text',
};
const TYPES = RESULT_TYPES.map(type => ({ value: type, label: TYPE_WORDS[type] }));

type ParameterCardProps = {
  parameter: CatalogParameter;
  /** The parameter's position in the test's list of parameters. */
  index: number;
  /**
   * If true, the code is read-only and the parameter can only be hidden, not removed.
   */
  isFromMaster: boolean;
  /** The problems of this parameter only. */
  problems: readonly ContentProblem[];
  /**
   * Used only to show the literature cited for a value. If it is undefined, no source is shown.
   */
  masterParameter: MasterParameter | undefined;
  /** The analytes (substances that tests measure) to choose from. Undefined if they couldn't be loaded. */
  analytes?: readonly Analyte[] | undefined;
  /** Shows the parameter's reference rules, which define its normal ranges. They are saved separately from this form. */
  rules: ReactNode;
  /** Moves the parameter up on the report. `onUp` is undefined for the first parameter, and `onDown` for the last one. */
  onUp?: (() => void) | undefined;
  onDown?: (() => void) | undefined;
  /**
   * Gets the complete parameter with the edit applied, not just the changed fields.
   */
  onChange: (parameter: CatalogParameter) => void;
  onRemove: () => void;
  onClose: () => void;
};

const parameterTitle = ({ code, name }: CatalogParameter): string => joinWithDots(code, name) || 'New parameter';

/** The form for one parameter. Its changes are saved only together with the whole test. */
export function ParameterCard(props: ParameterCardProps) {
  const { parameter, index, isFromMaster, onUp, onDown, onChange, onRemove, onClose } = props;
  const { code } = parameter;
  // Hiding a parameter unmounts `ParameterFields`, so the remembered options edit is lost. When
  // the parameter is shown again, its current normal options are the starting point.
  if (parameter.hidden) return <HiddenParameter {...props} />;
  const named = code || 'parameter';
  return (
    <section aria-label={parameterTitle(parameter)} className="grid gap-4">
      <div className="flex flex-wrap items-center gap-2">
        <h3 className="min-w-0 flex-1 text-lead font-semibold wrap-anywhere">{parameterTitle(parameter)}</h3>
        <Button size="xs" aria-label={`Move ${named} up`} title={`Move ${named} up`} disabled={!onUp} onClick={onUp}>
          ↑
        </Button>
        <Button size="xs" aria-label={`Move ${named} down`} title={`Move ${named} down`} disabled={!onDown} onClick={onDown}>
          ↓
        </Button>
        {isFromMaster ? (
          <Button size="xs" onClick={() => onChange({ ...parameter, hidden: true })}>
            Hide {code}
          </Button>
        ) : (
          <Button size="xs" variant="danger" aria-label={`Remove parameter ${code || index + 1}`} onClick={onRemove}>
            Remove
          </Button>
        )}
        <Button size="xs" onClick={onClose}>
          Close
        </Button>
      </div>
      <ParameterFields {...props} />
    </section>
  );
}

/**
 * Only `hidden` changes when the parameter is shown again, so the lab's other values come back as
 * they were.
 */
function HiddenParameter({ parameter, onChange, onClose }: ParameterCardProps) {
  return (
    <section aria-label={parameterTitle(parameter)} className="grid justify-items-start gap-2">
      <h3 className="text-lead font-semibold wrap-anywhere">{parameter.name || parameter.code}</h3>
      <p className="font-semibold text-warn">Hidden — not reported</p>
      <p className="text-small text-muted">Changed from the master: reported</p>
      <div className="flex gap-2">
        <Button size="sm" onClick={() => onChange({ ...parameter, hidden: false })}>
          Show {parameter.code}
        </Button>
        <Button size="sm" onClick={onClose}>
          Close
        </Button>
      </div>
    </section>
  );
}

/**
 * For each value, the flag that says it was assumed. The field's `onChange` must clear the flag in
 * the same patch as the value, or the mark would stay beside a value that the user has typed.
 */
const ASSUMED = { unit: 'unitAssumed', method: 'methodAssumed', referenceText: 'referenceTextAssumed' } as const;

function ParameterFields(props: ParameterCardProps) {
  const { parameter, isFromMaster, problems, masterParameter, analytes, rules, onChange } = props;
  const { code, resultType, options, normalOptions = [], conditionalNotes } = parameter;
  // Each call starts from the parameter of the current render. Two calls in one handler would
  // therefore lose the first change, so fields that change together must go into one patch.
  const set = (patch: Partial<CatalogParameter>) => onChange({ ...parameter, ...patch });
  // The last edit of the options list. Null before the first edit, and again after the user has
  // ticked normal options by hand.
  const [typedOptions, setTypedOptions] = useState<TypedOptions | null>(null);
  // The options to tick again if their text returns. Suppose "Negative" is normal and its last
  // letter is deleted: `normalOptions` becomes empty, but `ticked` still holds "Negative", so
  // retyping the letter restores the tick.
  const ticked = getNormalOptionsBeforeEditing(parameter, typedOptions);
  const hasOptions = resultType === 'choice';
  // Must have the same form as the keys in `masterValuesOf`, such as `param:HB.unit`. It follows
  // the code as it is typed.
  const path = (field: string) => `param:${code}.${field}`;

  // The paths whose problems are shown at their own field. Problems with any other path are listed
  // at the end of the form. The conditions must match those under which the fields are drawn
  // below: if the analytes couldn't be loaded, for example, a problem with `analyteCode` moves to
  // the end instead of disappearing. A path that is missing here although its field shows problems
  // would show them twice.
  const beside = [
    'code',
    'name',
    ...(analytes ? ['analyteCode'] : []),
    ...(hasOptions ? ['options'] : []),
    ...(hasOptions && options.length > 0 ? ['normalOptions'] : []),
    ...(resultType === 'calculated' ? ['formula'] : []),
  ].map(path);
  const problemsAt = (field: string) => <Problems problems={problems.filter(problem => problem.path === path(field))} />;
  const under = (field: string) => (
    <>
      <MasterValueNote path={path(field)} />
      {problemsAt(field)}
    </>
  );
  // The source disappears as soon as the lab's value differs from the master's, because the
  // literature doesn't support the new value. It returns if the master's value is typed again.
  const sourceOf = (field: 'unit' | 'method' | 'referenceText' | 'rules') => {
    const source = sourceShown(field, parameter, masterParameter);
    return source && <p className="mt-1 text-small text-muted">Source: {source}</p>;
  };
  // Shows no problems, unlike `under`. Those of the unit, the method and the reference text appear
  // at the end of the form, so adding `problemsAt` here also means adding the paths to `beside`.
  const besideValue = (field: keyof typeof ASSUMED) => (
    <>
      {parameter[ASSUMED[field]] && <Assumed />}
      {sourceOf(field)}
      <MasterValueNote path={path(field)} />
    </>
  );

  return (
    <>
      <div className="grid grid-cols-2 items-start gap-3">
        <div>
          <TextField
            label="Code"
            // A new parameter has neither code nor name yet, and its form opens with the focus in this field.
            autoFocus={code === '' && parameter.name === ''}
            maxLength={16}
            readOnly={isFromMaster}
            value={code}
            {...capitalLetterHandlers(typed => set({ code: typed }))}
          />
          {problemsAt('code')}
        </div>
        <div>
          <TextField label="Name" maxLength={100} value={parameter.name} onChange={event => set({ name: event.target.value })} />
          {under('name')}
        </div>
        {analytes && (
          <div className="col-span-2">
            <AnalyteField
              analytes={analytes}
              code={parameter.analyteCode ?? null}
              onChange={analyteCode => set({ analyteCode })}
            />
            {under('analyteCode')}
          </div>
        )}
        <div className="col-span-2">
          <SelectField
            label="Result type"
            value={resultType}
            options={TYPES}
            onChange={type => {
              // Formula and options belong to particular result types, so they are emptied with
              // the change and don't stay behind unseen. Going from choice to text and back
              // therefore leaves an empty list. Selecting the current type again must not erase
              // anything.
              if (type !== resultType) set({ resultType: type, formula: null, options: [], normalOptions: [] });
            }}
          />
          <MasterValueNote path={path('resultType')} />
        </div>
        {hasOptions && (
          <div className="col-span-2">
            <OptionsField
              options={options}
              onChange={lines => {
                // Compares the new lines with `ticked` and not with the current normal options,
                // from which an option drops out at the first changed letter.
                const typed = keepNormalOptions(lines, ticked);
                // The same lists must go into the state and into the parameter.
                // `getNormalOptionsBeforeEditing` compares the two on the next render, and if they
                // differ, it forgets the earlier ticks.
                setTypedOptions(typed);
                set({ options: typed.options, normalOptions: typed.normalOptions });
              }}
            />
            {under('options')}
          </div>
        )}
        {hasOptions && options.length > 0 && (
          <div className="col-span-2">
            <NormalOptionsField
              options={options}
              normal={normalOptions}
              lost={ticked.filter(option => !options.includes(option))}
              onChange={normal => {
                // A choice made by hand replaces the remembered ticks. Without this reset, a later
                // edit of the options could be matched with ticks from before that choice.
                setTypedOptions(null);
                set({ normalOptions: normal });
              }}
            />
            {under('normalOptions')}
          </div>
        )}
        {resultType === 'calculated' && (
          <div className="col-span-2">
            <TextField
              label="Formula"
              maxLength={1000}
              value={parameter.formula ?? ''}
              onChange={event => set({ formula: event.target.value || null })}
            />
            {under('formula')}
          </div>
        )}
        <div>
          <TextField
            label="Unit"
            maxLength={50}
            value={parameter.unit}
            onChange={event => set({ unit: event.target.value, unitAssumed: false })}
          />
          {besideValue('unit')}
        </div>
        <div>
          <TextField
            label="Method"
            maxLength={100}
            value={parameter.method}
            onChange={event => set({ method: event.target.value, methodAssumed: false })}
          />
          {besideValue('method')}
        </div>
        <div>
          <NumberField label="Decimals" isWhole value={parameter.decimals} onChange={decimals => set({ decimals })} />
          <MasterValueNote path={path('decimals')} />
        </div>
        <div className="col-span-2">
          <TextAreaField
            label="Reference text"
            maxLength={LONG_TEXT}
            value={parameter.referenceText}
            onChange={event => set({ referenceText: event.target.value, referenceTextAssumed: false })}
          />
          {besideValue('referenceText')}
        </div>
        <div className="col-span-2">
          <TextAreaField
            label="Fixed note"
            maxLength={LONG_TEXT}
            value={parameter.fixedNote}
            onChange={event => set({ fixedNote: event.target.value })}
          />
          <MasterValueNote path={path('fixedNote')} />
        </div>
      </div>
      <CardPart title="Rules by sex and age">
        <MasterValueNote path={path('rules')} />
        {sourceOf('rules')}
        {parameter.referenceText.trim() === '' && hasMarkingRule(parameter) && (
          <p className="text-small font-semibold text-warn">
            These ranges will not print. To print them, type them in Reference text.
          </p>
        )}
        {rules}
      </CardPart>
      <CardPart title="Notes that show for certain results">
        <MasterValueNote path={path('conditionalNotes')} />
        <ConditionalNotes notes={conditionalNotes} onChange={notes => set({ conditionalNotes: notes })} />
      </CardPart>
      <Problems problems={problems.filter(problem => !beside.includes(problem.path))} />
    </>
  );
}

function CardPart({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title} className="grid gap-2 border-t pt-3">
      <h4 className="font-semibold">{title}</h4>
      {children}
    </section>
  );
}

/**
 * Draws nothing for an empty list. The key joins path and problem, because one field can have
 * several problems.
 */
function Problems({ problems }: { problems: readonly ContentProblem[] }) {
  return problems.map(({ path, problem }) => (
    <Notice key={`${path} ${problem}`} tone="problem">
      {problemWords(problem)}
    </Notice>
  ));
}
