import { type ComponentProps, useLayoutEffect } from 'react';
import { removeOrRestoreButtonFocus } from '../presses/turned-off.ts';
import { classes } from '../theme/classes.ts';
import { Spinner } from '../waits/spinner.tsx';
import { CONTROL_HEIGHT, type ControlSize, FIELD_RADIUS } from './control-looks.ts';

export type ButtonVariant = 'default' | 'primary' | 'text' | 'soft' | 'danger' | 'danger-filled' | 'nav';

/** Use at most one `primary` button on a screen, and `danger-filled` only for the confirming button of a dialog. */
const VARIANTS: Record<ButtonVariant, string> = {
  default: 'border-edge bg-paper text-ink enabled:hover:bg-hover enabled:active:bg-accent-tint',
  primary: 'border-accent-fill bg-accent-fill font-semibold text-on-fill enabled:hover:bg-accent-fill-deep',
  text: 'border-transparent text-accent underline-offset-3 enabled:hover:underline',
  soft: 'border-transparent bg-accent-tint font-semibold text-accent enabled:hover:border-accent',
  danger: 'border-warn bg-paper text-warn enabled:hover:bg-warn-tint',
  'danger-filled': 'border-warn-fill bg-warn-fill font-semibold text-on-fill enabled:hover:bg-warn-fill-deep',
  nav: 'border-line bg-ground text-ink enabled:shadow-raised enabled:hover:bg-hover enabled:active:inset-shadow-sunk enabled:active:shadow-none',
};

/** The variants for the main action of a screen or dialog. */
const MAIN: ReadonlySet<ButtonVariant> = new Set(['primary', 'danger-filled']);

const SIZES: Record<ControlSize, string> = { md: 'px-3.5 text-body', sm: 'px-3 text-small', xs: 'px-2 text-small' };
const TEXT_SIZES: Record<ControlSize, string> = { md: 'px-1.5 text-body', sm: 'px-1.5 text-small', xs: 'px-1 text-small' };

export type ButtonProps = Omit<ComponentProps<'button'>, 'type'> & {
  variant?: ButtonVariant;
  size?: ControlSize;
  /** The default is "button", so that only an explicit "submit" submits the surrounding form. */
  type?: 'button' | 'submit';
  /**
   * True shows a spinner and `busyLabel`. If `busy` is given at all, even as false, the button is wide enough for both labels.
   */
  busy?: boolean | undefined;
  busyLabel?: string;
};

export function Button({
  variant = 'default',
  size = 'md',
  type = 'button',
  busy,
  busyLabel = 'Saving…',
  disabled = false,
  className,
  children,
  ...rest
}: ButtonProps) {
  const isOff = disabled || busy === true;
  // biome-ignore lint/correctness/useExhaustiveDependencies: The focus must be corrected each time the button is enabled or disabled.
  useLayoutEffect(removeOrRestoreButtonFocus, [isOff]);
  const isMain = MAIN.has(variant);
  const look = classes(
    'inline-flex items-center justify-center gap-1.5 border py-0.5 text-center disabled:cursor-not-allowed disabled:not-aria-busy:opacity-50',
    CONTROL_HEIGHT[size],
    FIELD_RADIUS,
    VARIANTS[variant],
    variant === 'text' ? TEXT_SIZES[size] : SIZES[size],
    isMain && size !== 'xs' && 'enabled:shadow-raised',
    className,
  );
  return (
    <button {...rest} type={type} className={look} disabled={isOff} aria-busy={busy || undefined} data-main={isMain || undefined}>
      {busy === undefined ? children : <Faces busy={busy} busyLabel={busyLabel} idle={children} />}
    </button>
  );
}

const FACE = 'col-start-1 row-start-1 inline-flex items-center justify-center gap-1.5';

function Faces({ busy, busyLabel, idle }: { busy: boolean; busyLabel: string; idle: ButtonProps['children'] }) {
  return (
    <span className="inline-grid">
      <span className={classes(FACE, busy && 'invisible')} aria-hidden={busy || undefined}>
        {idle}
      </span>
      <span className={classes(FACE, !busy && 'invisible')} aria-hidden={!busy || undefined}>
        {/* An invisible spinner must not be animated: the browser would redraw the page 60 times a second. */}
        <Spinner className={busy ? undefined : 'animate-none!'} />
        {busy ? busyLabel : <ReservedWords words={busyLabel} />}
      </span>
    </span>
  );
}

/**
 * Keeps the button wide enough for a label that isn't shown yet. The words are CSS content, so they are not part of the button's
 * text.
 */
function ReservedWords({ words }: { words: string }) {
  return <span data-words={words} className="before:content-[attr(data-words)]" />;
}
