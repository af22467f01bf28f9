// Form fields for a parameter, which is a value that a test measures, such as haemoglobin.
import type { Analyte } from '@orvane/contracts';
import { isPartOfName, sortExactNamesFirst } from '@orvane/domain';
import { CheckboxGroup, SearchField, SelectField, TextAreaField } from '@orvane/ui-kit';
import { useState } from 'react';

/** The maximum length of a note or another long text, in characters. */
export const LONG_TEXT = 2000;

/**
 * Accepts both kinds of line ending, trims each line and drops the blank ones, so " Yes \r\n\nNo"
 * becomes ["Yes", "No"]. Repeated lines stay in the list.
 */
const linesOf = (text: string): string[] =>
  text
    .split(/\r?\n/)
    .map(line => line.trim())
    .filter(Boolean);

/**
 * The order counts: the same entries in another order make a different list.
 */
const isSameList = (a: readonly string[], b: readonly string[]) =>
  a.length === b.length && a.every((entry, index) => entry === b[index]);

/** A field for a list of options, one on each line. Blank lines stay while the user types. */
export function OptionsField({ options, onChange }: { options: readonly string[]; onChange: (options: string[]) => void }) {
  // The raw text is kept because `linesOf` loses blank lines and outer spaces. After "Yes" and
  // Enter, the options are still ["Yes"], and showing those would delete the new line at once. The
  // raw text is shown only while its lines equal `options`; if the options change from outside,
  // they replace it.
  const [typed, setTyped] = useState(options.join('\n'));
  return (
    <TextAreaField
      label="Options (one on each line)"
      value={isSameList(linesOf(typed), options) ? typed : options.join('\n')}
      onChange={event => {
        setTyped(event.target.value);
        onChange(linesOf(event.target.value));
      }}
    />
  );
}

type NormalOptionsFieldProps = {
  options: readonly string[];
  /**
   * May hold entries that are no longer in `options`. Those aren't shown, and they are dropped at
   * the next tick or untick.
   */
  normal: readonly string[];
  /** The options that lost their tick because their text was changed or removed. */
  lost: readonly string[];
  onChange: (normal: string[]) => void;
};

export function NormalOptionsField({ options, normal, lost, onChange }: NormalOptionsFieldProps) {
  // While the user types, two options can be equal. They share one checkbox, because a tick is
  // stored as the option's text.
  const distinct = [...new Set(options)];
  // Filtering the options, rather than the ticked values, keeps the order of the options. With
  // options Low, Normal, High, ticking High and then Low gives ["Low", "High"].
  const ticked = distinct.filter(option => normal.includes(option));
  return (
    <div>
      <CheckboxGroup
        legend="Normal"
        options={distinct.map(option => ({ value: option, label: option }))}
        selected={ticked}
        onChange={values => onChange(distinct.filter(option => values.includes(option)))}
      />
      <p className="mt-1 text-small text-muted">
        {ticked.length === 0
          ? 'None ticked: results of this parameter are not marked.'
          : 'An answer not ticked is marked A (abnormal).'}
      </p>
      {lost.length > 0 && (
        <p role="status" className="mt-1 text-small text-warn">
          Changed or removed, so no longer ticked: {lost.join(', ')}
        </p>
      )}
    </div>
  );
}

type AnalyteFieldProps = {
  analytes: readonly Analyte[];
  code: string | null;
  onChange: (code: string | null) => void;
};

/**
 * Typing in the search field only narrows the list and never changes the chosen code. The entry
 * "None" has an empty value, which is passed on as null.
 */
export function AnalyteField({ analytes, code, onChange }: AnalyteFieldProps) {
  const [words, setWords] = useState('');
  const namesOf = ({ name, code, aliases }: Analyte) => [code, name, ...aliases];
  // The chosen analyte is left out because it has its own entry in the select, which stays there
  // whatever the search words are. Retired analytes can't be newly chosen.
  const offered = analytes.filter(analyte => !analyte.retired && analyte.code !== code && isPartOfName(words, namesOf(analyte)));
  const found = sortExactNamesFirst(offered, words, namesOf);
  const label = (analyte: Analyte) => `${analyte.name} (${analyte.retired ? 'retired' : analyte.code})`;
  // Looked up among all analytes, so a retired one that is already chosen still shows its name. If
  // the code is unknown, the code itself becomes the label.
  const current = analytes.find(analyte => analyte.code === code);
  return (
    <div className="grid gap-2">
      <SearchField
        label="Find an analyte"
        placeholder="Find an analyte"
        value={words}
        onChange={event => setWords(event.target.value)}
      />
      <SelectField
        label="Analyte"
        value={code ?? ''}
        options={[
          { value: '', label: 'None' },
          ...(code ? [{ value: code, label: current ? label(current) : code }] : []),
          ...found.map(analyte => ({ value: analyte.code, label: label(analyte) })),
        ]}
        onChange={value => onChange(value || null)}
      />
    </div>
  );
}
