import type { ReactNode } from 'react';
import { classes } from '../theme/classes.ts';
import { Button, type ButtonProps } from './button.tsx';

/** When the label folds away and leaves a 28 px square; widths are those of the table or box around the button. */
const COLLAPSES = {
  narrow: { button: '@max-[80rem]:w-7 @max-[80rem]:px-0', label: '@max-[80rem]:sr-only' },
  tight: { button: '@max-[48rem]:w-7 @max-[48rem]:px-0', label: '@max-[48rem]:sr-only' },
  always: { button: 'w-7 px-0!', label: 'sr-only' },
  never: { button: '', label: '' },
};

export type IconButtonProps = Omit<ButtonProps, 'size' | 'busy' | 'busyLabel' | 'children' | 'name'> & {
  icon: ReactNode;
  label: string;
  /** The full name, where the label alone does not say which row: "Remove Asha Nair". */
  name?: string;
  /** Announced only: the screen handles the key. */
  keys?: string;
  collapse?: keyof typeof COLLAPSES;
};

/** A row's action. */
export function IconButton({ icon, label, name = label, keys, collapse = 'narrow', className, ...rest }: IconButtonProps) {
  const fold = COLLAPSES[collapse];
  return (
    <Button
      aria-label={name}
      aria-keyshortcuts={keys}
      title={keys ? `${name} (${keys})` : name}
      {...rest}
      size="xs"
      className={classes('whitespace-nowrap', fold.button, className)}
    >
      <span aria-hidden="true" className="inline-grid shrink-0 place-items-center [&>svg]:size-4">
        {icon}
      </span>
      <span className={fold.label}>{label}</span>
    </Button>
  );
}
