import { calendarDate, rangeInstants } from '@orvane/domain';
import { useReducer } from 'react';
import { InTiles } from '../../look/page-slots.tsx';
import { useReloadCounter } from '../../reading/use-reload-counter.ts';
import { StatementFigures } from '../cash/statement-figures.tsx';
import { StatementView } from '../cash/statement-view.tsx';
import { totalsLabel } from '../day-book/months.ts';
import { ReportProblem } from '../report-problem.tsx';
import { CollectionByDay } from './collection-by-day.tsx';
import { ReadAtLine } from './read-at-line.tsx';
import type { ReportProps } from './report-props.ts';
import { useReportForDays } from './use-report-for-days.ts';

export type CollectionTabProps = ReportProps & {
  /** Changes the selected range to this one day. */
  onOpenDay: (day: string) => void;
};

/** Shows the money that the whole lab collected: all details for a single day, or one row per day for several days. */
export function CollectionTab(props: CollectionTabProps) {
  const { api, range, timeZone, shell } = props;
  const { round } = useReloadCounter(shell);
  const today = calendarDate(new Date(), timeZone);
  // Today's statement is compared with the cash in the drawers, so it reloads after each sync. Longer ranges don't, because their
  // statements contain thousands of invoices.
  const isOnlyToday = range?.from === today;
  const { data, readAt, problem, reload } = useReportForDays(
    props,
    days => api.collectionStatement(rangeInstants(days, timeZone)),
    '',
    isOnlyToday ? round : 0,
  );
  const [daysReading, readDaysAgain] = useReducer((count: number) => count + 1, 0);
  return (
    <div className="grid gap-3">
      <ReportProblem
        problem={problem}
        onRetry={() => {
          reload();
          readDaysAgain();
        }}
      />
      <InTiles>
        <StatementFigures summary={data?.summary} />
      </InTiles>
      {range && range.from !== range.to && (
        <CollectionByDay key={daysReading} {...props} said={problem} range={range} label={totalsLabel(range, today)} />
      )}
      {range && range.from === range.to && data && (
        <>
          <ReadAtLine range={range} timeZone={timeZone} readAt={readAt} />
          <StatementView
            api={api}
            statement={data}
            period={range}
            timeZone={timeZone}
            shell={shell}
            figures={false}
            readAt={readAt}
          />
        </>
      )}
    </div>
  );
}
