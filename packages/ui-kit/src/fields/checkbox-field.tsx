import type { ComponentProps } from 'react';
import { classes } from '../theme/classes.ts';

export type CheckboxFieldProps = Omit<ComponentProps<'input'>, 'type' | 'autoComplete' | 'onChange'> & {
  label: string;
  onChange: (checked: boolean) => void;
};

export function CheckboxField({ label, onChange, className, ...rest }: CheckboxFieldProps) {
  return (
    <label
      className={classes(
        'inline-flex min-h-7 items-center gap-2 text-small has-disabled:cursor-not-allowed has-disabled:text-muted',
        className,
      )}
    >
      <input
        {...rest}
        type="checkbox"
        autoComplete="off"
        onChange={event => onChange(event.target.checked)}
        className="size-3.5 shrink-0"
      />
      {label}
    </label>
  );
}
