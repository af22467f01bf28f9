import { classes } from '@orvane/ui-kit';
import type { Ref } from 'react';

type SecretTextProps = { label: string; children: string; spaced?: boolean; ref?: Ref<HTMLParagraphElement> };

/**
 * What is shown only once, selected as a whole by one click. It takes the dialog's first focus: on a button, the Enter that asked
 * for it would close it unread.
 */
export function SecretText({ label, children, spaced = false, ref }: SecretTextProps) {
  return (
    <p
      ref={ref}
      role="group"
      aria-label={label}
      tabIndex={-1}
      data-autofocus=""
      className={classes(
        'rounded-field border bg-paper px-4 py-3 text-center font-mono text-figure font-semibold wrap-anywhere select-all focus:outline-none',
        spaced && 'tracking-[0.15em]',
      )}
    >
      {children}
    </p>
  );
}
