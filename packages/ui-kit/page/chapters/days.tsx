/*
 * Shows DateStepper in a row of situations: with and without an upper bound, by month, empty,
 * beyond its bound, and quiet. Days lists the cases as props, and Day holds the state of one case
 * and reports each value the stepper hands back.
 */
import { useState } from 'react';
import { DateStepper, type DateStepperProps } from '../../src/index.ts';
import { Reported, Specimen } from '../specimen.tsx';

export function Days() {
  return (
    <>
      <Day name="Payment day" value="2026-11-10" max="2026-11-10" />
      <Day name="Day without bounds" value="2026-01-31" labelStyle="stacked" />
      <Day name="Month" value="2026-01-31" step="month" labelStyle="inline" />
      <Day name="No day yet" value="" />
      <Day name="No day yet, up to a day" value="" max="2026-11-10" />
      <Day name="Beyond its bound" value="2026-11-20" max="2026-11-10" />
      <Day name="Day in a form" value="2026-11-10" max="2026-11-10" replacesInvalidDates={false} />
      <Day name="Quiet day" value="2026-11-12" max="2026-11-12" quiet />
      <Day name="Quiet day without a day" value="" quiet />
      <Day name="Resting day" value="2026-11-12" quiet restingText="All days" />
    </>
  );
}

/**
 * The order of props matters: rest is spread after today and replacesInvalidDates, so a case can
 * turn the latter off, but before label, value and onChange, which a case cannot replace.
 */
function Day({ name, value, ...rest }: { name: string; value: string } & Omit<DateStepperProps, 'label' | 'today' | 'onChange'>) {
  // The value prop is only the starting day; afterwards this state decides what the stepper shows.
  const [day, setDay] = useState(value);
  const [calls, setCalls] = useState<string[]>([]);
  return (
    <Specimen name={name} className="flex flex-wrap items-center gap-4">
      <DateStepper
        today="2026-11-12"
        replacesInvalidDates
        {...rest}
        label="Paid on"
        value={day}
        onChange={next => {
          setDay(next);
          setCalls([...calls, next]);
        }}
      />
      <Reported calls={calls} />
    </Specimen>
  );
}
