/** Replaces the row that has the same id, or appends the new row. Returns a new list. */
export function replaceRow<Row extends { id: string }>(rows: readonly Row[], row: Row): Row[] {
  const place = rows.findIndex(({ id }) => id === row.id);
  return place < 0 ? [...rows, row] : rows.with(place, row);
}
