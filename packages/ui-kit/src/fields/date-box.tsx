import { type ComponentProps, type RefObject, useLayoutEffect, useRef } from 'react';
import { clampDay, DATE_LANGUAGE, FIRST_WHOLE_YEAR, LAST_DAY, typedDay } from './calendar-day.ts';
import { useSeparatedDate } from './use-separated-date.ts';

type DateBoxProps = Omit<ComponentProps<'input'>, 'ref'> & {
  box: RefObject<HTMLInputElement | null>;
  day: string;
  min: string | undefined;
  max: string | undefined;
  onDay: (day: string) => void;
};

/** While it is typed in, a date box may show a later day than its last one, which its form then holds in place of it. */
export const showsLaterDay = (form: HTMLFormElement): boolean => form.querySelector('input[type=date]:out-of-range') !== null;

/**
 * The system's date input. It gives a value after every key, so a half-typed day must neither be reported nor
 * corrected: while it has the focus, the box keeps what is typed in it.
 */
export function DateBox({ box, day, min, max, onDay, ...rest }: DateBoxProps) {
  const separatedDate = useSeparatedDate();
  /** The day held as the typing began: 31 November leaves that one, not the 3rd, which its first key made. */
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
  /** Ends the typing; false where the box showed something that makes no day of the form, or not the one that it holds. */
  function finish(input: HTMLInputElement): boolean {
    const typed = typedDay(input.value);
    const whole = typed || before.current || day;
    before.current = null;
    // Typed as the day after the last one, it may have become that one since, as today does at midnight.
    const isHeld = whole === day || clampDay(whole, min, max) !== whole;
    if (input.value === whole && isHeld) return true;
    input.value = whole;
    if (whole !== day) onDay(clampDay(whole, min, max));
    return false;
  }
  // Emptied part by part, the input tells of the first part only: the last one shows when its key comes up.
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
        // The form would be sent with another day than the one typed: the first Enter only shows it.
        if (event.key === 'Enter' && !finish(event.currentTarget)) event.preventDefault();
      }}
      onBlur={event => {
        finish(event.currentTarget);
        event.currentTarget.value = day;
      }}
    />
  );
}
