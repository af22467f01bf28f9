/** The list with the row in the place of the one that has its id, or at the end. */
export function withRow<Row extends { id: string }>(rows: readonly Row[], row: Row): Row[] {
  const place = rows.findIndex(({ id }) => id === row.id);
  return place < 0 ? [...rows, row] : rows.with(place, row);
}
