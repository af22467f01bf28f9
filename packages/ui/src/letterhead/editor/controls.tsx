// The small form controls in the side panels of the letterhead designer.
import {
  CheckboxField,
  ColourFieldWithHiddenLabel,
  classes,
  FilterPills,
  SECTION_TITLE,
  SliderField,
  TextField,
} from '@orvane/ui-kit';
import { type ReactNode, useId, useState } from 'react';
import { SWATCHES } from './colours.ts';

export function PanelSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section aria-label={title} className="grid grid-cols-1 gap-2 border-t pt-3 first:border-t-0 first:pt-0">
      <h3 className={SECTION_TITLE}>{title}</h3>
      {children}
    </section>
  );
}

export function Note({ tone, children }: { tone?: 'late'; children: ReactNode }) {
  return <p className={classes('text-tiny', tone === 'late' ? 'font-semibold text-late' : 'text-muted')}>{children}</p>;
}

type ChoiceProps<Value extends string | number> = {
  label: string;
  value: Value;
  options: readonly (readonly [Value, string])[];
  onChange: (value: Value) => void;
};

export function Choice<Value extends string | number>({ label, value, options, onChange }: ChoiceProps<Value>) {
  return (
    <FilterPills
      label={label}
      size="sm"
      items={options.map(([id, words]) => ({ id: String(id), label: words }))}
      active={String(value)}
      // `id` is null if the selected option was pressed again. This is no change, and must not add an entry to the undo history.
      onChange={id => {
        const chosen = options.find(option => String(option[0]) === id);
        if (chosen) onChange(chosen[0]);
      }}
    />
  );
}

type NumberFieldProps = {
  label: string;
  unit?: string;
  value: number;
  min?: number;
  max?: number;
  disabled?: boolean;
  onCommit: (value: number) => void;
};

const numberIn = (text: string): number | null => {
  const number = Number(text);
  return text.trim() !== '' && Number.isFinite(number) ? number : null;
};

/**
 * Applies each valid number while it is typed. A number out of range becomes the nearest limit when the user leaves the field.
 */
export function NumberField({
  label,
  unit,
  value,
  min = Number.NEGATIVE_INFINITY,
  max = Number.POSITIVE_INFINITY,
  disabled,
  onCommit,
}: NumberFieldProps) {
  /** The text that the user is typing. Null when the user isn't typing. */
  const [typed, setTyped] = useState<string | null>(null);

  function type(text: string) {
    setTyped(text);
    const number = numberIn(text);
    if (number !== null && number >= min && number <= max) onCommit(number);
  }

  function leave() {
    const number = numberIn(typed ?? '');
    setTyped(null);
    if (number === null) return;
    const within = Math.min(Math.max(number, min), max);
    // Lengths are converted from points, so a tiny difference is a rounding error and not a change by the user.
    if (Math.abs(within - value) > 1e-6) onCommit(within);
  }

  return (
    <span className="flex min-w-0 items-center gap-1.5">
      <TextField
        type="number"
        label={label}
        aria-label={unit && `${label} ${unit}`}
        labelStyle="inline"
        className="min-w-0 flex-1"
        min={Number.isFinite(min) ? min : undefined}
        max={Number.isFinite(max) ? max : undefined}
        step={0.5}
        disabled={disabled}
        value={typed ?? String(Math.round(value * 10) / 10)}
        onChange={event => type(event.target.value)}
        onBlur={leave}
        // The mouse wheel must scroll the panel. In a focused number field it would change the number.
        onWheel={event => event.currentTarget.blur()}
        onKeyDown={event => event.key === 'Enter' && leave()}
      />
      {unit && (
        <span aria-hidden="true" className="text-small text-muted">
          {unit}
        </span>
      )}
    </span>
  );
}

type CheckRowProps = {
  label: string;
  note?: string | undefined;
  checked: boolean;
  disabled?: boolean;
  onChange: (checked: boolean) => void;
};

export function CheckRow({ label, note, checked, disabled = false, onChange }: CheckRowProps) {
  const noteId = useId();
  return (
    <div>
      <CheckboxField
        label={label}
        aria-describedby={note && noteId}
        checked={checked}
        disabled={disabled}
        onChange={onChange}
        className="w-full flex-row-reverse justify-between"
      />
      {note && (
        <p id={noteId} className="pr-6 text-tiny text-muted">
          {note}
        </p>
      )}
    </div>
  );
}

export const Slider = SliderField;

type ColourPickerProps = {
  label: string;
  value: string;
  /**
   * Called with the new colour. `key` is "colour" while the user drags in the colour chooser, so that one undo reverts the whole
   * drag. It is null if the user clicks one of the given colours.
   */
  onChange: (colour: string, key: 'colour' | null) => void;
};

export function ColourPicker({ label, value, onChange }: ColourPickerProps) {
  return (
    <div className="grid gap-1">
      <span className={SECTION_TITLE}>{label}</span>
      <div className="flex flex-wrap items-center gap-1.5">
        <div role="group" aria-label={label} className="flex flex-wrap gap-1.5">
          {SWATCHES.map(({ name, colour }) => {
            const isOn = value.toLowerCase() === colour;
            return (
              <button
                key={name}
                type="button"
                aria-label={name}
                title={name}
                aria-pressed={isOn}
                onClick={() => onChange(colour, null)}
                style={{ backgroundColor: colour }}
                className={classes(
                  'size-6 rounded-full border border-edge',
                  isOn && 'ring-2 ring-accent ring-offset-2 ring-offset-paper',
                )}
              />
            );
          })}
        </div>
        <span className="ml-1 text-small text-muted">Other</span>
        <ColourFieldWithHiddenLabel label="Other colour" value={value} onChange={colour => onChange(colour, 'colour')} />
      </div>
    </div>
  );
}
