/**
 * Returns the current version of a record from a list that was just loaded, or throws an error if it is missing. Call this before
 * saving the record. Saving an older version would undo changes made on another computer.
 */
export function requireRowInFreshList<Row>(rows: readonly Row[], isIt: (row: Row) => boolean): Row {
  const held = rows.find(isIt);
  if (!held) throw new Error('NOT_FOUND');
  return held;
}
