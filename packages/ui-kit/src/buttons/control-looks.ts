// Heights and CSS classes that buttons and fields share, so that controls align in a row.

export type ControlSize = 'md' | 'sm' | 'xs';

/** Minimum heights of 36, 32 and 28 px. A control may be taller. */
export const CONTROL_HEIGHT: Record<ControlSize, string> = { md: 'min-h-9', sm: 'min-h-8', xs: 'min-h-7' };

export const FIELD_RADIUS = 'rounded-field';

/** The CSS classes that all text boxes share, without the normal border and colours. Special boxes add their own. */
export const BOX_BASE =
  'placeholder:text-muted outline-accent focus-visible:outline-2 focus-visible:-outline-offset-1 disabled:cursor-not-allowed disabled:bg-hover disabled:text-muted';

/** The classes of a text box with the usual border and colours. Width, height and rounded corners are added by the caller. */
export const BOX_LOOK = `${BOX_BASE} border border-edge bg-paper text-ink`;

export const STACKED_BOX = `${BOX_LOOK} ${CONTROL_HEIGHT.md} ${FIELD_RADIUS} w-full px-2.5 text-body`;

export const STACKED_LABEL = 'mb-1 block text-small font-semibold text-muted';

export const INLINE_ROW = `flex items-center gap-2 border border-edge bg-paper px-2.5 text-body text-ink outline-accent ${CONTROL_HEIGHT.sm} ${FIELD_RADIUS} has-focus-visible:outline-2 has-focus-visible:-outline-offset-1 has-disabled:bg-hover has-disabled:text-muted`;

export const INLINE_LABEL = 'shrink-0 text-small font-semibold whitespace-nowrap text-muted';

export const INLINE_CONTROL =
  'min-w-0 flex-1 self-stretch bg-transparent outline-none placeholder:text-muted disabled:cursor-not-allowed';
