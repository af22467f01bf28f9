/**
 * Call this with a newly loaded list before saving a record. Saving an older version would undo changes made on another computer.
 */
export function requireRowInFreshList<Row>(rows: readonly Row[], isIt: (row: Row) => boolean): Row {
  const held = rows.find(isIt);
  if (!held) throw new Error('NOT_FOUND');
  return held;
}
