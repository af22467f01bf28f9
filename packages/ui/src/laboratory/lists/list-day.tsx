import { Button, DateStepper } from '@orvane/ui-kit';
import { memo } from 'react';
import { useFocusWithin } from '../../keys/use-focus-within.ts';
import { CalendarIcon } from '../../look/action-icons.tsx';

type ListDayProps = {
  /** Null shows today. */
  day: string | null;
  /** The lab's. */
  today: string;
  onChange: (day: string | null) => void;
  /** The list holds invoices of every day now. */
  isEveryDay?: boolean;
};

/** The day of a list of invoices, and the way back to today. */
export const ListDay = memo(function ListDay({ day, today, onChange, isEveryDay = false }: ListDayProps) {
  // At the last day, the way to it goes off under the hand.
  const kept = useFocusWithin(day);
  return (
    <div {...kept} className="flex items-center gap-[inherit]">
      <DateStepper
        label="Day"
        quiet
        value={day ?? today}
        max={today}
        {...(isEveryDay && { restingText: 'All days' })}
        onChange={chosen => onChange(chosen === today ? null : chosen)}
      />
      <Button variant="text" size="xs" title="Go to today" disabled={day === null || isEveryDay} onClick={() => onChange(null)}>
        {/* There is room for it in wide windows only. */}
        <span className="hidden 2xl:inline">
          <CalendarIcon />
        </span>
        Today
      </Button>
    </div>
  );
});
