import type { ComponentProps } from 'react';
import { BOX_BASE, BOX_LOOK, CONTROL_HEIGHT, FIELD_RADIUS } from '../buttons/control-looks.ts';
import { classes } from '../theme/classes.ts';

/** `md` is for large search boxes, such as the patient search of a new invoice. */
export const SEARCH_SIZES = { sm: `${CONTROL_HEIGHT.sm} px-2.5 text-body`, md: `${CONTROL_HEIGHT.md} px-3 text-body` };

/** `recessed` is for the search box at the top of the window. */
export const SEARCH_TONES = {
  field: BOX_LOOK,
  recessed: `${BOX_BASE} bg-ground text-ink inset-shadow-sunk forced-colors:border`,
};

/** The maximum length of a search text. The back end refuses longer texts in most of its searches. */
const SEARCH_MAX = 200;

export type SearchFieldProps = Omit<ComponentProps<'input'>, 'size' | 'type'> & {
  /** The accessible name. It isn't shown; the placeholder explains the box. */
  label: string;
  size?: keyof typeof SEARCH_SIZES;
  tone?: keyof typeof SEARCH_TONES;
};

export function SearchField({ label, size = 'sm', tone = 'field', className, ...rest }: SearchFieldProps) {
  return (
    <input
      aria-label={label}
      autoComplete="off"
      maxLength={SEARCH_MAX}
      {...rest}
      type="search"
      className={classes('fills-width', FIELD_RADIUS, SEARCH_SIZES[size], SEARCH_TONES[tone], className)}
    />
  );
}
