import { type ComponentProps, type RefObject, useLayoutEffect } from 'react';
import { clampDay, LAST_DAY } from './calendar-day.ts';

type DateBoxProps = Omit<ComponentProps<'input'>, 'ref'> & {
  box: RefObject<HTMLInputElement | null>;
  day: string;
  min: string | undefined;
  max: string | undefined;
  onDay: (day: string) => void;
};

/**
 * The system's date input. It gives a value after every key, so a half-typed day must neither be reported nor
 * corrected: while it has the focus, the box keeps what is typed in it.
 */
export function DateBox({ box, day, min, max, onDay, ...rest }: DateBoxProps) {
  useLayoutEffect(() => {
    if (box.current && document.activeElement !== box.current) box.current.value = day;
  }, [box, day]);

  function showAgainWhenEmptied(input: HTMLInputElement) {
    if (input.value === '' && !input.validity.badInput && day !== '') input.value = day;
  }
  function report(input: HTMLInputElement) {
    // A year before 1000 is one still being typed.
    if (input.value >= '1000') onDay(clampDay(input.value, min, max));
    else showAgainWhenEmptied(input);
  }
  // Emptied part by part, the input tells of the first part only: the last one shows when its key comes up.
  return (
    <input
      autoComplete="off"
      {...rest}
      ref={box}
      type="date"
      defaultValue={day}
      min={min}
      max={max ?? LAST_DAY}
      onInput={event => report(event.currentTarget)}
      onKeyUp={event => showAgainWhenEmptied(event.currentTarget)}
      onBlur={event => {
        event.currentTarget.value = day;
      }}
    />
  );
}
