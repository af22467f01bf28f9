import type { ReactNode } from 'react';
import { classes } from '../theme/classes.ts';
import { Button, type ButtonProps } from './button.tsx';

/** Decides when the button shows only its icon. `narrow` and `tight` depend on the width of the container, not of the window. */
const COLLAPSES = {
  narrow: { button: '@max-[80rem]:w-7 @max-[80rem]:px-0', label: '@max-[80rem]:sr-only' },
  tight: { button: '@max-[48rem]:w-7 @max-[48rem]:px-0', label: '@max-[48rem]:sr-only' },
  always: { button: 'w-7 px-0!', label: 'sr-only' },
  never: { button: '', label: '' },
};

export type IconButtonProps = Omit<ButtonProps, 'size' | 'busy' | 'busyLabel' | 'children' | 'name'> & {
  icon: ReactNode;
  label: string;
  /** The accessible name, if the label alone doesn't say which row is meant: "Remove Asha Nair". */
  name?: string;
  /** The keyboard shortcut, shown in the tooltip and read by screen readers. The caller must handle the key. */
  keys?: string;
  collapse?: keyof typeof COLLAPSES;
};

/** A small button with an icon, for the rows of a table or list. */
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
