import { classes } from '@orvane/ui-kit';
import type { ReactNode } from 'react';
import { useScrollIntoViewWhen } from '../keys/use-scroll-into-view-when.ts';

type SearchBoxOptionProps = {
  id: string;
  highlighted: boolean;
  disabled?: boolean;
  /** The accessible name, if the visible text alone would be unclear. */
  label?: string;
  className: string;
  /** Called when the pointer moves onto the option. */
  onPoint?: () => void;
  onPick: () => void;
  children: ReactNode;
};

/** One result in the list under a search box. A click leaves the focus in the box, so that the list stays open. */
export function SearchBoxOption(props: SearchBoxOptionProps) {
  const { id, highlighted, disabled = false, label, className, onPoint, onPick, children } = props;
  const option = useScrollIntoViewWhen<HTMLDivElement>(highlighted);
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: The search box has the focus and handles the keys.
    // biome-ignore lint/a11y/useFocusableInteractive: The focus stays in the search box.
    <div
      ref={option}
      role="option"
      id={id}
      aria-selected={highlighted}
      aria-disabled={disabled}
      aria-label={label}
      // `onMouseMove` only fires when the pointer moves. If the list scrolls under a resting pointer, the option highlighted by
      // keyboard stays highlighted.
      onMouseMove={disabled ? undefined : onPoint}
      onMouseDown={event => event.preventDefault()}
      onClick={disabled ? undefined : onPick}
      className={classes('px-3 py-1.5', !disabled && 'cursor-pointer', highlighted && 'bg-accent-tint', className)}
    >
      {children}
    </div>
  );
}
