/*
 * Edits a list of notes, each made of a condition on the result and a text. The notes themselves
 * aren't kept in state here: a row builds a changed note from its props, the list puts it into a
 * new array, and the parent must pass that array back for the edit to show. The only state is a
 * counter of removals, which feeds both the row keys and the focus handling.
 */
import type { CatalogParameter, NoteCondition } from '@orvane/contracts';
import { Button, Notice, SelectField, TextAreaField } from '@orvane/ui-kit';
import { useState } from 'react';
import { useFocusKeepingProps } from '../../keys/use-focus-keeping-props.ts';
import { NumberField } from './number-field.tsx';
import { LONG_TEXT } from './parameter-fields.tsx';

type Note = CatalogParameter['conditionalNotes'][number];
type Operator = NoteCondition['op'];

const OPERATORS: readonly { value: Operator; label: string }[] = [
  { value: '>', label: 'above' },
  { value: '>=', label: 'at or above' },
  { value: '<', label: 'below' },
  { value: '<=', label: 'at or below' },
  { value: 'between', label: 'between' },
];

/**
 * Keeps the typed number when the operator changes. `> 7` becomes `between` 7 and 7, and `between`
 * 7 and 12 becomes `< 7`, which drops the 12. The shape has to change too, because `between` holds
 * `low` and `high`, and the other operators hold `value`.
 */
function withOperator(condition: NoteCondition, op: Operator): NoteCondition {
  if (op === condition.op) return condition;
  if (op === 'between') {
    // The old operator can't be `between` here, since equal operators returned above. The type
    // checker can't tell, so this check is what allows `value` to be read.
    const value = condition.op === 'between' ? condition.low : condition.value;
    return { op, low: value, high: value };
  }
  return { op, value: condition.op === 'between' ? condition.low : condition.value };
}

type ConditionalNotesProps = { notes: readonly Note[]; onChange: (notes: Note[]) => void };

/** Edits the notes that are printed only for certain results. */
export function ConditionalNotes({ notes, onChange }: ConditionalNotesProps) {
  // A removal creates all rows again, and the button that was just pressed goes with them. The
  // hook gets the counter so that it can react to this.
  const [removed, setRemoved] = useState(0);
  const list = useFocusKeepingProps(removed, 'select, button');
  return (
    <div {...list} className="grid gap-2">
      {notes.map((note, at) => (
        <NoteRow
          // Notes have no ids. `removed` changes with each removal, so that all rows are created again and none keeps the text of
          // the removed note.
          // biome-ignore lint/suspicious/noArrayIndexKey: See above.
          key={`${removed} ${at}`}
          note={note}
          number={at + 1}
          onChange={next => onChange(notes.with(at, next))}
          onRemove={() => {
            // Raised along with the shorter array. If the second of three notes is removed first,
            // the keys `0 0`, `0 1` and `0 2` become `1 0` and `1 1`, so no old row is reused.
            setRemoved(removed + 1);
            onChange(notes.toSpliced(at, 1));
          }}
        />
      ))}
      <Button
        size="sm"
        className="justify-self-start"
        onClick={() => onChange([...notes, { condition: { op: '>', value: 0 }, text: '' }])}
      >
        Add a note
      </Button>
    </div>
  );
}

type NoteRowProps = { note: Note; number: number; onChange: (note: Note) => void; onRemove: () => void };

function NoteRow({ note, number, onChange, onRemove }: NoteRowProps) {
  const { condition, text } = note;
  // Makes a number field for one part of the condition. `next` returns the whole condition, so
  // that changing `low` keeps `high`. If the field reports no number, 0 is stored, as its message
  // says.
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
            // `withOperator` would return the same condition, but the note around it would still
            // be a new object, and the parent would be told of a change that isn't one.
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
