/**
 * Returns the record as it is on the server now, from a list that was just loaded. A save sends the whole record. With outdated
 * values, it would undo changes made on another computer.
 */
export function requireRowInFreshList<Row>(rows: readonly Row[], isIt: (row: Row) => boolean): Row {
  const held = rows.find(isIt);
  if (!held) throw new Error('NOT_FOUND');
  return held;
}
