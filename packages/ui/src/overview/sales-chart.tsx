import { classes } from '@orvane/ui-kit';
import { daysBefore } from '../finance/report-days.ts';
import { formatRupees } from '../words/money-text.ts';
import { shortDay } from '../words/time-text.ts';
import { compactRupees } from './compact-rupees.ts';
import type { SalesDays } from './lab-figures.ts';

/** The minimum height of a bar in percent, so that a day without sales still has a visible bar. */
const LEAST_PERCENT = 2;

/** A bar chart with one bar per day, ending with today. */
export function SalesChart({ today, days }: SalesDays) {
  const top = Math.max(1, ...days);
  const bars = days.map((paise, index) => {
    const daysAgo = days.length - 1 - index;
    return { paise, isToday: daysAgo === 0, name: shortDay(daysBefore(today, daysAgo)) };
  });
  const said = bars.map(({ paise, isToday, name }) => `${isToday ? 'today' : name} ${formatRupees(paise)}`);
  return (
    <div className="grid gap-1">
      <div
        role="img"
        aria-label={`Net sales, ${bars[0]?.name} to ${shortDay(today)}: ${said.join(', ')}`}
        className="flex h-36 items-stretch gap-1"
      >
        {bars.map(({ paise, isToday, name }) => (
          <div
            key={name}
            title={`${isToday ? 'Today' : name}: ${formatRupees(paise)}`}
            // The padding leaves room for the amount above the highest bar.
            className="flex min-w-0 flex-1 flex-col justify-end pt-4"
          >
            <span className={classes('text-center text-tiny', isToday ? 'font-bold' : 'text-muted')}>
              {paise > 0 ? compactRupees(paise) : '0'}
            </span>
            <span
              style={{ height: `${Math.max(LEAST_PERCENT, Math.round((Math.max(0, paise) / top) * 100))}%` }}
              className={classes('shrink-0 rounded-t-tag bg-accent', !isToday && 'opacity-45')}
            />
          </div>
        ))}
      </div>
      <div aria-hidden="true" className="flex justify-between border-t pt-1 text-tiny text-muted">
        <span>{bars[0]?.name}</span>
        <span>Today</span>
      </div>
    </div>
  );
}
