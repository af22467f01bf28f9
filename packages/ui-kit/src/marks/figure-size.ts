/** A figure of so many characters fits every column of money, also in the narrowest window. */
const SHORT = 8;
/** The width of a digit, of its size. */
const DIGIT = 0.6;
/** What it may take of the space before it. */
const MARGIN = '0.375rem';

export const isLongFigure = (text: string): boolean => text.length > SHORT;

/** As large as the text around it, or as its container has room for: two figures that run into one another read as a third. */
export const figureSize = (text: string): string => `min(1em, (100cqi + ${MARGIN}) / ${(text.length * DIGIT).toFixed(1)})`;

/** The same within the cell of a table, where short ones need no measuring. */
export const cellFigureSize = (text: string): string | undefined => (isLongFigure(text) ? figureSize(text) : undefined);
