/** A digit of a table's text, in rem. */
const DIGIT = 0.525;
const CELL_INSET = 1;
const SHORTEST = 6;

/** The width of a column that shows all these amounts whole: one that runs into its neighbour can't be read. */
export const amountsWidth = (amounts: readonly string[]): string =>
  `${Math.max(SHORTEST, ...amounts.map(({ length }) => length)) * DIGIT + CELL_INSET}rem`;
