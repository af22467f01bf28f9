// Formats times, amounts and ages for all printed documents.
import { type Age, type LocalParts, localParts, type PatientState } from '@orvane/domain';

/** `Intl` isn't used for these names, since some locales write longer ones, such as "Sept". */
export const SHORT_MONTH_NAMES = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'] as const;

/** Formats a time as in "08-Nov-2026 3:05 pm". */
export function formatDateTime(instant: string, timeZone: string): string {
  const { year, month, day, ...time } = localParts(instant, timeZone);
  return `${String(day).padStart(2, '0')}-${SHORT_MONTH_NAMES[month - 1]}-${year} ${formatTime(time)}`;
}

/** Formats a time of day as in "3:05 pm". */
export function formatTime({ hour, minute }: Pick<LocalParts, 'hour' | 'minute'>): string {
  return `${hour % 12 || 12}:${String(minute).padStart(2, '0')} ${hour < 12 ? 'am' : 'pm'}`;
}

/** Groups the digits of a whole number in the Indian way, as in 12,34,567. The number must be 0 or more. */
function groupDigits(whole: number): string {
  return String(whole).replace(/\d(?=(\d\d)+\d$)/g, '$&,');
}

/** Formats paise as rupees without a currency sign, as in "1,23,456.78". */
export function formatPaise(paise: number): string {
  const amount = Math.abs(paise);
  return `${paise < 0 ? '-' : ''}${groupDigits(Math.trunc(amount / 100))}.${String(amount % 100).padStart(2, '0')}`;
}

const capital = (word: string): string => word.charAt(0).toUpperCase() + word.slice(1);

/** Formats age and sex as in "33 Years / Female". */
export function formatAgeSex({ age, sex }: { age: Age; sex: PatientState['sex'] }): string {
  const unit = age.value === 1 ? age.unit.slice(0, -1) : age.unit;
  return `${age.value} ${capital(unit)} / ${capital(sex)}`;
}
