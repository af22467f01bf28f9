// Converts between the numbers and the letters of columns: A, B, … Z, AA, AB.

/** Returns the letters of a column: "A" for 1, "AA" for 27. */
export function columnName(column: number): string {
  let name = '';
  for (let rest = column; rest > 0; rest = Math.floor((rest - 1) / 26)) name = String.fromCharCode(65 + ((rest - 1) % 26)) + name;
  return name;
}

/** The column of a cell such as "B7", counted from 0. Returns -1 if the text is no cell reference. */
export function columnOf(ref: string): number {
  const [, letters = ''] = /^([A-Z]+)\d+$/.exec(ref) ?? [];
  let column = 0;
  for (const letter of letters) column = column * 26 + letter.charCodeAt(0) - 64;
  return column - 1;
}
