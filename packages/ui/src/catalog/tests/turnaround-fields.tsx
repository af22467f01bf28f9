/*
 * Shows two controlled text boxes that keep no state of their own. Each edit hands the parent both
 * texts, so with "1" and "30", changing the first to "12" reports hours "12" and minutes "30".
 */
import { TextField } from '@orvane/ui-kit';
import { useId } from 'react';
import type { TurnaroundParts } from '../turnaround.ts';

type TurnaroundFieldsProps = TurnaroundParts & { onChange: (parts: TurnaroundParts) => void };

/** The fields for hours and minutes. They keep any text, which is checked only when the test is saved. */
export function TurnaroundFields({ hours, minutes, onChange }: TurnaroundFieldsProps) {
  // Ties the visible caption to the fieldset as its accessible name, and stays unique if the
  // fields appear twice on a page.
  const id = useId();
  return (
    <fieldset aria-labelledby={id} className="min-w-0">
      <span id={id} className="mb-1 block text-small font-semibold text-muted">
        Turnaround target
      </span>
      <div className="flex gap-2">
        <Part label="Hours" unit="hours" value={hours} onType={text => onChange({ hours: text, minutes })} />
        <Part label="Minutes" unit="min" value={minutes} onType={text => onChange({ hours, minutes: text })} />
      </div>
    </fieldset>
  );
}

type PartProps = { label: string; unit: string; value: string; onType: (text: string) => void };

/**
 * `box` holds just `value`; a prop added to `PartProps` also reaches `TextField` unless it is
 * taken out here. Screen readers skip the unit, since the label names it.
 */
const Part = ({ label, unit, onType, ...box }: PartProps) => (
  <span className="flex flex-1">
    <TextField
      label={label}
      labelStyle="hidden"
      inputMode="numeric"
      className="min-h-9! w-full rounded-r-none!"
      onChange={event => onType(event.target.value)}
      {...box}
    />
    <span
      aria-hidden="true"
      className="grid place-items-center rounded-r-field border border-l-0 border-edge bg-hover px-2 text-small text-muted"
    >
      {unit}
    </span>
  </span>
);
