import { Button, DateStepper } from '@orvane/ui-kit';
import { memo } from 'react';
import { useFocusKeepingProps } from '../keys/use-focus-keeping-props.ts';
import { CalendarIcon } from '../look/action-icons.tsx';

type ListDayProps = {
  /** The day that is shown, or null for today. */
  day: string | null;
  /** Today's date in the lab's time zone. */
  today: string;
  onChange: (day: string | null) => void;
  /** True while the list shows invoices of all days, as in a search. */
  isEveryDay?: boolean;
};

/** Chooses the day of a list of invoices, with a button that returns to today. */
export const ListDay = memo(function ListDay({ day, today, onChange, isEveryDay = false }: ListDayProps) {
  // Keeps the focus in this control if the focused button becomes disabled. For example, "Next day" is disabled once today is
  // shown.
  const kept = useFocusKeepingProps(day);
  return (
    <div {...kept} className="flex items-center gap-[inherit]">
      <DateStepper
        today={today}
        label="Day"
        quiet
        replacesInvalidDates
        value={day ?? today}
        max={today}
        {...(isEveryDay && { restingText: 'All days' })}
        onChange={chosen => onChange(chosen === today ? null : chosen)}
      />
      <Button variant="text" size="xs" title="Go to today" disabled={day === null || isEveryDay} onClick={() => onChange(null)}>
        {/* The icon only fits into wide windows. */}
        <span className="hidden 2xl:inline">
          <CalendarIcon />
        </span>
        Today
      </Button>
    </div>
  );
});
