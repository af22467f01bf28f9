import { type ComponentProps, type RefObject, useLayoutEffect, useRef } from 'react';
import { clampDay, correctOrClearDateYear, DATE_LANGUAGE, FIRST_WHOLE_YEAR, LAST_DAY } from './calendar-day.ts';
import { useAcceptDateSeparators } from './use-accept-date-separators.ts';

type DateBoxProps = Omit<ComponentProps<'input'>, 'ref'> & {
  box: RefObject<HTMLInputElement | null>;
  day: string;
  min: string | undefined;
  max: string | undefined;
  onDay: (day: string) => void;
};

/**
 * True if a date field still shows a typed date that is later than its `max`. The field has reported `max` instead of this date,
 * and shows `max` when it loses the focus.
 */
export const hasDateAfterMax = (form: HTMLFormElement): boolean => form.querySelector('input[type=date]:out-of-range') !== null;

/** A date input that calls `onDay` only once the year is complete. It doesn't correct the text while the user is typing. */
export function DateBox({ box, day, min, max, onDay, ...rest }: DateBoxProps) {
  const separatedDate = useAcceptDateSeparators();
  /** The day in the box before the user began to type. An impossible date, such as 31 November, is replaced by this day. */
  const before = useRef<string>(null);
  useLayoutEffect(() => {
    if (box.current && document.activeElement !== box.current) box.current.value = day;
  }, [box, day]);

  function showAgainWhenEmptied(input: HTMLInputElement) {
    if (input.value === '' && !input.validity.badInput && day !== '') input.value = day;
  }
  function report(input: HTMLInputElement) {
    before.current ??= day;
    if (input.value >= FIRST_WHOLE_YEAR) onDay(clampDay(input.value, min, max));
    else showAgainWhenEmptied(input);
  }
  /** Completes the date after the user has finished typing. Returns true if nothing had to be changed. */
  function finish(input: HTMLInputElement): boolean {
    const typed = correctOrClearDateYear(input.value);
    const whole = typed || before.current || day;
    before.current = null;
    // A typed date after `max` stays in the box until the box loses the focus, but `onDay` is called with `max`. If `max` is
    // today, the typed date may be allowed after midnight. `onDay` is then called with the typed date.
    const isHeld = whole === day || clampDay(whole, min, max) !== whole;
    if (input.value === whole && isHeld) return true;
    input.value = whole;
    if (whole !== day) onDay(clampDay(whole, min, max));
    return false;
  }
  // When the user deletes day, month and year one by one, the browser fires `input` only for the first. `onKeyUp` notices that
  // the box is empty.
  return (
    <input
      autoComplete="off"
      lang={DATE_LANGUAGE}
      {...rest}
      {...separatedDate}
      ref={box}
      type="date"
      defaultValue={day}
      min={min}
      max={max ?? LAST_DAY}
      onInput={event => report(event.currentTarget)}
      onKeyUp={event => showAgainWhenEmptied(event.currentTarget)}
      onKeyDown={event => {
        // If the typed date had to be corrected, the first Enter only shows the corrected date. The second Enter submits the
        // form.
        if (event.key === 'Enter' && !finish(event.currentTarget)) event.preventDefault();
      }}
      onBlur={event => {
        finish(event.currentTarget);
        event.currentTarget.value = day;
      }}
    />
  );
}
