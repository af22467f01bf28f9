import { useId, useRef } from 'react';
import { BOX_LOOK, CONTROL_HEIGHT, FIELD_RADIUS, INLINE_LABEL, STACKED_LABEL } from '../buttons/control-looks.ts';
import { classes } from '../theme/classes.ts';
import { clampDay, formatWeekdayDayAndMonth, INVALID_DATE, type StepUnit, stepDay } from './calendar-day.ts';
import { DateBox } from './date-box.tsx';

export type DateStepperProps = {
  label: string;
  /** The day as "YYYY-MM-DD", an empty text for no day, or `INVALID_DATE`. */
  value: string;
  /** Today's date in the lab's time zone. The arrows choose this date if the field is empty. */
  today: string;
  /** Called with the day as typed, even if it is after `max`, or with `INVALID_DATE`. A form has to refuse such dates. */
  onChange: (day: string) => void;
  /**
   * For lists and reports, which always show some day. A typed date after `max` becomes `max`, and an invalid date becomes the
   * day from before the typing.
   */
  replacesInvalidDates?: boolean;
  /** The first day that can be chosen; `max` is the last. */
  min?: string;
  max?: string;
  step?: StepUnit;
  /**
   * Where the label is shown. If this is missing, the label is invisible, but screen readers still read it. With "stacked", the
   * field is 40 px high. Otherwise, it is as high as the small buttons beside it.
   */
  labelStyle?: 'stacked' | 'inline';
  /** Makes the field compact for rows of a list. The date is then shown as "Thu 12 Nov". */
  quiet?: boolean;
  /**
   * In the compact layout, this text is shown in place of the day, and the field is disabled. In other layouts, it has no effect.
   */
  restingText?: string;
};

/** A date field between two arrow buttons, which step by a day or a month and stop at `min` and `max`. */
export function DateStepper(props: DateStepperProps) {
  const { label, today, onChange, min, max, step = 'day', labelStyle, quiet = false, replacesInvalidDates = false } = props;
  const value = props.value === INVALID_DATE ? '' : props.value;
  const id = useId();
  const box = useRef<HTMLInputElement>(null);
  const back = useRef<HTMLButtonElement>(null);
  const forth = useRef<HTMLButtonElement>(null);
  const restingText = quiet ? props.restingText : undefined;
  const resting = restingText !== undefined;

  function move(direction: -1 | 1) {
    // The date box doesn't show a new day while it has the focus. A screen reader can press an arrow button without moving the
    // focus, so the box is blurred here.
    box.current?.blur();
    const day = clampDay(value === '' ? today : stepDay(value, step, direction), min, max);
    const [pressed, other] = direction < 0 ? [back, forth] : [forth, back];
    // At the first or last day the pressed arrow is disabled and would lose the focus, so the other arrow gets it.
    const isLast = day === (direction < 0 ? min : max);
    if (isLast && document.activeElement === pressed.current) other.current?.focus({ preventScroll: true });
    if (day !== value) onChange(day);
  }
  const arrowLook = quiet
    ? 'h-7 w-6 text-accent enabled:hover:bg-hover'
    : classes('border border-edge bg-paper text-ink enabled:hover:bg-hover', labelStyle === 'stacked' ? 'size-10' : 'size-8');
  const arrow = (direction: -1 | 1, off: boolean) => (
    <button
      ref={direction < 0 ? back : forth}
      type="button"
      data-day-arrow=""
      aria-label={`${direction < 0 ? 'Previous' : 'Next'} ${step}`}
      disabled={resting || off}
      onClick={() => move(direction)}
      className={classes(
        'grid shrink-0 place-items-center text-title leading-none font-semibold disabled:cursor-not-allowed disabled:opacity-50',
        FIELD_RADIUS,
        arrowLook,
      )}
    >
      <span aria-hidden="true">{direction < 0 ? '‹' : '›'}</span>
    </button>
  );
  const dateBox = { box, day: props.value, min, max, replacesInvalidDates, onDay: onChange };
  const stepper = (
    <div className={classes('flex items-center', quiet ? 'gap-0.5' : 'gap-1.5')}>
      {arrow(-1, value !== '' && min !== undefined && value <= min)}
      {quiet ? (
        <span className="relative grid h-7 w-21 place-items-center rounded-field outline-accent focus-within:outline-2">
          <span
            aria-hidden="true"
            className={classes('text-small font-semibold whitespace-nowrap', resting ? 'text-muted' : 'text-ink')}
          >
            {restingText ?? formatWeekdayDayAndMonth(value)}
          </span>
          <DateBox
            {...dateBox}
            aria-label={resting ? `${label}, ${restingText}` : label}
            disabled={resting}
            onClick={event => openPicker(event.currentTarget)}
            className="absolute inset-0 size-full cursor-pointer opacity-0 disabled:cursor-default"
          />
        </span>
      ) : (
        <DateBox
          {...dateBox}
          id={id}
          aria-label={labelStyle ? undefined : label}
          className={classes(
            BOX_LOOK,
            FIELD_RADIUS,
            'w-36 px-2.5 text-body tabular-nums',
            labelStyle === 'stacked' ? 'min-h-10' : CONTROL_HEIGHT.sm,
          )}
        />
      )}
      {arrow(1, value !== '' && max !== undefined && value >= max)}
    </div>
  );
  if (quiet || !labelStyle) return stepper;
  return (
    <div className={labelStyle === 'inline' ? 'flex items-center gap-2' : undefined}>
      <label htmlFor={id} className={labelStyle === 'inline' ? INLINE_LABEL : STACKED_LABEL}>
        {label}
      </label>
      {stepper}
    </div>
  );
}

/** Opens the browser's date picker. An error is ignored, because the day can still be typed. */
function openPicker(input: HTMLInputElement) {
  try {
    input.showPicker();
  } catch {}
}
