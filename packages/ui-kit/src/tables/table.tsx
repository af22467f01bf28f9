/*
 * Thin wrappers that give the native table elements a shared look. Other props go straight to the
 * element, while `className` is taken out first, so that it adds to the built-in classes instead
 * of replacing them.
 */
import type { ComponentProps } from 'react';
import { classes } from '../theme/classes.ts';

/** A simple table for a few fixed rows. Use DataTable for lists of records. */
export function Table({ className, ...rest }: ComponentProps<'table'>) {
  return <table {...rest} className={classes('w-full border-collapse text-body', className)} />;
}

export function Th({ className, ...rest }: ComponentProps<'th'>) {
  return (
    <th {...rest} className={classes('border-b px-2 py-1.5 text-small font-semibold whitespace-nowrap text-muted', className)} />
  );
}

export type TdProps = ComponentProps<'td'> & { strong?: boolean; nowrap?: boolean; end?: boolean };

/**
 * The three flags only choose classes, so they are taken out of `rest` and don't reach the `td` as
 * attributes.
 */
export function Td({ strong = false, nowrap = false, end = false, className, ...rest }: TdProps) {
  return (
    <td
      {...rest}
      className={classes(
        'border-t px-2 py-1.5 align-middle',
        strong && 'font-semibold',
        nowrap && 'whitespace-nowrap',
        end && 'text-end',
        className,
      )}
    />
  );
}
