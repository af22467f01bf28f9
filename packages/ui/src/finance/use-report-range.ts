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

/** What `ReportRange` draws and changes. */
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

/** The days of a report, chosen on the line above it. `range` is null while the chosen days can't be read. */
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
