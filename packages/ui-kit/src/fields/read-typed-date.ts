// Reads dates and times that are typed with separators, such as "5/1/2026 1:05 pm". The browser's inputs ignore these separators,
// so they would read the first two digits of "1/12" as day 11, and those of "1.30 pm" as hour 13.

/**
 * The dates that the browser would misread: with a one-digit day, or with the month typed as "1". It reads other dates correctly,
 * so `readTypedDate` leaves them to it. Without a year, it only misreads the days 1 to 3, as the beginning of a day such as 11.
 */
const MISREAD_DATES = [/^(\d)[/.-](\d\d?)[/.-](\d{1,4})/, /^(\d\d)[/.-](1)[/.-](\d{1,4})/, /^([1-3])[/.-](\d\d?)/];

/** Matches a text that is a time, such as "1:30", "1.30 pm" or "130 pm". A "1.30" is one too, because there is no month 30. */
const TIME_ALONE = /^\d\d?(:\d{0,2}|\.(00|1[3-9]|[2-5]\d))$|^\d\d?[:.]?\d\d ?[ap]m?$/i;

/** Matches an hour such as "1pm". If the user has clicked on the minutes first, the same text means minutes. */
const HOUR_ALONE = /^(0?[1-9]|1[0-2]) ?[ap]m?$/i;

/** Matches a text that may be a time or a date, such as "1.10". */
const TIME_OR_DATE = /^[1-3]\.\d\d?$/;

/** Matches a time such as "1:05 pm", "1.05" or "105", or only ":05" if the browser has already put the hour into the field. */
const TIME = /^[ ,]*(\d(?=\d\d(?!\d))|[01]?\d|2[0-3])?[:.]?([0-5]?\d)? ?([ap]?)m?$/i;

type Typed = {
  /** The keys typed so far. */
  typed: string;
  /** The input's value before the first of these keys, such as "2026-11-08" or "2026-11-08T09:30". Empty if there was none. */
  before: string;
  /** The input's value now, after the browser has read some of the keys. */
  now: string;
};

/**
 * Returns the input's new value. A date typed without its year keeps the year that the field shows. Returns null if the browser
 * can handle the typed keys itself, such as digits without separators.
 */
export function readTypedDate({ typed, before, now }: Typed): string | null {
  const [dayBefore = '', timeBefore = ''] = before.split('T');
  const [dayNow = '', timeNow] = now.split('T');
  const isTime =
    TIME_ALONE.test(typed) ||
    (HOUR_ALONE.test(typed) && timeNow?.slice(3) === timeBefore.slice(3)) ||
    (TIME_OR_DATE.test(typed) && !isInDay({ typed, before, now }));
  if (timeNow !== undefined && isTime) return `${dayBefore}T${readTime(typed, timeNow)}`;

  const found = MISREAD_DATES.map(pattern => pattern.exec(typed)).find(match => match !== null);
  const day = found && readDay(found, dayBefore);
  // If there is no such date, as with "1/13", the field shows the date from before the typing.
  const shown = day && Number.isNaN(Date.parse(day)) ? dayBefore : day;
  if (timeNow === undefined) return shown ?? null;
  const rest = found ? typed.slice(found[0].length) : /(?<=\d)[ ,].*$|:.*$/.exec(typed)?.[0];
  return rest === undefined ? null : `${shown ?? dayNow}T${readTime(rest, timeNow)}`;
}

/** In an empty field, the year 1 stands for the missing year. Forms refuse such a date. */
function readDay([, date = '', month = '', year]: RegExpExecArray, dayBefore: string): string {
  const [yearBefore = '', monthBefore = ''] = (dayBefore || '0001-01').split('-');
  // The user is still typing a month such as "05".
  const wholeMonth = month === '0' ? monthBefore : month;
  return [(year ?? yearBefore).padStart(4, '0'), wholeMonth.padStart(2, '0'), date.padStart(2, '0')].join('-');
}

/** Whether the browser has put the first typed digit into the day, and not into the hour. */
function isInDay({ typed, before, now }: Typed): boolean {
  const digit = Number(typed[0]);
  const [day, hour] = [now.slice(8, 10), now.slice(11, 13)].map(Number);
  return now.slice(0, 10) !== before.slice(0, 10) || (day === digit && (hour ?? 0) % 12 !== digit);
}

function readTime(typed: string, shown: string): string {
  const [shownHour = 0, shownMinute = 0] = shown.split(':').map(Number);
  const [, hour, minute, half = ''] = TIME.exec(typed) ?? [];
  const isAfternoon = half === '' ? shownHour >= 12 : half.toLowerCase() === 'p';
  const typedHour = Number(hour ?? shownHour % 12);
  const wholeHour = typedHour > 12 ? typedHour : (typedHour % 12) + (isAfternoon ? 12 : 0);
  // "1 pm" means 1:00 pm, whatever the minutes were.
  const wholeMinute = minute ?? (hour && half ? 0 : shownMinute);
  return `${String(wholeHour).padStart(2, '0')}:${String(wholeMinute).padStart(2, '0')}`;
}
