/**
 * A record as the server has it now, among those just read again. A save sends whole records: what its form didn't change may
 * have been changed at another computer since it was listed here, and must not go back to what it was.
 */
export function heldNow<Row>(rows: readonly Row[], isIt: (row: Row) => boolean): Row {
  const held = rows.find(isIt);
  if (!held) throw new Error('NOT_FOUND');
  return held;
}
