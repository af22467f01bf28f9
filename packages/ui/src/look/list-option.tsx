import { classes } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { useShownInList } from '../keys/use-shown-in-list.ts';

type ListOptionProps = {
  id: string;
  highlighted: boolean;
  /** It can be seen, but not picked. */
  disabled?: boolean;
  /** Where its words alone would not read well. */
  label?: string;
  className: string;
  /** The pointer moved onto it. */
  onPoint?: () => void;
  onPick: () => void;
  children: ReactNode;
};

/** One match in the list under a search box. The box keeps the focus: without it the list would close before a click arrives. */
export function ListOption(props: ListOptionProps) {
  const { id, highlighted, disabled = false, label, className, onPoint, onPick, children } = props;
  const option = useShownInList<HTMLDivElement>(highlighted);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the box has the focus and hears the keys
    // biome-ignore lint/a11y/useFocusableInteractive: the box names the highlighted option
    <div
      ref={option}
      role="option"
      id={id}
      aria-selected={highlighted}
      aria-disabled={disabled}
      aria-label={label}
      // Only a pointer that moves: a list that scrolls under a resting one stays where the keys are.
      onMouseMove={disabled ? undefined : onPoint}
      onMouseDown={event => event.preventDefault()}
      onClick={disabled ? undefined : onPick}
      className={classes('px-3 py-1.5', !disabled && 'cursor-pointer', highlighted && 'bg-accent-tint', className)}
    >
      {children}
    </div>
  );
}
