import { type ComponentProps, type RefObject, useLayoutEffect, useRef } from 'react';
import { clampDay, completeYear, DATE_LANGUAGE, FIRST_WHOLE_YEAR, INVALID_DATE, LAST_DAY } from './calendar-day.ts';
import { useAcceptDateSeparators } from './use-accept-date-separators.ts';

type DateBoxProps = Omit<ComponentProps<'input'>, 'ref'> & {
  box: RefObject<HTMLInputElement | null>;
  day: string;
  min: string | undefined;
  max: string | undefined;
  replacesInvalidDates: boolean;
  onDay: (day: string) => void;
};

const isEmpty = ({ value, validity }: HTMLInputElement) => value === '' && !validity.badInput;

/** The date input of `DateStepper`. It doesn't correct the text while the user is typing. */
export function DateBox({ box, day, min, max, replacesInvalidDates, onDay, ...rest }: DateBoxProps) {
  const separatedDate = useAcceptDateSeparators();
  /** The last valid day before the user began to type. */
  const before = useRef(day === INVALID_DATE ? '' : day);
  // An invalid date stays in the box, so that the user sees what has to be corrected.
  useLayoutEffect(() => {
    if (box.current && document.activeElement !== box.current && day !== INVALID_DATE) box.current.value = day;
  });

  /** Calls `onDay` with the typed date and returns it. Above a list or report, `replacement` is used for an invalid date. */
  function report(typed: string, replacement: string): string {
    let next = typed >= FIRST_WHOLE_YEAR ? typed : INVALID_DATE;
    if (replacesInvalidDates) next = next === INVALID_DATE ? replacement : clampDay(next, min, max);
    if (next !== day) onDay(next);
    return next;
  }
  function readTyping(input: HTMLInputElement) {
    if (!isEmpty(input)) return report(input.value, day);
    // The user can't remove the date, so the box shows it again.
    const kept = day === INVALID_DATE ? before.current : day;
    input.value = kept;
    if (kept !== day) onDay(kept);
  }
  /** Completes the date after the user has finished typing. Returns true if nothing had to be changed. */
  function finish(input: HTMLInputElement): boolean {
    if (isEmpty(input)) return true;
    const typed = input.value;
    const whole = report(completeYear(typed), before.current);
    if (whole !== INVALID_DATE) {
      before.current = whole;
      input.value = whole;
    }
    return whole === day && (whole === typed || whole === INVALID_DATE);
  }
  return (
    <input
      autoComplete="off"
      lang={DATE_LANGUAGE}
      {...rest}
      {...separatedDate}
      ref={box}
      type="date"
      min={min}
      max={max ?? LAST_DAY}
      onFocus={() => {
        if (day !== INVALID_DATE) before.current = day;
      }}
      onInput={event => readTyping(event.currentTarget)}
      // The browser doesn't fire `input` for each part of an incomplete date that is typed or deleted.
      onKeyUp={event => readTyping(event.currentTarget)}
      onKeyDown={event => {
        // If the typed date had to be corrected, the first Enter only shows the corrected date. The second Enter submits the
        // form.
        if (event.key === 'Enter' && !finish(event.currentTarget)) event.preventDefault();
      }}
      onBlur={event => finish(event.currentTarget)}
    />
  );
}
