import { type KeyboardEvent, useRef } from 'react';
import { FIRST_WHOLE_YEAR } from './calendar-day.ts';
import { readTypedDate } from './read-typed-date.ts';
import { skipForThisTab } from './skip-for-this-tab.ts';

/** Matches a date without its year, such as "1/12". */
const DAY_AND_MONTH = /^\d\d?[/.-]\d\d?$/;

/**
 * Matches dates such as "1/12", whose month the hook has set. The browser still waits for a second digit of the day, so Backspace
 * would delete the day.
 */
const SET_BY_HOOK = /^[1-3][/.-]\d+([/.-]\d*)?$/;

/** Deletes the last digit of a typed month, or the whole year, as the browser does. */
const deleteLast = (typed: string) => typed.replace(/(?<=[/.-]\d+[/.-])\d*$|\d$/, '');

/**
 * Lets users type dates with slashes, dots or hyphens, and times with a colon or dot: "5/1/2026 1:05 pm". The browser's inputs
 * ignore these separators. The hook therefore collects the keys and sets the value itself.
 */
export function useAcceptDateSeparators() {
  const typed = useRef('');
  /** The value before the first of the typed keys. */
  const before = useRef('');
  /** The last complete value, kept because the input's own value is empty while it shows an impossible date. */
  const held = useRef('');
  const beginAnew = () => {
    typed.current = '';
  };
  const read = () => readTypedDate({ typed: typed.current, before: before.current, now: held.current });
  return {
    onBlurCapture: beginAnew,
    onPointerDownCapture: beginAnew,
    onKeyDownCapture(event: KeyboardEvent<HTMLInputElement>) {
      const { key, shiftKey, currentTarget: box } = event;
      if (key === 'Shift') return;
      const isDate = box.type === 'date';
      const isEmpty = box.value === '' && !box.validity.badInput;
      if (box.value !== '' || (isDate && isEmpty)) held.current = box.value;
      if (typed.current === '') before.current = held.current;
      const lacksYear = isDate && DAY_AND_MONTH.test(typed.current);
      const isWhole = isDate && /\d{4}$/.test(typed.current) && box.value.startsWith(typed.current.slice(-4));
      const isTab = key === 'Tab' && !shiftKey && (isEmpty || isWhole || lacksYear || read() !== null);
      // If the field shows no year yet, Tab after the month moves on to the year.
      const leadsToYear = isTab && lacksYear && held.current < FIRST_WHOLE_YEAR;
      // In a field with date and time, Tab after the date moves on to the time.
      const leadsToTime = isTab && !isDate && /[/-]\d\d?$|[/.-]\d{4}$/.test(typed.current);
      const deletes = key === 'Backspace' && SET_BY_HOOK.test(typed.current);
      // Without this, Tab often moves only to the next part of the date, such as the month.
      if (isTab && !leadsToYear && !leadsToTime) skipForThisTab(box);
      if (leadsToYear) typed.current += '/';
      else if (leadsToTime) typed.current += ' ';
      else if (deletes) typed.current = deleteLast(typed.current);
      else typed.current = /^[\d/.:, apm-]$/i.test(key) ? typed.current + key : '';
      const text = read();
      // The space key opens the browser's calendar only if nothing was typed before.
      if (text !== null || leadsToYear || deletes || (key === ' ' && typed.current !== ' ')) event.preventDefault();
      if (text === null) return;
      // React overrides the input's `value` setter and would not notice the change. So the browser's own setter is called.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(box, text);
      box.dispatchEvent(new Event('input', { bubbles: true }));
    },
  };
}
