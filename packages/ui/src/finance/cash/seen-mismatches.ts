// Stores when each user last opened a cash ledger on this computer. Cash counts made after that time are marked as new if
// they differ from the expected amount. Without a stored time, no count is marked.

const seenKey = (viewerId: string) => `cash-mismatches-seen:${viewerId}`;

/** Returns when the user last opened a cash ledger, in ms since 1970, or null if no time is stored. */
export function readSeen(viewerId: string): number | null {
  try {
    const seen = Date.parse(localStorage.getItem(seenKey(viewerId)) ?? '');
    return Number.isNaN(seen) ? null : seen;
  } catch {
    return null;
  }
}

export function writeSeen(viewerId: string): void {
  try {
    localStorage.setItem(seenKey(viewerId), new Date().toISOString());
  } catch {
    // If storage is full or blocked, the error is ignored. The ledger then can't mark new cash counts as "New".
  }
}
