import { Button, TextField } from '@orvane/ui-kit';
import { useLayoutEffect, useRef } from 'react';
import { shiftMonth } from './report-days.ts';

type MonthStepperProps = {
  /** The selected month as `YYYY-MM`. */
  value: string;
  max: string;
  onChange: (month: string) => void;
};

const ARROW = 'w-8 px-0! text-title! leading-none! font-semibold';

/** The month field isn't updated from `value` while it has the focus, because that would overwrite what the user is typing. */
export function MonthStepper({ value, max, onChange }: MonthStepperProps) {
  const box = useRef<HTMLInputElement>(null);
  useLayoutEffect(() => {
    if (box.current && document.activeElement !== box.current) box.current.value = value;
  }, [value]);

  const arrow = (step: -1 | 1) => (
    <Button
      size="sm"
      aria-label={step < 0 ? 'Previous month' : 'Next month'}
      disabled={step > 0 && value >= max}
      onClick={() => onChange(shiftMonth(value, step))}
      className={ARROW}
    >
      <span aria-hidden="true">{step < 0 ? '‹' : '›'}</span>
    </Button>
  );
  return (
    <div className="flex items-center gap-1.5">
      {arrow(-1)}
      <TextField
        ref={box}
        type="month"
        label="Month shown"
        labelStyle="hidden"
        max={max}
        defaultValue={value}
        className="w-44 tabular-nums"
        onInput={({ currentTarget: { value: typed } }) => {
          // A year before 1000 means that the user is still typing it.
          if (typed >= '1000') onChange(typed > max ? max : typed);
        }}
        onBlur={event => {
          event.currentTarget.value = value;
        }}
      />
      {arrow(1)}
    </div>
  );
}
