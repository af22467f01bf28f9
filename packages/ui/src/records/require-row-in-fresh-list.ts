/**
 * Finds a record in a newly loaded list, and throws an error if the record is no longer there. Call this before saving, because
 * saving an older version would undo changes made on another computer.
 */
export function requireRowInFreshList<Row>(rows: readonly Row[], isIt: (row: Row) => boolean): Row {
  const held = rows.find(isIt);
  if (!held) throw new Error('NOT_FOUND');
  return held;
}
