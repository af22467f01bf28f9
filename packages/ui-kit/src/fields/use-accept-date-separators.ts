import { type KeyboardEvent, useRef } from 'react';
import { skipForThisTab } from './skip-for-this-tab.ts';

/**
 * Matches dates with a one-digit day, or with the month typed as "1". The browser's date input ignores separators, so it would
 * read the first two digits of "1/12" as day 11. So `useAcceptDateSeparators` sets the value itself, once the year's first digit
 * is typed: "5/12/2" or "12/1/2".
 */
const DAY = /^(?!\d\d\D(?:\d\d|[2-9])\D)(\d\d?)[/.-](\d\d?)[/.-](\d{1,4})/;

/** Matches a typed time such as "1:05 pm", or only ":05" if the browser has already put the hour into the field. */
const TIME = /^[ ,]*([01]?\d|2[0-3])?:?([0-5]?\d)? ?([ap]?)m?$/i;

/**
 * Lets users type dates with slashes, dots or hyphens, and times with a colon: "5/1/2026 1:05 pm". The browser's inputs ignore
 * these separators, so they would read the 1 and the 2 in "1/2026" as month 12. The hook therefore collects the keys and sets the
 * value itself.
 */
export function useAcceptDateSeparators() {
  const typed = useRef('');
  /** The last complete value, kept because the input's own value is empty while it shows an impossible date. */
  const held = useRef('');
  const beginAnew = () => {
    typed.current = '';
  };
  return {
    onBlurCapture: beginAnew,
    onPointerDownCapture: beginAnew,
    onKeyDownCapture(event: KeyboardEvent<HTMLInputElement>) {
      const { key, shiftKey, currentTarget: box } = event;
      if (key === 'Shift') return;
      if (box.value !== '') held.current = box.value;
      const isEmpty = box.value === '' && !box.validity.badInput;
      const isWhole = box.type === 'date' && /\d{4}$/.test(typed.current) && box.value.startsWith(typed.current.slice(-4));
      const isTab = key === 'Tab' && !shiftKey && (isEmpty || isWhole || readTyped(typed.current, held.current) !== null);
      // In a field with date and time, Tab after the year moves on to the time.
      const leadsToTime = isTab && box.type !== 'date' && /[/.-]\d{4}$/.test(typed.current);
      // Without this, Tab often moves only to the next part of the date, such as the month.
      if (isTab && !leadsToTime) skipForThisTab(box);
      if (leadsToTime) typed.current += ' ';
      else typed.current = /^[\d/.:, apm-]$/i.test(key) ? typed.current + key : '';
      const text = readTyped(typed.current, held.current);
      // The space key opens the browser's calendar only if nothing was typed before.
      if (text !== null || (key === ' ' && typed.current !== ' ')) event.preventDefault();
      if (text === null) return;
      // React overrides the input's `value` setter and would not notice the change. So the browser's own setter is called.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(box, text);
      box.dispatchEvent(new Event('input', { bubbles: true }));
    },
  };
}

/**
 * Returns the input's new value for a typed date or time. Returns null if the browser can handle the typed keys itself, such as
 * digits without separators.
 */
function readTyped(typed: string, held: string): string | null {
  const [heldDay = '', heldTime] = held.split('T');
  const [start, date = '', month = '', year = ''] = DAY.exec(typed) ?? [];
  const day = start === undefined ? heldDay : `${year.padStart(4, '0')}-${month.padStart(2, '0')}-${date.padStart(2, '0')}`;
  if (heldTime === undefined) return start === undefined ? null : day;
  const rest = start === undefined ? /:.*$/.exec(typed)?.[0] : typed.slice(start.length);
  return rest === undefined ? null : `${day}T${readTime(rest, heldTime)}`;
}

function readTime(typed: string, held: string): string {
  const [heldHour = 0, heldMinute = 0] = held.split(':').map(Number);
  const [, hour = heldHour % 12, minute = heldMinute, half = ''] = TIME.exec(typed) ?? [];
  const isAfternoon = half === '' ? heldHour >= 12 : half.toLowerCase() === 'p';
  const wholeHour = Number(hour) > 12 ? Number(hour) : (Number(hour) % 12) + (isAfternoon ? 12 : 0);
  return `${String(wholeHour).padStart(2, '0')}:${String(minute).padStart(2, '0')}`;
}
