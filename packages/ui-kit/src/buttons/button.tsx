import { type ComponentProps, useLayoutEffect } from 'react';
import { settleKeyboard } from '../presses/turned-off.ts';
import { classes } from '../theme/classes.ts';
import { Spinner } from '../waits/spinner.tsx';
import { CONTROL_HEIGHT, type ControlSize, FIELD_RADIUS } from './control-looks.ts';

export type ButtonVariant = 'default' | 'primary' | 'text' | 'soft' | 'danger' | 'danger-filled' | 'nav';

/** One variant, one use: a screen shows at most one `primary`, and `danger-filled` only confirms in a dialog. */
const VARIANTS: Record<ButtonVariant, string> = {
  default: 'border-edge bg-paper text-ink enabled:hover:bg-hover enabled:active:bg-accent-tint',
  primary: 'border-accent-fill bg-accent-fill font-semibold text-on-fill enabled:hover:bg-accent-fill-deep',
  text: 'border-transparent text-accent underline-offset-3 enabled:hover:underline',
  soft: 'border-transparent bg-accent-tint font-semibold text-accent enabled:hover:border-accent',
  danger: 'border-warn bg-paper text-warn enabled:hover:bg-warn-tint',
  'danger-filled': 'border-warn-fill bg-warn-fill font-semibold text-on-fill enabled:hover:bg-warn-fill-deep',
  nav: 'border-line bg-ground text-ink enabled:shadow-raised enabled:hover:bg-hover enabled:active:inset-shadow-sunk enabled:active:shadow-none',
};

/** The one answer or step that stands out. */
const MAIN: ReadonlySet<ButtonVariant> = new Set(['primary', 'danger-filled']);

const SIZES: Record<ControlSize, string> = { md: 'px-3.5 text-body', sm: 'px-3 text-small', xs: 'px-2 text-small' };
const TEXT_SIZES: Record<ControlSize, string> = { md: 'px-1.5 text-body', sm: 'px-1.5 text-small', xs: 'px-1 text-small' };

export type ButtonProps = Omit<ComponentProps<'button'>, 'type'> & {
  variant?: ButtonVariant;
  size?: ControlSize;
  /** A button submits the form around it only as "submit". */
  type?: 'button' | 'submit';
  /** Given, even as false, it keeps the button as wide as its wider face. */
  busy?: boolean | undefined;
  busyLabel?: string;
};

/** The one button of every screen. */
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
  // biome-ignore lint/correctness/useExhaustiveDependencies: The focus is settled each time the button turns on or off.
  useLayoutEffect(settleKeyboard, [isOff]);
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
        {/* Turning unseen, it would have the page drawn sixty times a second. */}
        <Spinner className={busy ? undefined : 'animate-none!'} />
        {busy ? busyLabel : <ReservedWords words={busyLabel} />}
      </span>
    </span>
  );
}

/** Takes the room of words that are not there yet: generated content is no part of the button's text. */
function ReservedWords({ words }: { words: string }) {
  return <span data-words={words} className="before:content-[attr(data-words)]" />;
}
