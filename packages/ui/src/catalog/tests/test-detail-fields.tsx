/*
 * Renders the fields for a test's details and keeps no state of its own. What is typed comes in
 * through `values`, and an edit goes out through `set` as a patch with just the changed fields, so
 * the caller has to merge it. A `MasterValueNote` gets the path of its field, plus a function for
 * wording the value where the raw one wouldn't read well. The problem with the aliases is worked
 * out here from the typed text, while the short code's problem and the content problems come from
 * the caller.
 */
import type { CatalogTest, ContentProblem } from '@orvane/contracts';
import { Hint, Notice, Section, SelectField, TextAreaField, TextField } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { problemWords } from '../content-problems.ts';
import { turnaroundText } from '../turnaround.ts';
import { MasterValueNote } from './master-value-note.tsx';
import { LONG_TEXT } from './parameter-fields.tsx';
import { aliasProblemOf, type DepartmentChoice, departmentOptions, FASTING_OPTIONS, type TestForm } from './test-form.ts';
import { TurnaroundFields } from './turnaround-fields.tsx';

type TestDetailsProps = {
  /** The saved test, or null for a new one. */
  test: CatalogTest | null;
  values: TestForm;
  /**
   * Merges a patch into the form. A patch can hold more than one field: the turnaround sends hours
   * and minutes together, so neither is applied without the other.
   */
  set: (patch: Partial<TestForm>) => void;
  departments: readonly DepartmentChoice[];
  /**
   * The code that the select shows. It is separate from `values.departmentCode`, which decides
   * which retired department stays among the options.
   */
  departmentCode: string;
  /**
   * Shown under the short code. Null shows no notice.
   */
  shortCodeProblem: string | null;
  /** All problems found in the test's content. This form shows only those that aren't about a parameter. */
  problems: readonly ContentProblem[];
  /** Sections that only a new test has. */
  children: ReactNode;
};

/**
 * Needs a saved test, so the section leaves the hint out while `test` is null.
 */
const hintOf = ({ masterCatalogTestId, masterVersion }: CatalogTest) =>
  masterCatalogTestId === null
    ? 'The lab’s own test.'
    : `From the master catalog, version ${masterVersion}. Changes you make here stay in your lab.`;

/**
 * Null and a missing value count as the empty choice, so they read "Not stated". A value that
 * isn't among the options gives an empty text.
 */
const fastingWords = (value: unknown) => FASTING_OPTIONS.find(option => option.value === (value ?? ''))?.label ?? '';

/** The fields for a test's name, price and sample, and for how to prepare the patient. */
export function TestDetailFields(props: TestDetailsProps) {
  const { test, values, set, departments, departmentCode, shortCodeProblem, problems, children } = props;
  // Checked at each render, so the notice comes and goes while the user types. `buildTestRequest`
  // makes the same check and refuses to build a request.
  const aliasProblem = aliasProblemOf(values.aliases);
  // Called as a function, not used as a component. A component defined here would be a new type at
  // each render, so React would rebuild the input and the user would lose focus after each letter.
  // Only the name of a new test takes the focus by itself.
  const text = (field: 'name' | 'shortCode' | 'sampleType' | 'container', label: string, maxLength: number) => (
    <TextField
      label={label}
      maxLength={maxLength}
      value={values[field]}
      autoFocus={field === 'name' && test === null}
      onChange={event => set({ [field]: event.target.value })}
    />
  );
  // The text fields pass on exactly what was typed. Trimming and reading the price wait for
  // `buildTestRequest`. If names were trimmed here, the space in "Blood count" would vanish before
  // the second word could be typed.
  return (
    <>
      <Section title="Details" hint={test && <Hint label="where this test comes from">{hintOf(test)}</Hint>}>
        <div className="grid grid-cols-2 items-start gap-3">
          <div className="col-span-2">
            {text('name', 'Test name', 100)}
            <MasterValueNote path="name" />
          </div>
          <div>
            {text('shortCode', 'Short code', 30)}
            {shortCodeProblem && <Notice tone="problem">{shortCodeProblem}</Notice>}
            <MasterValueNote path="shortCode" />
          </div>
          <div>
            <SelectField
              label="Department"
              value={departmentCode}
              options={departmentOptions(departments, values.departmentCode)}
              onChange={code => set({ departmentCode: code })}
            />
            <MasterValueNote
              path="departmentCode"
              words={value => departments.find(({ code }) => code === value)?.name ?? String(value ?? '')}
            />
          </div>
          <div>
            {text('sampleType', 'Sample type', 100)}
            <MasterValueNote path="sampleType" />
          </div>
          <TextField
            label="Price (₹)"
            inputMode="decimal"
            value={values.price}
            onChange={event => set({ price: event.target.value })}
          />
          <div className="col-span-2">
            <TextAreaField
              label="Also called"
              aria-description={ALIAS_HINT}
              value={values.aliases}
              onChange={event => set({ aliases: event.target.value })}
            />
            <p className="mt-1 text-small text-muted">{ALIAS_HINT}</p>
            {aliasProblem && <Notice tone="problem">{problemWords(aliasProblem)}</Notice>}
            <MasterValueNote path="aliases" words={value => (Array.isArray(value) ? value.join(', ') : '')} />
          </div>
          <div>
            <SelectField
              label="Fasting"
              value={values.fasting}
              options={FASTING_OPTIONS}
              onChange={value => set({ fasting: FASTING_OPTIONS.find(option => option.value === value)?.value ?? '' })}
            />
            <MasterValueNote path="fasting" words={fastingWords} />
          </div>
          <div>
            {text('container', 'Container', 100)}
            <MasterValueNote path="container" />
          </div>
          <div className="col-span-2">
            <TextAreaField
              label="Preparation"
              maxLength={LONG_TEXT}
              value={values.preparation}
              onChange={event => set({ preparation: event.target.value })}
            />
            <MasterValueNote path="preparation" />
          </div>
          <div>
            <TurnaroundFields
              hours={values.turnaroundHours}
              minutes={values.turnaroundMins}
              onChange={({ hours, minutes }) => set({ turnaroundHours: hours, turnaroundMins: minutes })}
            />
            <MasterValueNote path="sloMinutes" words={value => turnaroundText(typeof value === 'number' ? value : null)} />
          </div>
        </div>
      </Section>
      {children}
      {problems.filter(isTestLevel).map(({ path, problem }) => (
        <Notice key={`${path} ${problem}`} tone="problem">
          {problemWords(problem)}
        </Notice>
      ))}
    </>
  );
}

/**
 * Declared below the component that uses it. That works because the component reads it while
 * rendering, after the whole module has run.
 */
const ALIAS_HINT = 'One name per line. The counter finds the test by any of them.';

/**
 * A path such as "param:HB.rules" is about a parameter and is left out here, while "aliases" or
 * "name" is shown.
 */
const isTestLevel = ({ path }: ContentProblem): boolean => !path.startsWith('param:');
