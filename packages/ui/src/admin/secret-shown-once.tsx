import { classes } from '@orvane/ui-kit';
import type { Ref } from 'react';

type SecretShownOnceProps = { label: string; children: string; spaced?: boolean; ref?: Ref<HTMLParagraphElement> };

/**
 * Shows a password or code that can be seen only once; one click selects all of it. The text gets the dialog's first focus. If a
 * button had the focus, a second press of Enter would close the dialog before anyone has read the text.
 */
export function SecretShownOnce({ label, children, spaced = false, ref }: SecretShownOnceProps) {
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
