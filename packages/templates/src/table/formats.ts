// Formats days, balances, minutes and percentages for table reports.
import { parseDay } from '@orvane/domain';
import { formatPaise, SHORT_MONTH_NAMES } from '../page/index.ts';

export const MONTH_NAMES = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
] as const;

/** Formats a day such as "2026-11-03" as "03-Nov-2026". */
export function formatDay(day: string): string {
  const [year, month, dayOfMonth] = day.split('-');
  return `${dayOfMonth}-${SHORT_MONTH_NAMES[Number(month) - 1]}-${year}`;
}

/** Formats a month such as "2026-11" as "Nov 2026". */
export function formatMonth(month: string): string {
  const [year, monthOfYear] = month.split('-');
  return `${SHORT_MONTH_NAMES[Number(monthOfYear) - 1]} ${year}`;
}

/** Formats a day such as "2026-11-03" as "3 Nov". */
export function shortDay(day: string): string {
  const { month, day: dayOfMonth } = parseDay(day);
  return `${dayOfMonth} ${SHORT_MONTH_NAMES[month - 1]}`;
}

/** Formats a balance with "Cr" for credit, or with "Dr" if it is below zero. */
export function formatBalance(paise: number): string {
  return paise < 0 ? `${formatPaise(-paise)} Dr` : `${formatPaise(paise)} Cr`;
}

export function minutes(value: number | null): string {
  return value === null ? '-' : `${Math.round(value)} min`;
}

/** Shows a decimal only below 10 per cent. A part other than 0 is never shown as 0.0%. */
export function percentOf(part: number, whole: number): string {
  if (whole <= 0) return '-';
  const percent = (part / whole) * 100;
  const size = Math.abs(percent);
  if (percent === 0 || size >= 10) return `${Math.round(percent)}%`;
  return `${percent < 0 ? '-' : ''}${(Math.round(Math.max(size, 0.1) * 10) / 10).toFixed(1)}%`;
}
