/*
 * Shows what the drawer should hold now, with a note on its last count. The note goes through
 * `countedText`, which takes the time from `countedWhen`.
 */
import { calendarDate, localParts } from '@orvane/domain';
import { formatTime } from '@orvane/templates/page';
import { formatRupees } from '../../words/money-text.ts';
import { shortDate } from '../../words/time-text.ts';
import { SideFigure } from '../side-column.tsx';
import type { Drawer } from './use-expected-cash.ts';

/** Formats the time when a cash drawer was counted: "6:20 am" if it was today, "22 Nov, 6:20 am" for any other day. */
export function countedWhen(instant: string, now: Date, timeZone: string): string {
  const at = localParts(instant, timeZone);
  // Compares calendar days in the given time zone, so a count from 11 pm is no longer today's at 1
  // am.
  const isToday = calendarDate(instant, timeZone) === calendarDate(now, timeZone);
  return isToday ? formatTime(at) : `${shortDate(at, now)}, ${formatTime(at)}`;
}

export function DrawerFacts({ drawer, timeZone }: { drawer: Drawer; timeZone: string }) {
  const { expectedPaise, lastCount } = drawer;
  return (
    <SideFigure
      label="In the drawer"
      value={formatRupees(expectedPaise)}
      note={lastCount ? countedText(lastCount, expectedPaise, timeZone) : 'Never counted'}
    />
  );
}

/**
 * Adds the counted amount only if it differs from the cash expected now, since otherwise the same
 * figure would appear twice.
 */
function countedText({ at, countedPaise }: NonNullable<Drawer['lastCount']>, expectedPaise: number, timeZone: string) {
  const when = `Counted ${countedWhen(at, new Date(), timeZone)}`;
  return countedPaise === expectedPaise ? when : `${when} (${formatRupees(countedPaise)})`;
}
