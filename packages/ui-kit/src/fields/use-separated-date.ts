import { type KeyboardEvent, useRef } from 'react';

/**
 * A day with its separators, from the first digit of its year on. After a day of two digits and a month that can't get a second
 * one the engine reads it right.
 */
const DAY = /^(?!\d\d\D(?:\d\d|[2-9])\D)(\d\d?)[/.-](\d\d?)[/.-](\d{1,4})/;

/** What follows such a day, or the colon of a time whose hour the engine has taken. */
const TIME = /^[ ,]*([01]?\d|2[0-3])?:?([0-5]?\d)? ?([ap]?)m?$/i;

/**
 * Lets a day be typed with slashes, dots or hyphens, and a time with its colon: "5/1/2026 1:05 pm". The engine's boxes ignore them
 * and wait for a second digit of each part, so they would make 5 December and 10:05 of it. What follows such a separator is
 * therefore kept from the engine.
 */
export function useSeparatedDate() {
  const typed = useRef('');
  /** While the parts make no day, the box itself holds nothing. */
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
      const isTab = key === 'Tab' && !shiftKey && readTyped(typed.current, held.current) !== null;
      // From a day the key leads on to its time, where there is one.
      const leadsToTime = isTab && box.type !== 'date' && /[/.-]\d{4}$/.test(typed.current);
      if (isTab && !leadsToTime) leaveByTab(box);
      if (leadsToTime) typed.current += ' ';
      else typed.current = /^[\d/.:, apm-]$/i.test(key) ? typed.current + key : '';
      const text = readTyped(typed.current, held.current);
      // The space would open the engine's calendar.
      if (text !== null || (key === ' ' && typed.current !== ' ')) event.preventDefault();
      if (text === null) return;
      // Past React, which would else see no change.
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(box, text);
      box.dispatchEvent(new Event('input', { bubbles: true }));
    },
  };
}

/** What the box is to hold after these keys; null where the engine reads them right. */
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

/** The engine is still at an earlier part, and Tab would go on to the next one: the keys meant for the next field would end up there. */
function leaveByTab(box: HTMLInputElement) {
  box.inert = true;
  setTimeout(() => {
    box.inert = false;
  });
}
