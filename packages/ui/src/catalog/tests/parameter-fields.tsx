// The fields of a parameter that hold more than one text.
import type { Analyte, CatalogParameter, NoteCondition } from '@orvane/contracts';
import { Button, CheckboxGroup, Notice, SearchField, SelectField, TextAreaField } from '@orvane/ui-kit';
import { useState } from 'react';
import { NumberField } from './number-field.tsx';

/** The most characters of a note or another text of several lines. */
export const LONG_TEXT = 2000;

const linesOf = (text: string): string[] =>
  text
    .split(/\r?\n/)
    .map(line => line.trim())
    .filter(Boolean);

const isSameList = (a: readonly string[], b: readonly string[]) =>
  a.length === b.length && a.every((entry, index) => entry === b[index]);

/** Keeps blank lines as they are typed, and follows options that change from outside. */
export function OptionsField({ options, onChange }: { options: readonly string[]; onChange: (options: string[]) => void }) {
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
  normal: readonly string[];
  onChange: (normal: string[]) => void;
};

export function NormalOptionsField({ options, normal, onChange }: NormalOptionsFieldProps) {
  const distinct = [...new Set(options)];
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
    </div>
  );
}

type AnalyteFieldProps = {
  analytes: readonly Analyte[];
  code: string | null;
  onChange: (code: string | null) => void;
};

export function AnalyteField({ analytes, code, onChange }: AnalyteFieldProps) {
  const [words, setWords] = useState('');
  const sought = words.trim().toLowerCase();
  const isFound = ({ name, code, aliases }: Analyte) =>
    [name, code, ...aliases].some(text => text.toLowerCase().includes(sought));
  const found = analytes.filter(analyte => !analyte.retired && analyte.code !== code && isFound(analyte));
  const label = (analyte: Analyte) => `${analyte.name} (${analyte.retired ? 'retired' : analyte.code})`;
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

type Note = CatalogParameter['conditionalNotes'][number];
type Operator = NoteCondition['op'];

const OPERATORS: readonly { value: Operator; label: string }[] = [
  { value: '>', label: 'above' },
  { value: '>=', label: 'at or above' },
  { value: '<', label: 'below' },
  { value: '<=', label: 'at or below' },
  { value: 'between', label: 'between' },
];

function withOperator(condition: NoteCondition, op: Operator): NoteCondition {
  if (op === condition.op) return condition;
  if (op === 'between') {
    const value = condition.op === 'between' ? condition.low : condition.value;
    return { op, low: value, high: value };
  }
  return { op, value: condition.op === 'between' ? condition.low : condition.value };
}

type NoteRowProps = { note: Note; number: number; onChange: (note: Note) => void; onRemove: () => void };

/** A note that prints for certain results only. */
export function NoteRow({ note, number, onChange, onRemove }: NoteRowProps) {
  const { condition, text } = note;
  const box = (label: string, value: number, next: (value: number) => NoteCondition) => (
    <NumberField
      label={label}
      value={value}
      blank={0}
      unread={<Notice tone="problem">This is not a number, so it counts as 0. Type it like 7.5.</Notice>}
      onChange={typed => onChange({ ...note, condition: next(typed ?? 0) })}
    />
  );
  return (
    <fieldset aria-label={`Note ${number}`} className="grid gap-2 rounded-field border p-3">
      <p className="font-semibold">Note {number}</p>
      <div className="grid grid-cols-2 gap-2">
        <SelectField
          label="When the result is"
          value={condition.op}
          options={OPERATORS}
          onChange={op => {
            if (op !== condition.op) onChange({ ...note, condition: withOperator(condition, op) });
          }}
        />
        {condition.op === 'between' ? (
          <>
            <span />
            {box('From', condition.low, low => ({ ...condition, low }))}
            {box('To', condition.high, high => ({ ...condition, high }))}
          </>
        ) : (
          box('Value', condition.value, value => ({ ...condition, value }))
        )}
      </div>
      <TextAreaField
        label="Note"
        maxLength={LONG_TEXT}
        value={text}
        onChange={event => onChange({ ...note, text: event.target.value })}
      />
      <Button size="sm" variant="danger" className="justify-self-start" onClick={onRemove}>
        Remove note {number}
      </Button>
    </fieldset>
  );
}
