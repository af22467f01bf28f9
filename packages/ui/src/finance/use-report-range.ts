import { useMemo, useState } from 'react';
import {
  changeUnit,
  customFocus,
  type DayRange,
  type DaysFocus,
  type DaysUnit,
  dayFocus,
  focusRange,
  monthFocus,
  rangeProblem,
  startFocus,
} from './report-days.ts';

/** The state and the event handlers of the date picker `ReportRange`. */
export type RangePicker = {
  focus: DaysFocus;
  today: string;
  shown: DayRange;
  problem: string | null;
  onUnit: (unit: DaysUnit) => void;
  onDay: (day: string) => void;
  onMonth: (month: string) => void;
  onCustom: (range: DayRange) => void;
};

/** Manages the days selected for a report. `range` is null while an invalid range is entered. */
export function useReportRange(today: string, start?: string | DayRange): { range: DayRange | null; picker: RangePicker } {
  const [focus, setFocus] = useState(() => startFocus(today, start));
  const { from, to } = focusRange(focus, today);
  const problem = focus.kind === 'custom' ? rangeProblem(focus) : null;
  const shown = useMemo(() => ({ from, to }), [from, to]);
  return {
    range: problem === null ? shown : null,
    picker: {
      focus,
      today,
      shown,
      problem,
      onUnit: unit => setFocus(changeUnit(focus, unit, today)),
      onDay: day => setFocus(dayFocus(day, today)),
      onMonth: month => setFocus(monthFocus(month, today)),
      onCustom: range => setFocus(customFocus(range, today)),
    },
  };
}
