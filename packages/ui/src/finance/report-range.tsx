/*
 * Draws the controls for choosing a report's days, and holds no selection of its own. The picker
 * object supplies the current focus and the handlers; the unit choice and the date fields only
 * call those handlers and show what comes back. The kind of the focus decides which fields appear.
 */
import { Button, ChoiceGroup, DateStepper, Notice } from '@orvane/ui-kit';
import { useFocusKeepingProps } from '../keys/use-focus-keeping-props.ts';
import { MonthStepper } from './month-stepper.tsx';
import { type DaysUnit, monthOf } from './report-days.ts';
import type { RangePicker } from './use-report-range.ts';

/**
 * The compiler doesn't notice a unit missing from this list, so a new kind of focus must be added
 * here as well as in `Days`.
 */
const UNITS: readonly { value: DaysUnit; label: string }[] = [
  { value: 'day', label: 'Day' },
  { value: 'month', label: 'Month' },
  { value: 'custom', label: 'Custom' },
];

/** The date picker above a report. */
export function ReportRange(picker: RangePicker) {
  const { focus, problem, onUnit } = picker;
  const kept = useFocusKeepingProps(focus);
  return (
    <div {...kept} role="group" aria-label="Range" className="flex flex-wrap items-center gap-x-3 gap-y-2">
      <ChoiceGroup legend="Show by" labelStyle="hidden" value={focus.kind} options={UNITS} onChange={onUnit} />
      <Days {...picker} />
      {problem && <Notice tone="problem">{problem}</Notice>}
    </div>
  );
}

/**
 * Draws the fields for the selected kind. The day and month views add a link back to now only
 * while something else is selected.
 */
function Days({ focus, today, onDay, onMonth, onCustom }: RangePicker) {
  const thisMonth = monthOf(today);
  switch (focus.kind) {
    case 'day':
      return (
        <>
          <DateStepper today={today} replacesInvalidDates label="Day shown" value={focus.day} max={today} onChange={onDay} />
          {focus.day !== today && <BackToNow label="Today" onClick={() => onDay(today)} />}
        </>
      );
    case 'month':
      return (
        <>
          <MonthStepper value={focus.month} max={thisMonth} onChange={onMonth} />
          {focus.month !== thisMonth && <BackToNow label="This month" onClick={() => onMonth(thisMonth)} />}
        </>
      );
    case 'custom': {
      // Each field sends both days, its own new one and the other unchanged. The fields don't
      // limit each other, only today does, so "From" can come after "To"; `rangeProblem` has a
      // message for that order.
      const { from, to } = focus;
      return (
        <>
          <DateStepper
            today={today}
            replacesInvalidDates
            label="From"
            labelStyle="inline"
            value={from}
            max={today}
            onChange={day => onCustom({ from: day, to })}
          />
          <DateStepper
            today={today}
            replacesInvalidDates
            label="To"
            labelStyle="inline"
            value={to}
            max={today}
            onChange={day => onCustom({ from, to: day })}
          />
        </>
      );
    }
  }
}

/** A link back to the current day or month. Use it only while another day or month is selected. */
export function BackToNow({ label, onClick }: { label: string; onClick: () => void }) {
  return (
    <Button variant="text" size="sm" onClick={onClick}>
      {label}
    </Button>
  );
}
