/*
 * Draws a labelled range input that keeps no value of its own. Each move is handed to `onChange`
 * as a number, and the slider stays at `value` until the caller passes the new one in, along with
 * a label that matches it.
 */
import { useId } from 'react';
import { STACKED_LABEL } from '../buttons/control-looks.ts';

export type SliderFieldProps = {
  /** The label includes the current value, as in "Depth · 14 mm". */
  label: string;
  value: number;
  min: number;
  max: number;
  onChange: (value: number) => void;
};

export function SliderField({ label, value, min, max, onChange }: SliderFieldProps) {
  const id = useId();
  return (
    <div>
      <label htmlFor={id} className={STACKED_LABEL}>
        {label}
      </label>
      <input
        id={id}
        type="range"
        autoComplete="off"
        min={min}
        max={max}
        step={1}
        value={value}
        onChange={event => onChange(event.target.valueAsNumber)}
        className="block w-full accent-accent-fill"
      />
    </div>
  );
}
