import { useId } from 'react';
import { FIELD_RADIUS, INLINE_LABEL, STACKED_LABEL } from '../buttons/control-looks.ts';
import { classes } from '../theme/classes.ts';

export type CheckboxOption = {
  /** Each value must be unique in the group. */
  value: string;
  label: string;
  note?: string;
  /** Extra text in a monospaced font, such as a code. */
  detail?: string;
  /** If set, the option is disabled and this reason is shown. */
  disabledReason?: string;
};

export type CheckboxGroupProps = {
  legend: string;
  options: readonly CheckboxOption[];
  /** The selected values, in the order in which they were chosen. */
  selected: readonly string[];
  onChange: (values: string[]) => void;
  labelStyle?: 'stacked' | 'inline';
  columns?: 1 | 2 | 3;
};

const COLUMNS = { 1: '', 2: 'sm:grid-cols-2', 3: '@md:grid-cols-2 @2xl:grid-cols-3' };

export function CheckboxGroup({ legend, options, selected, onChange, labelStyle = 'stacked', columns = 1 }: CheckboxGroupProps) {
  const id = useId();
  const inline = labelStyle === 'inline';
  const choices = options.map(option => {
    const chosen = selected.includes(option.value);
    const toggle = () => onChange(chosen ? selected.filter(value => value !== option.value) : [...selected, option.value]);
    const Choice = inline ? PillChoice : LineChoice;
    return <Choice key={option.value} option={option} chosen={chosen} onToggle={toggle} />;
  });
  return (
    <fieldset
      aria-labelledby={id}
      className={classes('min-w-0', inline ? 'flex flex-wrap items-center gap-1.5 py-1' : '@container')}
    >
      <span id={id} className={inline ? classes(INLINE_LABEL, 'mr-1') : STACKED_LABEL}>
        {legend}
      </span>
      {inline ? (
        choices
      ) : (
        <div className={classes('grid gap-x-4 gap-y-0.5 border bg-paper px-2.5 py-1.5', FIELD_RADIUS, COLUMNS[columns])}>
          {choices}
        </div>
      )}
    </fieldset>
  );
}

type ChoiceProps = { option: CheckboxOption; chosen: boolean; onToggle: () => void };

function LineChoice({ option, chosen, onToggle }: ChoiceProps) {
  const id = useId();
  const off = option.disabledReason !== undefined;
  const lines = [
    { key: 'note', words: option.note, look: '' },
    { key: 'detail', words: option.detail, look: 'font-mono' },
    { key: 'reason', words: option.disabledReason, look: '' },
  ].filter(line => line.words);
  return (
    <label className="flex min-w-0 items-start gap-2 py-1 has-disabled:cursor-not-allowed">
      <input
        type="checkbox"
        autoComplete="off"
        checked={chosen}
        disabled={off}
        onChange={onToggle}
        aria-labelledby={`${id}label`}
        aria-describedby={lines.map(line => id + line.key).join(' ') || undefined}
        className="mt-0.75 size-3.5 shrink-0"
      />
      <span className="min-w-0 text-body wrap-anywhere">
        <span id={`${id}label`} className={classes('block font-semibold', off && 'text-muted')}>
          {option.label}
        </span>
        {lines.map(line => (
          <span key={line.key} id={id + line.key} className={classes('block text-small text-muted', line.look)}>
            {line.words}
          </span>
        ))}
      </span>
    </label>
  );
}

function PillChoice({ option, chosen, onToggle }: ChoiceProps) {
  return (
    <label
      title={option.disabledReason ?? option.detail}
      className={classes(
        'relative inline-flex min-h-7 items-center rounded-full border px-3 py-0.5 text-small wrap-anywhere outline-accent has-focus-visible:outline-2 has-disabled:cursor-not-allowed has-disabled:opacity-50',
        chosen
          ? 'border-accent bg-accent-tint font-semibold text-accent'
          : 'border-edge bg-paper text-ink not-has-disabled:hover:bg-hover',
      )}
    >
      <input
        type="checkbox"
        autoComplete="off"
        checked={chosen}
        disabled={option.disabledReason !== undefined}
        onChange={onToggle}
        className="absolute inset-0 size-full cursor-[inherit] opacity-0"
      />
      {option.label}
    </label>
  );
}
