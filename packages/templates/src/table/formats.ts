// Days, balances, minutes and shares as table reports write them.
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

/** As in 03-Nov-2026, of 2026-11-03. */
export function formatDay(day: string): string {
  const [year, month, dayOfMonth] = day.split('-');
  return `${dayOfMonth}-${SHORT_MONTH_NAMES[Number(month) - 1]}-${year}`;
}

/** As in Nov 2026, of 2026-11. */
export function formatMonth(month: string): string {
  const [year, monthOfYear] = month.split('-');
  return `${SHORT_MONTH_NAMES[Number(monthOfYear) - 1]} ${year}`;
}

/** As in 3 Nov, of 2026-11-03. */
export function shortDay(day: string): string {
  const { month, day: dayOfMonth } = parseDay(day);
  return `${dayOfMonth} ${SHORT_MONTH_NAMES[month - 1]}`;
}

/** A balance is in credit unless it lies below zero. */
export function formatBalance(paise: number): string {
  return paise < 0 ? `${formatPaise(-paise)} Dr` : `${formatPaise(paise)} Cr`;
}

export function minutes(value: number | null): string {
  return value === null ? '-' : `${Math.round(value)} min`;
}

/** A part of a whole in per cent: whole numbers from 10 on, one decimal below, and never 0.0% for something. */
export function percentOf(part: number, whole: number): string {
  if (whole <= 0) return '-';
  const percent = (part / whole) * 100;
  const size = Math.abs(percent);
  if (percent === 0 || size >= 10) return `${Math.round(percent)}%`;
  return `${percent < 0 ? '-' : ''}${(Math.round(Math.max(size, 0.1) * 10) / 10).toFixed(1)}%`;
}
