/** The width of one digit in a table, in rem. */
const DIGIT = 0.525;
const CELL_INSET = 1;
const SHORTEST = 6;

/** Returns the width of a column in which all these amounts fit without being cut off. */
export const amountsWidth = (amounts: readonly string[]): string =>
  `${Math.max(SHORTEST, ...amounts.map(({ length }) => length)) * DIGIT + CELL_INSET}rem`;
