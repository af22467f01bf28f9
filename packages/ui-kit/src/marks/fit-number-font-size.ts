/** Amounts of up to this many characters fit every money column, even in the narrowest window. */
const SHORT = 8;
/** The width of a digit, as a fraction of the font size. */
const DIGIT = 0.6;
/** How far a long amount may extend into the space before its cell. */
const MARGIN = '0.375rem';

export const isLongFigure = (text: string): boolean => text.length > SHORT;

/**
 * Returns a CSS font size that shrinks a number to the width of its container. Otherwise a long number could touch the next one,
 * and both would read as a single number.
 */
export const fitNumberFontSize = (text: string): string => `min(1em, (100cqi + ${MARGIN}) / ${(text.length * DIGIT).toFixed(1)})`;

/** The font size of a number in a table cell. Short numbers always fit, so they get none. */
export const fitCellFontSize = (text: string): string | undefined => (isLongFigure(text) ? fitNumberFontSize(text) : undefined);
